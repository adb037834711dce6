#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/ludo/match/turns/shown_pawn.h"

/// Suggests a reaction for a few seconds after events that invite one: the player has captured, was captured, or
/// another player has lost their turn.
class ReactionSuggester : public Node {
public:
    static constexpr double SUGGESTION_DURATION_SEC = 3, SUGGESTION_MIN_GAP_SEC = 20, BUST_SUGGESTION_DELAY_SEC = 1.4;
    enum Context { CAPTURE, CAPTURED, BUST };
    struct Suggestion {
        std::string key;
        int target = -1; ///< the seat at which a throw is aimed
        bool operator==(const Suggestion&) const = default;
    };

    /// Returns the best reaction in the player's deck, or nothing if none fits. `other_seat` is the one that was
    /// captured, has captured, or has lost its turn.
    static std::optional<Suggestion> pick(Context context, int other_seat);

    const std::optional<Suggestion>& get_suggestion() const { return _current; }
    /// Sends the suggested reaction. Returns false if there is none, or if it was refused.
    bool use_suggestion();
    void clear_suggestion();
    Signal<std::string> suggestion_offered; ///< key
    Signal<> suggestion_cleared;

private:
    void ready() override;
    void _note_capture(const ShownPawn& victim, const ShownPawn& captor);
    Task<> _note_bust(int seat);
    void _offer_suggestion(Context context, int other_seat);

    std::optional<Suggestion> _current;
    Timer _end;
    std::int64_t _offered_at_ms = -1'000'000;
};
