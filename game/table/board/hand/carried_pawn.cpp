/*
 * Shows a dragged pawn as a separate node with a copy of its look and a shadow. Entering the tree
 * ghosts the original and starts the lift; follow then moves the copy while process fits the
 * shadow to its height. A drop goes through fly_back, lower_to or fade_at, which replace the tween
 * in _motion. Leaving the tree ends the ghosting, however the drag went.
 */
#include "game/table/board/hand/carried_pawn.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/meshes/surface_shader.h"
#include "game/table/board/table/ludo_board_layout.h"

static constexpr double FOLLOW_SHARPNESS = 28;

/// Copies the pawn's look in full size.
static std::unique_ptr<Node3D> _copy_of(const PawnFigure& pawn)
{
    auto copy = pawn.mesh_root.duplicate();
    if (MeshInstance* mesh = PawnFigure::find_mesh_instance(*copy))
        mesh->set_scale(1);
    return copy;
}

static std::shared_ptr<Mesh> _shadow_mesh()
{
    return mesh("carried shadow", [](MeshBuilder& b) {
        // The shadow is darkest in the middle. Both parts of the curve give 0.55 at a distance of
        // 0.45, so no ring shows where they meet, and the opacity is 0 from a distance of 1 on.
        auto shader = std::make_shared<SurfaceShader>("carried_shadow", R"(
void surface(inout Surface s)
{
    float far = length(s.uv - 0.5) * 2.0;
    s.color = vec3(0.0);
    s.opacity *= far < 0.45 ? mix(1.0, 0.55, far / 0.45) : 0.55 * max(1.0 - far, 0.0) / 0.55;
}
)");
        b.surface("shadow",
            std::make_shared<Material>(
                shader, Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND}, "carried shadow"));
        b.sheet(Vec2(CarriedPawn::SHADOW_DIAMETER_CELLS * LudoBoardLayout::CELL_PITCH));
    });
}

CarriedPawn::CarriedPawn(PawnFigure& origin, const BoardTuning& tuning)
    : pawn_id(origin.pawn_id),
      start(origin.position()),
      _origin(origin),
      _rest_scale(origin.size()),
      _lift_scale(float(tuning.drag_lift_scale)),
      _shadow_opacity(float(tuning.drag_shadow_opacity)),
      _body(static_cast<Node3D&>(add_child(_copy_of(origin))))
{
    set_name("CarriedPawn");
    set_position(start);
    set_scale(_rest_scale);
    // Without a shadow, _shadow stays null and process has nothing to do.
    if (_shadow_opacity <= 0)
        return;
    _shadow = &add<MeshInstance>(_shadow_mesh());
    _shadow->set_name("CarriedShadow");
    _shadow->set_casts_shadow(false);
    _shadow->set_opacity(0);
}

void CarriedPawn::enter()
{
    ghost_origin(true);
    _motion = tween(*this).scale(_lift_scale).over(LIFT_DURATION).curve(BACK_OUT);
    set_process(true);
}

void CarriedPawn::ghost_origin(bool is_ghost)
{
    // Asking for the present state changes nothing, so a second Fader isn't laid over the first.
    if (is_ghost == bool(_ghost))
        return;
    // Ending the ghost rests on the Fader's destruction alone; no opacity is set here.
    _ghost.reset();
    if (!is_ghost || !_origin)
        return;
    _ghost = std::make_unique<Fader>(_origin->mesh_root);
    _ghost->set_opacity(ORIGIN_GHOST_OPACITY);
}

void CarriedPawn::follow(Vec3 target, double seconds)
{
    const Vec3 to_target = target - position();
    // 1e-8 is the square of 0.0001. From that close the copy snaps to the target, which it would
    // otherwise only approach.
    const bool is_there = glm::dot(to_target, to_target) < 1e-8f;
    set_position(is_there ? target : position() + to_target * approach(FOLLOW_SHARPNESS, seconds));
}

/// Keeps the shadow on the board. The higher the pawn, the larger and darker the shadow.
void CarriedPawn::process(double)
{
    if (!_shadow)
        return;
    const float lift = glm::clamp((position().y - start.y) / LIFT_HEIGHT, 0.f, 1.f);
    const float size = scale().x;
    // The shadow is a child and inherits the copy's place and scale, so both are taken out again.
    // With start.y at 0, a height of 0.14 and a size of 1.2, the local height is (0.008 - 0.14) /
    // 1.2 = -0.11, which is 0.008 above the board.
    _shadow->set_position({0, (std::max(start.y, 0.f) + SHADOW_HEIGHT_OFFSET - position().y) / size, 0});
    _shadow->set_scale((0.7f + 0.3f * lift) / size);
    _shadow->set_opacity(_shadow_opacity * lift);
}

void CarriedPawn::fly_back()
{
    _motion.kill();
    _motion = tween(*this)
                  .position(_origin ? _origin->position() : position())
                  .scale(_rest_scale)
                  .over(RETURN_DURATION)
                  .curve(CUBIC_OUT)
                  .call([this] { queue_free(); });
}

void CarriedPawn::lower_to(Vec3 landing)
{
    _motion.kill();
    // Nothing is deleted here: the original stays ghosted until the caller removes the copy.
    _motion = tween(*this).position(landing).scale(_rest_scale).over(SETTLE_DURATION).curve(QUAD_IN);
}

void CarriedPawn::fade_at(Vec3 landing)
{
    _motion.kill();
    // Shared with the tween's callback, which needs the Fader after this method has returned. It
    // fades the body only; the shadow's opacity still comes from process.
    auto fader = std::make_shared<Fader>(_body);
    auto settling = tween(*this);
    settling.position(landing).scale(0.85f).over(SETTLE_DURATION).curve(QUAD_IN);
    settling.value(1, 0, [fader](double share) { fader->set_opacity(float(share)); })
        .over(SETTLE_DURATION)
        .curve(SINE_IN);
    _motion = settling.call([this] { queue_free(); });
}
