/*
 * Builds the two halves of a captured pawn's animation as tweens that the caller paces and waits
 * for. The sink ends with the root hidden below ground and the mesh flattened; the emerge starts
 * from just that state, so it has to come second. Both move only the mesh root and the mesh, which
 * leaves the caller free to put the figure elsewhere in between.
 */
#include "game/board/pawns/capture_presentation.h"

static constexpr double SQUASH_HIT_RATIO = 0.55;
static constexpr double POP_RISE_RATIO = 0.4;
static constexpr double POP_DIP_RATIO = 0.3;
static constexpr Vec3 SINK_SCALE{0.9f, 0.5f, 0.9f};

// Adds up the steps of build_sink, so the two must change together. Lowering and flattening run
// side by side and count once; a negative delay counts as none, as it does there.
double CapturePresentation::blocking_duration(const BoardTuning& tuning)
{
    return std::max(0.0, tuning.capture_squash_delay) + tuning.capture_squash_duration + tuning.capture_sink_duration;
}

// The pop counts once because its three parts share it: 0.4 to rise, 0.3 to dip and the remaining
// 0.3 to settle.
double CapturePresentation::trailing_duration(const BoardTuning& tuning)
{
    return tuning.capture_hidden_duration + tuning.capture_emerge_duration + tuning.capture_pop_duration;
}

// The node is captured by reference and has to outlive the motion; the same goes for _height.
static Node3DTween& _scale(Node3DTween& motion, Node3D& node, Vec3 to)
{
    return motion.track<Vec3>([&node] { return node.scale(); }, [&node](Vec3 scale) { node.set_scale(scale); }, to);
}

static Node3DTween& _height(Node3DTween& motion, Node3D& node, float to)
{
    return motion.track<float>([&node] { return node.position().y; },
        [&node](float height) { node.set_position({node.position().x, height, node.position().z}); }, to);
}

static void _set_height(Node3D& node, float height)
{
    node.set_position({node.position().x, height, node.position().z});
}

Tween CapturePresentation::build_sink(PawnFigure& victim, const BoardTuning& tuning)
{
    Node3D& root = victim.mesh_root;
    Node3D& mesh = *victim.mesh_node;
    const double squash = tuning.capture_squash_duration;
    auto sink = tween(victim);
    sink.call([&victim] { victim.stand(); });
    sink.pause(std::max(0.0, tuning.capture_squash_delay));
    _scale(sink, mesh, tuning.capture_squash_scale).over(squash * SQUASH_HIT_RATIO).curve(QUAD_OUT).then();
    _scale(sink, mesh, tuning.capture_squash_recover_scale)
        .over(squash * (1 - SQUASH_HIT_RATIO))
        .curve(BACK_OUT)
        .then();
    // The depth is taken without its sign, so 0.3 and -0.3 both sink the pawn to -0.3.
    _height(sink, root, -float(std::abs(tuning.capture_sink_depth))).over(tuning.capture_sink_duration).curve(CUBIC_IN);
    _scale(sink, mesh, SINK_SCALE).over(tuning.capture_sink_duration).curve(SINE_IN);
    const float below = -float(std::abs(tuning.capture_emerge_depth));
    // Hidden first, then moved to the depth from which it will emerge, so the change of height is
    // not seen.
    return sink.call([&root, &mesh, below] {
        root.hide();
        _set_height(root, below);
        mesh.set_scale(SINK_SCALE);
    });
}

Tween CapturePresentation::build_emerge(PawnFigure& victim, const BoardTuning& tuning)
{
    Node3D& mesh = *victim.mesh_node;
    const double pop = tuning.capture_pop_duration;
    auto emerge = tween(victim);
    // The pause comes before show, so the pawn stays out of sight for the whole hidden time.
    emerge.pause(tuning.capture_hidden_duration).call([&victim] { victim.mesh_root.show(); });
    _height(emerge, victim.mesh_root, 0).over(tuning.capture_emerge_duration).curve(BACK_OUT);
    _scale(emerge, mesh, Vec3(1)).over(tuning.capture_emerge_duration).curve(QUAD_OUT).then();
    _scale(emerge, mesh, Vec3(float(tuning.capture_pop_scale))).over(pop * POP_RISE_RATIO).curve(QUAD_OUT).then();
    _scale(emerge, mesh, Vec3(float(tuning.capture_pop_undershoot)))
        .over(pop * POP_DIP_RATIO)
        .curve(SINE_IN_OUT)
        .then();
    _scale(emerge, mesh, Vec3(1)).over(pop * (1 - POP_RISE_RATIO - POP_DIP_RATIO)).curve(SINE_OUT);
    return emerge.call([&victim] { victim.stand(); });
}
