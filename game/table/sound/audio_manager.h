#pragma once
#include "engine/base/flow.h"
#include "engine/sound/sound_player.h"
#include "game/interface/widgets/motion/sounds.h"
#include <map>

/// Plays all music and nearly all sounds of the game.
///
/// The music follows the context that each screen chooses. A sound is given by the name of its slot, such as
/// "sfx_roll", or by an asset file, such as "sounds/sfx_roll.ogg"; `Sounds::play` plays it from anywhere. The sounds of
/// a match and of buttons are played automatically.
class AudioManager : public Node, public Sounds {
public:
    enum MusicContext { ACCUEIL, JEU, BOUTIQUE, PASS_DE_COMBAT, RECOMPENSES, CLASSEMENT };
    using Files = std::vector<std::string>;
    static constexpr double SILENT_DB = ::SILENT_DB;
    static constexpr double MUSIC_DUCK_DB = -11;

    AudioManager();

    // Music
    /// For screens that open: changes to the music of this context, unless it is already playing. Does nothing if there
    /// is no sound, as in a screen's own test.
    static void choose(MusicContext context);
    void play_context(MusicContext context);
    /// Lowers the music while somebody speaks.
    void set_music_ducked(bool ducked);
    bool is_music_ducked() const { return _is_ducked; }
    /// Silences the music while a film is shown.
    void set_music_silenced(bool silenced);
    bool is_music_silenced() const { return _is_silenced; }

    // Sounds
    /// Plays a random file of the slot, or nothing if the slot is empty. If there is no such slot, plays the file of
    /// that name.
    void play_sfx(std::string_view sound, double pitch = 1) override;
    /// The same for the tune of a victory, which no other sound cuts off. The music is lowered meanwhile.
    void play_jingle(std::string_view sound, double pitch = 1);
    /// Returns a random file of the slot, or "" if the slot is empty.
    std::string pick_random(std::string_view slot) const;
    /// Plays the sound of an event on the fortune wheel: "wheel_start", "wheel_tick", "wheel_slowdown", "wheel_stop",
    /// "reward_common", "reward_rare", "reward_epic", "reward_legendary", "jackpot", "duplicate".
    void play_wheel_sfx(std::string_view event, double pitch = 1);

    /// True if the file is in memory.
    bool holds(const std::string& file) const { return _sounds.contains(file) && _sounds.at(file); }

    // The asset files to play
    std::map<std::string, Files, std::less<>> slots;
    std::map<MusicContext, Files> music;
    Files music_fallback; ///< for contexts without music of their own
    double music_fade_seconds = 1.2;
    double jingle_volume_trim_db = -7;
    std::map<std::string, double, std::less<>> slot_gains_db; ///< for slots that are softer than others
    double move_step_pitch_increment = 0.02, move_step_pitch_max = 1.6; ///< the pitch rises with a pawn's steps

private:
    void ready() override;

    // Music
    bool _must_duck() const;
    double _music_level() const;
    void _follow_duck();
    /// While the game is hidden, it only plays the sound that calls players to their turn: others would disturb.
    void _set_hidden(bool hidden);
    void _follow_level(double seconds);
    const Files& _playlist() const;
    Task<> _play_track();
    void _cross_fade(std::shared_ptr<SoundStream> track);
    void _fade_to_silence();
    void _finish_transition();
    void _track_finished(int player);

    // Sounds
    double _sfx_level() const;
    void _apply_sfx_level();
    std::string _file_of(std::string_view sound) const;
    Task<> _play(std::string file, double pitch, bool is_jingle, double gain_db = 0);
    SoundPlayer& _next_effect();
    Task<> _load_short_sounds();
    void _add_button_sounds(Node& node);
    void _button_pressed();

    std::array<SoundPlayer, 2> _music;
    int _active = 0; ///< the player of the current music; the other one fades out
    std::optional<MusicContext> _context;
    std::map<MusicContext, int> _tracks; ///< the position in each playlist
    std::string _playing; ///< the track that was started last
    Generation _track_requests;
    Timer _transition;
    bool _is_ducked = false;
    bool _is_silenced = false;
    bool _is_hidden = false;
    bool _ends_in_silence = false;

    static constexpr int SFX_POOL_SIZE = 6;
    std::array<SoundPlayer, SFX_POOL_SIZE> _effects;
    int _next = 0;
    SoundPlayer _jingle;
    std::map<std::string, std::shared_ptr<const Sound>, std::less<>>
        _sounds; ///< sounds that have been needed once, and all short ones
    std::map<std::string, std::int64_t, std::less<>> _played_at; ///< when each was played last
};
