#pragma once
#include "engine/base/flow.h"
#include "engine/base/random.h"
#include "engine/sound/sound_player.h"
#include "game/table/commentary/commentary_catalog.h"
#include <map>

/// Says the commentator's lines: one at a time, the weightier first, none twice within some minutes, never over music
/// at its full level. What cannot be said at once waits for a moment, or is left out.
class CommentaryVoice : public Node {
public:
    static constexpr std::string_view BUS = "Commentateur";
    static constexpr int GAP_CHATTY_MS = 150, GAP_DISCREET_MS = 2500; ///< of silence between two lines
    static constexpr int CHATTER_GAP_MS = 6000; ///< before a line that nobody would miss
    static constexpr int REPEAT_MS = 240'000; ///< before the same line again
    static constexpr int QUEUE_EXPIRY_MS = 2000;
    static constexpr int QUEUE_MAX = 2;
    static constexpr int DISCREET_MIN_PRIORITY = 3; ///< what is said to players who want to hear little

    CommentaryVoice();

    /// Speaks of a situation, in words for that seat where it has some. True when a line has begun; one that is much
    /// weightier than the line under way cuts it off, others wait until that is over.
    bool say(std::string_view situation, int seat = -1);
    /// The same, but never cuts anybody off.
    bool say_after(std::string_view situation, int seat = -1);
    /// The player's wish allows it, and so does what has been said lately.
    bool now_allowed(std::string_view situation) const;
    /// Some of its lines have not been heard for a while.
    bool has_fresh_words(std::string_view situation, int seat = -1) const;
    void stop();
    bool is_speaking() const { return _spoken != nullptr; }
    /// A line has begun: its situation and its id.
    Signal<std::string, std::string> spoke;
    std::string last_line_id;

    /// How the voice sounds; heard once `apply_voice_effects` is called.
    struct Effects {
        double pitch = 0.9;
        double compressor_threshold_db = -20, compressor_ratio = 4, compressor_gain_db = 6;
        double echo_first_ms = 110, echo_first_db = -13, echo_second_ms = 230, echo_second_db = -20;
        double reverb_wet = 0.08;
        double bus_gain_db = 3;
    } effects;
    void apply_voice_effects();

    /// For tests: the first line that may be said is, whatever chance has to say, and chatter needs no silence.
    bool deterministic = false;

protected:
    using Situation = CommentaryCatalog::Situation;

    void ready() override;
    /// There is a match to speak of; each begins with a clean slate.
    void begin_match();
    void end_match();
    bool is_in_match() const { return _is_in_match; }
    /// Since the last word; huge after a match has begun.
    std::int64_t silent_ms() const;
    void forget_waiting() { _waiting.clear(); }
    /// Cuts off whoever speaks.
    void say_now(std::string_view situation, int seat);
    /// Waits for its turn, whatever speaks against it.
    void say_when_free(std::string_view situation, int life_ms);

private:
    struct Memory {
        std::int64_t started_at = 0; ///< in milliseconds; 0: long ago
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
    std::vector<Waiting> _waiting; ///< the weightiest first
    Timer _next_turn;
    std::map<std::string, Memory, std::less<>> _memories;
    std::map<std::string, std::int64_t> _said_at; ///< in this match, by line
    Random _random = Random::from_entropy();
};
