#include "game/table/sound/audio_manager.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/files/assets.h"
#include "engine/platform/device.h"
#include "engine/scene/worker.h"
#include "engine/sound/vorbis_reader.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/settings/settings_manager.h"
#include "game/table/sound/audio_files.h"
#include "game/table/sound/match_sounds.h"
#include <set>

AudioManager::AudioManager()
    : slots(audio_files::slots()),
      music(audio_files::music()),
      music_fallback(audio_files::music_fallback())
{
    for (int player = 0; player < 2; player++) {
        _music[std::size_t(player)].set_halts_when_silent(true);
        _music[std::size_t(player)].finished.connect(this, [this, player] { _track_finished(player); });
    }
    _transition.timeout.connect(this, &AudioManager::_finish_transition);
    _jingle.finished.connect(this, &AudioManager::_follow_duck);
    add<MatchSounds>(*this);
}

void AudioManager::ready()
{
    auto& settings = service<SettingsManager>();
    // If the player changes the volume of the music, this takes effect at once, even during a cross-fade.
    settings.music_volume_changed.connect(this, &AudioManager::_finish_transition);
    settings.music_muted_changed.connect(this, &AudioManager::_finish_transition);
    settings.sfx_volume_changed.connect(this, &AudioManager::_apply_sfx_level);
    settings.sfx_muted_changed.connect(this, &AudioManager::_apply_sfx_level);
    _apply_sfx_level();
    service<Mixer>().output_started.connect_once(this, [this] { _load_short_sounds(); });
    tree().node_added.connect(this, &AudioManager::_add_button_sounds);
    if (auto* device = find_service<Device>()) {
        device->paused.connect(this, [this] { _set_hidden(true); });
        device->resumed.connect(this, [this] { _set_hidden(false); });
    }
    play_context(ACCUEIL);
}

// Music -------------------------------------------------------------------------------------------------------------

void AudioManager::choose(MusicContext context)
{
    if (auto* audio = find_service<AudioManager>())
        audio->play_context(context);
}

void AudioManager::play_context(MusicContext context)
{
    if (_context == context)
        return;
    _context = context;
    if (_playlist().empty())
        return _fade_to_silence();
    _tracks.try_emplace(context, int(chance().below(std::uint32_t(_playlist().size()))));
    if (service<Mixer>().has_output())
        _play_track();
}

const AudioManager::Files& AudioManager::_playlist() const
{
    const auto found = music.find(*_context);
    return found != music.end() && !found->second.empty() ? found->second : music_fallback;
}

static void _report_missing(const std::string& track)
{
    if (assets::list("music").empty())
        return; // this game was built without music
    const char* fault = assets::exists(track) ? "échec du chargement de la piste" : "impossible de charger la piste";
    log_line_once(LogLevel::WARNING, fmt::format("AudioManager: {} {}.", fault, track));
}

/// If a track can't be played, the next ones are tried, each once. The current track goes on meanwhile. It also goes on
/// if the new context has the same track, which would otherwise start again over itself.
Task<> AudioManager::_play_track()
{
    const auto request = _track_requests.begin();
    const Files playlist = _playlist();
    int& place = _tracks[*_context];
    for (std::size_t tries = 0; tries < playlist.size(); tries++, place++) {
        const std::string& file = playlist[std::size_t(place) % playlist.size()];
        if (file == _playing && _music[std::size_t(_active)].is_playing())
            co_return;
        auto track = co_await service<Mixer>().open_stream(file);
        if (!request.is_current())
            co_return;
        if (track) {
            _playing = file;
            co_return _cross_fade(std::move(track));
        }
        _report_missing(file);
    }
}

void AudioManager::_cross_fade(std::shared_ptr<SoundStream> track)
{
    SoundPlayer& former = _music[std::size_t(_active)];
    _active = 1 - _active;
    SoundPlayer& next = _music[std::size_t(_active)];
    next.set_volume(SILENT_DB);
    next.play(std::move(track));
    next.set_volume(_music_level(), music_fade_seconds);
    former.set_volume(SILENT_DB, music_fade_seconds);
    _ends_in_silence = false;
    _transition.start(music_fade_seconds, false, Pace::REAL);
}

void AudioManager::_fade_to_silence()
{
    _track_requests.end_all();
    _playing.clear();
    _music[std::size_t(_active)].set_volume(SILENT_DB, music_fade_seconds);
    _ends_in_silence = true;
    _transition.start(music_fade_seconds, false, Pace::REAL);
}

void AudioManager::_finish_transition()
{
    _transition.stop();
    _music[std::size_t(1 - _active)].stop();
    if (std::exchange(_ends_in_silence, false))
        _music[std::size_t(_active)].stop();
    else
        _music[std::size_t(_active)].set_volume(_music_level());
}

void AudioManager::_track_finished(int player)
{
    if (player != _active)
        return;
    _tracks[*_context]++;
    _play_track();
}

/// The music is lowered while somebody speaks, and during a jingle, which is in another key.
bool AudioManager::_must_duck() const
{
    return _is_ducked || (_jingle.is_playing() && _jingle.volume() > SILENT_DB);
}

double AudioManager::_music_level() const
{
    const auto& settings = service<SettingsManager>();
    if (settings.music_muted || _is_silenced || _is_hidden)
        return SILENT_DB;
    return decibels(settings.music_volume) + (_must_duck() ? MUSIC_DUCK_DB : 0);
}

void AudioManager::set_music_ducked(bool ducked)
{
    if (std::exchange(_is_ducked, ducked) != ducked)
        _follow_duck();
}

