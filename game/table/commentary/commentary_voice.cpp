/*
 * Decides whether a comment is spoken now, later or not at all, and plays it. A request is checked
 * against the settings, the cooldown and chance, and then goes either into a short queue or to the
 * start of a line, which chooses the words, notes the time and loads the sound. When the sound
 * ends, the state is cleared before the queue is served. The pointer to the spoken situation marks
 * the voice as busy, even while the sound is still loading. Nothing is heard until a match has
 * begun.
 */
#include "game/table/commentary/commentary_voice.h"
#include "engine/base/log.h"
#include "engine/files/assets.h"
#include "engine/platform/device.h"
#include "engine/scene/worker.h"
#include "engine/sound/pitch_shift.h"
#include "engine/sound/reverb.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/rules/board_config.h"
#include "game/table/sound/audio_manager.h"

CommentaryVoice::CommentaryVoice()
{
    // The order matters: `_finish` clears `_spoken`, so if it ran second it would end the line
    // that `_say_next` has just started.
    _player.finished.connect(this, [this] {
        _finish();
        _say_next();
    });
    // Another line may have started since the timer was set. The queue is then served when that
    // line finishes.
    _next_turn.timeout.connect(this, [this] {
        if (!is_speaking())
            _say_next();
    });
}

void CommentaryVoice::ready()
{
    auto& settings = service<SettingsManager>();
    settings.commentator_mode_changed.connect(this, &CommentaryVoice::_mode_changed);
    settings.commentator_volume_changed.connect(this, &CommentaryVoice::_apply_volume);
    settings.sfx_muted_changed.connect(this, &CommentaryVoice::_apply_volume);
    _apply_volume();
    apply_voice_effects();
}

std::int64_t CommentaryVoice::_now() const
{
    return tree().clock().milliseconds();
}

// Conditions ----------------------------------------------------------------------------------------------------------

bool CommentaryVoice::_may_speak() const
{
    const auto* device = find_service<Device>();
    return _is_in_match && service<SettingsManager>().commentator_mode != SettingsManager::OFF
        && !(device && device->facts().is_hidden);
}

bool CommentaryVoice::_is_allowed(const Situation& situation) const
{
    const bool is_chatty = service<SettingsManager>().commentator_mode == SettingsManager::CHATTY;
    const bool is_chatter = situation.priority < DISCREET_MIN_PRIORITY;
    // Chatter is refused rather than queued while a line is playing or the silence is too short.
    // With 4 s of silence, a situation of priority 2 is dropped, while one of priority 3 goes on
    // to the cooldown check.
    if (is_chatter && (!is_chatty || (!deterministic && (is_speaking() || silent_ms() < CHATTER_GAP_MS))))
        return false;
    const auto memory = _memories.find(situation.id);
    // A start time of 0 means that nothing was said on this situation in the current match. The
    // cooldown runs from the start of the last line, not from its end.
    return memory == _memories.end() || memory->second.started_at == 0
        || _now() - memory->second.started_at >= situation.cooldown_ms;
}

bool CommentaryVoice::now_allowed(std::string_view situation) const
{
    const Situation* entry = CommentaryCatalog::find(situation);
    return entry && _is_allowed(*entry);
}

bool CommentaryVoice::has_fresh_words(std::string_view situation, int seat) const
{
    // The id must be in the catalogue, as the result is used without a check.
    const Situation& entry = *CommentaryCatalog::find(situation);
    const auto is_fresh = [&](int number, int line_seat) {
        const auto found = _said_at.find(entry.line_id(number, line_seat));
        return found == _said_at.end() || _now() - found->second >= REPEAT_MS;
    };
    for (int number = 1; number <= entry.neutral_lines; number++)
        if (is_fresh(number, -1))
            return true;
    for (int number = 1; number <= entry.seat_lines && seat >= 0; number++)
        if (is_fresh(number, seat))
            return true;
    return false;
}

