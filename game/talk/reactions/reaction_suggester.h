#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/ludo/match/turns/shown_pawn.h"

/// Offers a reaction for a few seconds when something happens that invites one: the player has captured, was captured,
/// or saw somebody lose his turn.
class ReactionSuggester : public Node {
public:
    static constexpr double SUGGESTION_DURATION_SEC = 3, SUGGESTION_MIN_GAP_SEC = 20, BUST_SUGGESTION_DELAY_SEC = 1.4;
    enum Context { CAPTURE, CAPTURED, BUST };
    struct Suggestion {
        std::string key;
        int target = -1; ///< a throw's
        bool operator==(const Suggestion&) const = default;
    };

    /// What fits best of the player's deck; nothing when nothing does. `other_seat`: who was captured, has captured, or
    /// has lost his turn.
    static std::optional<Suggestion> pick(Context context, int other_seat);

    const std::optional<Suggestion>& get_suggestion() const { return _current; }
    /// Sends it; false when there is none, or it was refused.
    bool use_suggestion();
    void clear_suggestion();
    Signal<std::string> suggestion_offered; ///< key
    Signal<> suggestion_cleared;

private:
    void ready() override;
    void _note_capture(const ShownPawn& victim, const ShownPawn& captor);
    Task<> _note_bust(int seat);
    void _offer(Context context, int other_seat);

    std::optional<Suggestion> _current;
    Timer _end;
    std::int64_t _offered_at_ms = -1'000'000;
};