void AudioManager::_follow_duck()
{
    _follow_level(_must_duck() ? 0.25 : 0.8);
}

void AudioManager::set_music_silenced(bool silenced)
{
    if (std::exchange(_is_silenced, silenced) != silenced)
        _follow_level(silenced ? 0.3 : 0.8);
}

void AudioManager::_set_hidden(bool hidden)
{
    if (std::exchange(_is_hidden, hidden) != hidden)
        _follow_level(hidden ? 0.3 : 0.8);
}

/// During a cross-fade, the new level only applies once that has ended.
void AudioManager::_follow_level(double seconds)
{
    if (!_transition.is_running())
        _music[std::size_t(_active)].set_volume(_music_level(), seconds);
}

// Sounds ------------------------------------------------------------------------------------------------------------

void AudioManager::play_sfx(std::string_view sound, double pitch)
{
    constexpr std::string_view CALL = "sfx_notification";
    if (_is_hidden && sound != CALL)
        return;
    const auto gain = slot_gains_db.find(sound);
    _play(_file_of(sound), pitch, false, gain == slot_gains_db.end() ? 0 : gain->second);
}

void AudioManager::play_jingle(std::string_view sound, double pitch)
{
    if (_is_hidden)
        return;
    _play(_file_of(sound), pitch, true);
}

void AudioManager::play_wheel_sfx(std::string_view event, double pitch)
{
    constexpr std::string_view OWN = "wheel_";
    const std::string slot = fmt::format("sfx_wheel_{}", event.starts_with(OWN) ? event.substr(OWN.size()) : event);
    if (slots.contains(slot))
        play_sfx(slot, pitch);
}

std::string AudioManager::pick_random(std::string_view slot) const
{
    const auto found = slots.find(slot);
    if (std::string own = fmt::format("sounds/{}.ogg", slot); found == slots.end() && assets::exists(own))
        return own;
    if (found == slots.end())
        log_error_once("AudioManager: pas de son « {} »", slot);
    else if (!found->second.empty())
        return found->second[chance().below(std::uint32_t(found->second.size()))];
    return "";
}

std::string AudioManager::_file_of(std::string_view sound) const
{
    const bool is_file = sound.empty() || sound.find('/') != sound.npos;
    return is_file ? std::string(sound) : pick_random(sound);
}

Task<> AudioManager::_play(std::string file, double pitch, bool is_jingle, double gain_db)
{
    if (file.empty())
        co_return;
    if (!_sounds.contains(file))
        _sounds[file] = co_await service<Worker>().run([file] { return load_sound(file); });
    const auto& sound = _sounds[file];
    if (!sound)
        co_return;
    if (is_jingle) {
        _jingle.play(sound, pitch);
        co_return _follow_duck();
    }
    // Several events at the same moment may share a sound. Playing it twice would only make it twice as loud.
    const std::int64_t now = tree().clock().microseconds();
    if (std::exchange(_played_at[file], now) == now)
        co_return;
    SoundPlayer& effect = _next_effect();
    effect.set_volume(_sfx_level() + gain_db);
    effect.play(sound, pitch);
}

/// Returns the next free player. If all are playing, the one that is nearly over is cut off: in a race, the steps of
/// other pawns would otherwise drown the tune of a pawn that comes home.
SoundPlayer& AudioManager::_next_effect()
{
    const auto seconds_left = [this](int place) { return _effects[std::size_t(place)].seconds_left(); };
    int chosen = _next;
    for (int i = 1; i < SFX_POOL_SIZE; i++)
        if (const int place = (_next + i) % SFX_POOL_SIZE; seconds_left(place) < seconds_left(chosen))
            chosen = place;
    _next = (chosen + 1) % SFX_POOL_SIZE;
    return _effects[std::size_t(chosen)];
}

double AudioManager::_sfx_level() const
{
    const auto& settings = service<SettingsManager>();
    return settings.sfx_muted ? SILENT_DB : decibels(settings.sfx_volume);
}

void AudioManager::_apply_sfx_level()
{
    for (SoundPlayer& effect : _effects)
        effect.set_volume(_sfx_level());
    _jingle.set_volume(_sfx_level() + jingle_volume_trim_db);
}

/// Returns null for tunes, which may start a moment late and would take most of the memory.
static std::shared_ptr<const Sound> _load_short(const std::string& file)
{
    constexpr double LONGEST = 1.5; // seconds
    const auto reader = VorbisReader::open(assets::path_of(file));
    return reader && reader->length() <= LONGEST * reader->rate() ? load_sound(file) : nullptr;
}

/// Called once there is a sound output, so that the first roll of the dice is heard in time.
Task<> AudioManager::_load_short_sounds()
{
    std::set<std::string> files;
    for (const auto& [name, slot] : slots)
        files.insert(slot.begin(), slot.end());
    for (const std::string& file : files)
        if (auto sound = co_await service<Worker>().run([file] { return _load_short(file); }))
            _sounds.emplace(file, std::move(sound));
}

/// Adds sounds to every button that enters the tree.
void AudioManager::_add_button_sounds(Node& node)
{
    auto* button = dynamic_cast<Button*>(&node);
    if (!button || button->pressed.is_connected(this, &AudioManager::_button_pressed))
        return;
    button->pressed.connect(this, &AudioManager::_button_pressed);
    button->hover_changed.connect(this, [this, button](bool is_hovered) {
        if (is_hovered && !button->is_disabled())
            play_sfx("sfx_ui_hover_pool");
    });
}

void AudioManager::_button_pressed()
{
    play_sfx("sfx_ui_click_pool");
}