bool CommentaryVoice::say(std::string_view situation, int seat)
{
    if (!_may_speak())
        return false;
    const Situation* entry = CommentaryCatalog::find(situation);
    if (!entry) {
        log_warning("Commentator: situation inconnue {}", situation);
        return false;
    }
    // The draw comes after the other conditions and leaves no trace: a comment that loses it
    // doesn't start the cooldown, so the next occasion gets a new chance.
    if (!_is_allowed(*entry) || (!deterministic && _random.unit() > entry->chance))
        return false;
    constexpr int PRIORITY_TO_INTERRUPT = 2; // above that of the current line
    // Priority 5 cuts off a line of priority 3, since 5 < 3 + 2 is false, but priority 4 has to
    // wait. A line that was cut off isn't resumed.
    if (is_speaking() && entry->priority < _spoken->priority + PRIORITY_TO_INTERRUPT) {
        _wait(*entry, seat);
        return false;
    }
    const bool is_chatty = service<SettingsManager>().commentator_mode == SettingsManager::CHATTY;
    // The result is false for a queued line, although it may be heard later. After 40 ms of
    // silence the timer runs for 0.11 s. If more than 100 ms have passed, the lower limit of 0.05
    // s applies.
    if (!is_speaking() && silent_ms() < (is_chatty ? GAP_CHATTY_MS : GAP_DISCREET_MS)) {
        _wait(*entry, seat);
        // Even with the DISCREET setting, the line only waits for the short gap: it would expire before the long one
        // ends.
        _next_turn.start(std::max(0.05, double(GAP_CHATTY_MS - silent_ms()) / 1000), false, Pace::REAL);
        return false;
    }
    return _start(*entry, seat);
}

bool CommentaryVoice::say_after(std::string_view situation, int seat)
{
    if (!is_speaking() || !_may_speak())
        return say(situation, seat);
    // Queues whatever the priority and without the draw for chance. An unknown id isn't allowed,
    // so the lookup can't give null here.
    if (now_allowed(situation))
        _wait(*CommentaryCatalog::find(situation), seat);
    return false;
}

// Passes over cooldown, chance and gaps, but not over the settings. The id must be in the
// catalogue.
void CommentaryVoice::say_now(std::string_view situation, int seat)
{
    if (_may_speak())
        _start(*CommentaryCatalog::find(situation), seat);
}

// Waiting -------------------------------------------------------------------------------------------------------------

void CommentaryVoice::_wait(const Situation& situation, int seat, int life_ms)
{
    const auto weight = [](const Waiting& waiting) { return -waiting.situation->priority; };
    // Priorities are negated because the search needs ascending order. Equal priorities keep their
    // order of arrival: a new 4 in a queue of 4 and 3 goes second, and the 3 is then dropped. A
    // new line that is the least important is itself the one to go if the queue is full.
    _waiting.insert(
        std::ranges::upper_bound(_waiting, -situation.priority, {}, weight), {&situation, seat, _now() + life_ms});
    if (_waiting.size() > QUEUE_MAX)
        _waiting.pop_back();
}

void CommentaryVoice::say_when_free(std::string_view situation, int life_ms)
{
    _wait(*CommentaryCatalog::find(situation), -1, life_ms);
}

void CommentaryVoice::_say_next()
{
    // Drops entries until one starts. Cooldown and gap aren't checked again, since they were
    // judged when the line was queued or deliberately passed over.
    while (!_waiting.empty()) {
        const Waiting next = _waiting.front();
        _waiting.erase(_waiting.begin());
        if (_now() <= next.expires_at && _may_speak() && _start(*next.situation, next.seat))
            return;
    }
}

// Speaking ------------------------------------------------------------------------------------------------------------

bool CommentaryVoice::_start(const Situation& situation, int seat)
{
    const std::string line = _choose_line(situation, seat);
    if (line.empty())
        return false;
    // Checked before the player is stopped, so a missing file doesn't cut off the line that is
    // playing.
    if (!assets::exists(CommentaryCatalog::path_of(line))) {
        log_warning("Commentator: voix introuvable {}", line);
        return false;
    }
    _player.stop();
    // Set before the sound is loaded, so that requests made in the meantime already see a busy
    // voice. The situation must outlive the line, as entries of the catalogue do.
    _spoken = &situation;
    _memories[situation.id].started_at = _said_at[line] = _now();
    last_line_id = line;
    _follow_duck();
    _play(line);
    spoke.emit(situation.id, line);
    return true;
}

/// Loads the sound in the background, as the match doesn't wait for it.
Task<> CommentaryVoice::_play(std::string line)
{
    const auto turn = _turns.begin();
    const auto sound = co_await service<Worker>().run([line] { return load_sound(CommentaryCatalog::path_of(line)); });
    // `_finish` ends all generations, so a sound that arrives after `stop` isn't played. The same
    // goes for one that a newer line has overtaken.
    if (!turn.is_current())
        co_return;
    _player.play(sound);
    if (!_player.is_playing())
        _finish(); // no sound output, so the line is over
}

