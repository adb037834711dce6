#pragma once
#include "engine/base/curve.h"
#include "game/table/board/pawns/pawn_controller.h"

/// Assembles the board before a match: yards drop into their places, and pawns pop up or rise out of the board. It
/// remembers everything that it has moved, so that `restore_all` can put it back in place.
class BoardAssemblyDirector : public Node {
public:
    // May be set at any time; seconds and board units
    float offscreen_height = 3; ///< the height at which a yard waits, out of sight
    double yard_drop_duration = 0.34;
    Curve yard_landing_trans = QUAD_OUT;
    double yard_stagger = 0.16; ///< between two yards, if nothing else happens between them
    double pawn_reveal_duration = 0.24;
    double pawn_reveal_lag = 0.05; ///< after the yard has landed
    bool play_landing_sfx = true;
    double landing_sfx_pitch_step = 0.04; ///< for each yard that has landed before

    void setup(BoardRoot& board, PawnController& pawns);
    /// Returns the place of a yard.
    Vec3 get_yard_rest_world_position(int seat) const { return _yard_rest_world_positions[std::size_t(seat)]; }

    /// Moves the seats' yards out of sight above the board, and hides their pawns.
    void snap_offscreen(const Seats& seats);
    /// Drops a yard into its place. Returns the seconds until it lands.
    double drop_seat(int seat, double sfx_pitch = 1);
    void reveal_pawns(int seat, double delay = 0);

    /// Hides the seats' pawns below the board.
    void sink_pawns(const Seats& seats, float depth);
    /// Makes all hidden pawns rise. Returns the seconds until they stand.
    double emerge_pawns(double delay, double duration);

    /// Ends all animations, and puts everything in its place.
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
    std::array<Vec3, BoardConfig::PLAYER_COUNT> _yard_rest_world_positions{};
    std::vector<HiddenPawn> _hidden_pawn_bodies;
    std::vector<Tween> _tweens;
    std::vector<Weak<Node3D>> _imprints;
};
