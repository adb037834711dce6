#pragma once
#include "engine/base/flow.h"
#include "engine/base/random.h"
#include "engine/sound/sound_player.h"
#include "game/table/commentary/commentary_catalog.h"
#include <map>

/// Plays the commentator's lines: one at a time, the more important first, and none twice within some minutes. The
/// music is lowered meanwhile. A line that can't be played at once waits for a moment or is left out.
class CommentaryVoice : public Node {
public:
    static constexpr std::string_view BUS = "Commentateur";
    static constexpr int GAP_CHATTY_MS = 150, GAP_DISCREET_MS = 2500; ///< of silence between two lines
    static constexpr int CHATTER_GAP_MS = 6000; ///< silence before an unimportant line
    static constexpr int REPEAT_MS = 240'000; ///< before the same line is repeated
    static constexpr int QUEUE_EXPIRY_MS = 2000;
    static constexpr int QUEUE_MAX = 2;
    static constexpr int DISCREET_MIN_PRIORITY = 3; ///< lowest priority for players who want few comments

    CommentaryVoice();

    /// Comments on a situation, if possible with a line for that seat. Returns true if a line has started. A much more
    /// important line interrupts the current one; others wait until that is over.
    bool say(std::string_view situation, int seat = -1);
    /// The same, but never interrupts a line.
    bool say_after(std::string_view situation, int seat = -1);
    /// True if the player's settings and the recent comments allow one on this situation.
    bool now_allowed(std::string_view situation) const;
    /// True if some of the situation's lines haven't been heard for a while.
    bool has_fresh_words(std::string_view situation, int seat = -1) const;
    void stop();
    bool is_speaking() const { return _spoken != nullptr; }
    /// Emitted when a line starts, with its situation and its id.
    Signal<std::string, std::string> spoke;
    std::string last_line_id;

    /// The sound of the voice. Changes take effect when `apply_voice_effects` is called.
    struct Effects {
        double pitch = 0.9;
        double compressor_threshold_db = -20, compressor_ratio = 4, compressor_gain_db = 6;
        double echo_first_ms = 110, echo_first_db = -13, echo_second_ms = 230, echo_second_db = -20;
        double reverb_wet = 0.08;
        double bus_gain_db = 3;
    } effects;
    void apply_voice_effects();

    /// For tests: always plays the first possible line, without chance and without silence before chatter.
    bool deterministic = false;

protected:
    using Situation = CommentaryCatalog::Situation;

    void ready() override;
    /// Call at the start of a match. Forgets when lines were played in earlier matches.
    void begin_match();
    void end_match();
    bool is_in_match() const { return _is_in_match; }
    /// Since the end of the last line; very high at the start of a match.
    std::int64_t silent_ms() const;
    void forget_waiting() { _waiting.clear(); }
    /// Interrupts the current line.
    void say_now(std::string_view situation, int seat);
    /// Adds a line to the queue, even if `now_allowed` is false.
    void say_when_free(std::string_view situation, int life_ms);

private:
    struct Memory {
        std::int64_t started_at = 0; ///< in milliseconds; 0 if long ago
        std::vector<std::string> recent_lines;
    };
    struct Waiting {
        const Situation* situation;
        int seat;
        std::int64_t expires_at;
    };

    std::int64_t _now() const;
    bool _may_speak() const;
    bool _is_allowed(const Situation& situation) const;
    bool _start(const Situation& situation, int seat);
    std::string _choose_line(const Situation& situation, int seat);
    Task<> _play(std::string line);
    void _wait(const Situation& situation, int seat, int life_ms = QUEUE_EXPIRY_MS);
    void _say_next();
    void _finish();
    void _follow_duck();
    void _mode_changed();
    void _apply_volume();

    SoundPlayer _player{std::string(BUS)};
    const Situation* _spoken = nullptr;
    Generation _turns; ///< only the latest line is played
    std::int64_t _ended_at = 0;
    bool _is_in_match = false;
    std::vector<Waiting> _waiting; ///< the most important first
    Timer _next_turn;
    std::map<std::string, Memory, std::less<>> _memories;
    std::map<std::string, std::int64_t> _said_at; ///< in this match, by line
    Random _random = Random::from_entropy();
};
