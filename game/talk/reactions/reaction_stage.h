#pragma once
#include "engine/scene/node.h"
#include "game/table/board/board_manager.h"
#include "game/table/hud/seats/seat_mutes.h"

class MatchScene;
class PawnController;

/// The match in which players send reactions: its seats, the one for which this device sends them, and the seats that
/// the player has muted.
class ReactionStage : public Node, public ReactionMutes {
public:
    /// True if this device can send reactions: a match is running, there is an acting seat, and an online match is
    /// connected.
    bool is_available() const;
    Signal<bool> availability_changed;
    /// Null between matches.
    BoardManager* get_board() const { return _is_live ? _board.get() : nullptr; }
    PawnController* get_pawns() const;

    Seats get_active_seats() const;
    /// Returns the seat for which this device sends reactions, or -1. If players share the device, it is the seat whose
    /// turn it is.
    int get_acting_seat() const;

    // Muting seats for this match, which hides their reactions
    bool is_offered(int seat) const override { return BoardConfig::is_seat(seat); }
    void set_seat_muted(int seat, bool muted) override;
    bool is_seat_muted(int seat) const override { return _muted.contains(seat); }
    /// True if somebody plays at the seat and is neither muted nor blocked.
    bool is_heard(int seat) const;

private:
    void ready() override;
    void _set_up(MatchScene& match);
    void _end();
    void _emit_availability();

    Weak<BoardManager> _board;
    Weak<PawnController> _pawns;
    Seats _muted;
    bool _is_live = false;
    bool _was_available = false; ///< as last emitted
};
