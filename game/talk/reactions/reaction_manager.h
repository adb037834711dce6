#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/board_config.h"
#include "game/shared/identity/reaction_pace.h"
#include "game/talk/reactions/reaction.h"

struct GameChatMessage;

/// A reaction in the player's deck.
struct ReactionSlot : Reaction {
    int slot = 0;
    bool is_available = false; ///< can be sent now, apart from the cooldown
};

/// Sends the player's reactions during a match, and shows those of all players.
///
/// Online, a reaction is shown when the back end has passed it on, even the player's own.
class ReactionManager : public Node {
public:
    /// True if the player has a seat in a running match.
    bool is_available() const;
    /// Returns the player's deck, with what can be sent now.
    std::vector<ReactionSlot> get_slots() const;

    /// A throw needs a target seat. A reaction that is refused doesn't start the cooldown.
    bool try_send(const std::string& key, int target = -1);
    Signal<std::string> reaction_sent; ///< key
    const std::string& get_last_key() const { return _last_key; }

    // Cooldown
    bool can_send_now() const { return cooldown_remaining_sec() <= 0; }
    /// Returns the time until the next reaction of that kind.
    double cooldown_remaining_sec(ReactionPace::Kind kind = ReactionPace::ANY) const;
    /// The same as a fraction of the whole cooldown.
    float cooldown_fraction(ReactionPace::Kind kind = ReactionPace::ANY) const;

    // Targets
    Seats get_throw_targets() const;
    /// Returns why nothing can be thrown at the seat now: "target", "cooldown" or "target_limit". Returns "" if it can.
    std::string_view throw_refusal(int target) const;
    bool can_throw_at(int target) const { return throw_refusal(target).empty(); }

    Signal<int, int, std::string> throw_started; ///< from which seat, at which seat, the reaction's id
    Signal<int, int, std::string> throw_landed;
    /// A phrase or an emoji has to be shown over the seat's name plate.
    Signal<int, Reaction> bubble_requested;

private:
    void ready() override;
    bool _may_send(const Reaction& reaction) const;
    bool _send(const Reaction& reaction, int target);
    bool _send_to_board(const Reaction& reaction, int target);
    void _note_sent(const Reaction& reaction, int target);
    void _handle_reaction(int seat, const std::string& id, const std::string& kind, int target);
    void _handle_message(const GameChatMessage& message);
    void _throw(int from, int target, const std::string& id);
    void _move_pawns(int seat, const std::string& id);

    ReactionPace _pace;
    std::string _last_key;
};
