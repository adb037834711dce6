#pragma once
#include "game/table/board/board_tuning.h"
#include "game/table/board/hand/fader.h"
#include "game/table/board/pawns/pawn_figure.h"

/// The copy of a pawn that hangs on the pointer, with its shadow under it. The pawn itself stands half transparent
/// where it was until this one is gone.
class CarriedPawn : public Node3D {
public:
    static constexpr double LIFT_DURATION = 0.12, RETURN_DURATION = 0.2, SETTLE_DURATION = 0.14;
    /// Above the board.
    static constexpr float LIFT_HEIGHT = 0.14f;
    static constexpr float ORIGIN_GHOST_OPACITY = 0.5f;
    static constexpr float SHADOW_DIAMETER_CELLS = 0.9f, SHADOW_HEIGHT_OFFSET = 0.008f;

    CarriedPawn(PawnFigure& origin, const BoardTuning& tuning);

    const int pawn_id;
    const Vec3 start; ///< where it was taken from; its height is that of the board

    /// Goes most of the way to where the pointer holds it.
    void follow(Vec3 target, double seconds);
    void ghost_origin(bool is_ghost);
    bool is_origin_ghosted() const { return bool(_ghost); }
    /// None when the tuning wants none.
    MeshInstance* shadow() const { return _shadow; }

    // Letting go; each ends what the one before began
    /// Flies back to its pawn, and is gone.
    void fly_back();
    /// Stands there until somebody takes it over.
    void lower_to(Vec3 landing);
    /// Fades there while the pawn walks.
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
