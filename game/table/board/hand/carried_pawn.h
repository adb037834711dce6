#pragma once
#include "game/table/board/board_tuning.h"
#include "game/table/board/hand/fader.h"
#include "game/table/board/pawns/pawn_figure.h"

/// The copy of a pawn that the player drags, with its shadow below it. The pawn itself stays half transparent at its
/// place until the copy is gone.
class CarriedPawn : public Node3D {
public:
    static constexpr double LIFT_DURATION = 0.12, RETURN_DURATION = 0.2, SETTLE_DURATION = 0.14;
    /// Above the board.
    static constexpr float LIFT_HEIGHT = 0.14f;
    static constexpr float ORIGIN_GHOST_OPACITY = 0.5f;
    static constexpr float SHADOW_DIAMETER_CELLS = 0.9f, SHADOW_HEIGHT_OFFSET = 0.008f;

    CarriedPawn(PawnFigure& origin, const BoardTuning& tuning);

    const int pawn_id;
    const Vec3 start; ///< the pawn's place; its height is that of the board

    /// Moves the copy most of the way towards `target`, where the pointer holds it.
    void follow(Vec3 target, double seconds);
    void ghost_origin(bool is_ghost);
    bool is_origin_ghosted() const { return bool(_ghost); }
    /// Returns null if the tuning disables the shadow.
    MeshInstance* shadow() const { return _shadow; }

    // Dropping the copy; each call ends the animation of the one before
    /// Moves the copy back to its pawn, then deletes it.
    void fly_back();
    /// Lowers the copy to the landing, where it stays until the pawn takes over.
    void lower_to(Vec3 landing);
    /// Fades the copy out at the landing while the pawn walks there, then deletes it.
    void fade_at(Vec3 landing);

private:
    void enter() override;
    void leave() override { ghost_origin(false); }
    void process(double seconds) override;

    Weak<PawnFigure> _origin;
    const float _rest_scale;
    const float _lift_scale;
    const float _shadow_opacity;
    Node3D& _body;
    MeshInstance* _shadow = nullptr;
    std::unique_ptr<Fader> _ghost;
    Tween _motion;
};
