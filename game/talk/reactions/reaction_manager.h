#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/board_config.h"
#include "game/shared/identity/reaction_pace.h"
#include "game/talk/reactions/reaction.h"

struct GameChatMessage;

/// A reaction of the player's deck.
struct ReactionSlot : Reaction {
    int slot = 0;
    bool is_available = false; ///< it could be sent now, were it not too soon
};

/// What players express in a match: sends it for this one, and shows what all of them do.
///
/// Online, whatever is sent is seen once the back end has passed it on, the player's own as well.
class ReactionManager : public Node {
public:
    /// He has a seat in a match that is being played.
    bool is_available() const;
    /// His deck as he sees it.
    std::vector<ReactionSlot> get_slots() const;

    /// A throw needs a seat. Whatever is refused costs nothing.
    bool try_send(const std::string& key, int target = -1);
    Signal<std::string> reaction_sent; ///< key
    const std::string& get_last_key() const { return _last_key; }

    // How soon
    bool can_send_now() const { return cooldown_remaining_sec() <= 0; }
    /// Until the next of that kind.
    double cooldown_remaining_sec(ReactionPace::Kind kind = ReactionPace::ANY) const;
    /// The same as a share of the whole wait.
    float cooldown_fraction(ReactionPace::Kind kind = ReactionPace::ANY) const;

    // At whom
    Seats get_throw_targets() const;
    /// Why nothing can be thrown there now: "target", "cooldown" or "target_limit"; "" when it can.
    std::string_view throw_refusal(int target) const;
    bool can_throw_at(int target) const { return throw_refusal(target).empty(); }

    Signal<int, int, std::string> throw_started; ///< from which seat, to which, what
    Signal<int, int, std::string> throw_landed;
    /// A phrase or an emoji belongs over that seat's plate.
    Signal<int, Reaction> bubble_requested;

private:
    void ready() override;
    bool _may_send(const Reaction& reaction) const;
    bool _send(const Reaction& reaction, int target);
    bool _send_to_board(const Reaction& reaction, int target);
    void _note(const Reaction& reaction, int target);
    void _take(int seat, const std::string& id, const std::string& kind, int target);
    void _take_message(const GameChatMessage& message);
    void _throw(int from, int target, const std::string& id);
    void _move_pawns(int seat, const std::string& id);

    ReactionPace _pace;
    std::string _last_key;
};
