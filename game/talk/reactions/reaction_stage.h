#pragma once
#include "engine/scene/node.h"
#include "game/table/board/board_manager.h"
#include "game/table/hud/seats/seat_mutes.h"

class MatchScene;
class PawnController;

/// The match in which players react to each other: who sits there, in whose name this device does, and whom the player
/// has had enough of.
class ReactionStage : public Node, public ReactionMutes {
public:
    /// A match is being played, and this device has a seat in it.
    bool is_available() const;
    Signal<bool> availability_changed;
    /// Nothing between matches.
    BoardManager* board() const { return _is_live ? _board.get() : nullptr; }
    PawnController* pawns() const;

    Seats get_active_seats() const;
    /// The seat in whose name this device reacts, -1 for none. Where people share it, that of whoever has the turn.
    int get_acting_seat() const;

    // For this match: whoever is muted shows nothing any more
    bool is_offered(int seat) const override { return BoardConfig::is_seat(seat); }
    void set_seat_muted(int seat, bool muted) override;
    bool is_seat_muted(int seat) const override { return _muted.contains(seat); }
    /// Somebody plays there whom the player has neither muted nor blocked.
    bool is_heard(int seat) const;

private:
    void ready() override;
    void _set_up(MatchScene& match);
    void _end();
    void _tell_availability();

    Weak<BoardManager> _board;
    Weak<PawnController> _pawns;
    Seats _muted;
    bool _is_live = false;
    bool _was_available = false; ///< as it was told last
};