/// Every other time, chooses a line for the seat, if there is one. Avoids the last few lines of the situation. Returns
/// "" if all lines were heard within `REPEAT_MS`: silence is better than a joke told twice.
std::string CommentaryVoice::_choose_line(const Situation& situation, int seat)
{
    const bool has_own = BoardConfig::is_seat(seat) && situation.seat_lines > 0;
    const bool takes_own = has_own && (situation.neutral_lines == 0 || deterministic || _random.unit() < 0.5);
    std::vector<std::string> lines;
    for (int number = 1; number <= (takes_own ? situation.seat_lines : situation.neutral_lines); number++)
        lines.push_back(situation.line_id(number, takes_own ? seat : -1));
    std::erase_if(lines, [&](const std::string& line) {
        const auto found = _said_at.find(line);
        return found != _said_at.end() && _now() - found->second < REPEAT_MS;
    });
    if (lines.empty())
        return "";

    auto& recent = _memories[situation.id].recent_lines;
    std::vector<std::string> fresh = lines;
    // Unlike the filter before, this one is a preference: if it leaves nothing, the lines are
    // taken as they were.
    std::erase_if(fresh, [&](const std::string& line) { return std::ranges::find(recent, line) != recent.end(); });
    if (fresh.empty())
        fresh = lines;
    const std::string chosen = fresh[deterministic ? 0 : _random.below(std::uint32_t(fresh.size()))];
    recent.push_back(chosen);
    // Leaves at least one line to choose from where there are several: 8 lines remember the last
    // 4, 3 remember 2, and 2 remember 1. A single line is remembered too, but the fallback above
    // still allows it.
    const auto most = std::size_t(std::clamp(situation.line_count() - 1, 1, 4));
    if (recent.size() > most)
        recent.erase(recent.begin(), recent.end() - std::ptrdiff_t(most));
    return chosen;
}

void CommentaryVoice::_finish()
{
    _turns.end_all();
    _spoken = nullptr;
    _ended_at = _now();
    _follow_duck();
}

/// Lowers the music while the commentator is audible.
void CommentaryVoice::_follow_duck()
{
    // The volume is checked too, so a muted voice doesn't lower the music. This must run after
    // each change of `_spoken` or of the volume.
    if (auto* audio = find_service<AudioManager>())
        audio->set_music_ducked(is_speaking() && _player.volume() > SILENT_DB);
}

void CommentaryVoice::stop()
{
    _waiting.clear();
    if (!is_speaking())
        return;
    _player.stop();
    _finish();
}

std::int64_t CommentaryVoice::silent_ms() const
{
    return _now() - _ended_at;
}

// Matches -------------------------------------------------------------------------------------------------------------

void CommentaryVoice::begin_match()
{
    // Must come before `_ended_at` is set, because stopping a line sets that to the current time.
    stop();
    _is_in_match = true;
    _ended_at = -1'000'000; // long ago, so that the first line needn't wait for a gap
    // The recent lines are kept on purpose, so that a new match prefers other words than the last
    // one.
    for (auto& [id, memory] : _memories)
        memory.started_at = 0;
    _said_at.clear();
}

void CommentaryVoice::end_match()
{
    _is_in_match = false;
    stop();
}

// Sound ---------------------------------------------------------------------------------------------------------------

void CommentaryVoice::_mode_changed()
{
    if (service<SettingsManager>().commentator_mode == SettingsManager::OFF)
        stop();
}

void CommentaryVoice::_apply_volume()
{
    const auto& settings = service<SettingsManager>();
    _player.set_volume(settings.sfx_muted ? SILENT_DB : decibels(settings.commentator_volume));
    _follow_duck();
}

void CommentaryVoice::apply_voice_effects()
{
    auto* mixer = find_service<Mixer>();
    if (!mixer)
        return;
    SoundEffects chain;
    chain.push_back(std::make_unique<PitchShift>(effects.pitch));
    // The compressor comes before echo and reverb, so it evens out the voice itself and not the
    // tails that they add.
    chain.push_back(std::make_unique<Compressor>(
        Compressor::Settings{effects.compressor_threshold_db, effects.compressor_ratio, effects.compressor_gain_db}));
    chain.push_back(std::make_unique<Echo>(std::vector<Echo::Tap>{
        {effects.echo_first_ms / 1000, effects.echo_first_db, -0.25},
        {effects.echo_second_ms / 1000, effects.echo_second_db, 0.25},
    }));
    if (effects.reverb_wet > 0)
        chain.push_back(std::make_unique<Reverb>(Reverb::Settings{
            .room_size = 0.45, .damping = 0.5, .wet = effects.reverb_wet, .dry = 1, .high_pass = 0.2}));
    // The whole chain is built anew from `effects` and handed over in one go, so a changed value
    // needs another call.
    SoundBus& bus = mixer->bus(BUS);
    bus.set_volume(effects.bus_gain_db);
    bus.set_effects(std::move(chain));
}
