#pragma once
#include "engine/base/curve.h"
#include "game/table/board/pawns/pawn_controller.h"

/// Puts the board together before a match: yards drop into their places, pawns pop up or rise out of the board. It
/// knows all that it has moved, so that one call has everything stand where it belongs.
class BoardAssemblyDirector : public Node {
public:
    // May be set at any time; seconds and board units
    float offscreen_height = 3; ///< where a yard waits, unseen
    double yard_drop_duration = 0.34;
    Curve yard_landing_trans = QUAD_OUT;
    double yard_stagger = 0.16; ///< between two yards, when nothing else happens between them
    double pawn_reveal_duration = 0.24;
    double pawn_reveal_lag = 0.05; ///< after the yard has landed
    bool play_landing_sfx = true;
    double landing_sfx_pitch_step = 0.04; ///< for each yard that has landed before

    void setup(BoardRoot& board, PawnController& pawns);
    /// Where a yard belongs.
    Vec3 get_yard_rest_world_position(int seat) const { return _rest[std::size_t(seat)]; }

    /// Has the yards of those seats wait above the board, without pawns.
    void snap_offscreen(const Seats& seats);
    /// Gives the seconds until it has landed.
    double drop_seat(int seat, double sfx_pitch = 1);
    void reveal_pawns(int seat, double delay = 0);

    /// Hides pawns below the board.
    void sink_pawns(const Seats& seats, float depth);
    /// Brings all that are hidden; gives the seconds that it takes.
    double emerge_pawns(double delay, double duration);

    /// Ends every motion; all is where it belongs.
    void restore_all();

private:
    Node3D& _yard(int seat) const;
    void _leave_imprint(int seat);
    void _hide_pawns(const Seats& seats, float depth);

    struct HiddenPawn {
        Weak<PawnFigure> body;
        float rest_height;
    };

    Weak<BoardRoot> _board;
    Weak<PawnController> _pawns;
    std::array<Vec3, BoardConfig::PLAYER_COUNT> _rest{};
    std::vector<HiddenPawn> _hidden;
    std::vector<Tween> _tweens;
    std::vector<Weak<Node3D>> _imprints;
};
