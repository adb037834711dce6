/*
 * Builds the tweens of a capture from the board's tuning, and adds up their lengths for code that
 * has to wait. The sinking ends with the victim hidden, shrunk and below the board, which is the
 * state that the emerging starts from. Both animate only the mesh root, so the figure itself can
 * be moved in between.
 */
#include "game/table/board/pawns/capture_presentation.h"
#include "game/interface/widgets/motion/motion.h"

static constexpr double SQUASH_HIT_RATIO = 0.55;
static constexpr double POP_RISE_RATIO = 0.4;
static constexpr double POP_DIP_RATIO = 0.3;
static constexpr Vec3 SINK_SCALE{0.9f, 0.5f, 0.9f};

double CapturePresentation::blocking_duration(const BoardTuning& tuning)
{
    return std::max(0.0, tuning.capture_squash_delay) + tuning.capture_squash_duration + tuning.capture_sink_duration;
}

double CapturePresentation::trailing_duration(const BoardTuning& tuning)
{
    return tuning.capture_hidden_duration + tuning.capture_emerge_duration + tuning.capture_pop_duration;
}

Tween CapturePresentation::build_sink(PawnFigure& victim, const BoardTuning& tuning)
{
    Node3D& root = victim.mesh_root;
    // Reduced motion drops the squash but keeps the sinking.
    const double squash = Motion::reduced() ? 0 : tuning.capture_squash_duration;
    auto sink = tween(root);
    // The tween starts from a known pose, whatever an earlier animation has left behind.
    sink.call([&root] {
        root.show();
        root.set_position(Vec3(0));
        root.set_scale(1);
    });
    sink.pause(std::max(0.0, tuning.capture_squash_delay));
    // A squash of 0.2 seconds takes 0.11 to reach its flattest and 0.09 to recover.
    sink.scale(tuning.capture_squash_scale).over(squash * SQUASH_HIT_RATIO).curve(QUAD_OUT).then();
    sink.scale(tuning.capture_squash_recover_scale).over(squash * (1 - SQUASH_HIT_RATIO)).curve(BACK_OUT).then();
    // Without `then`, height and scale change together. The depth leads downwards whatever its
    // sign.
    sink.height(-float(std::abs(tuning.capture_sink_depth))).over(tuning.capture_sink_duration).curve(CUBIC_IN);
    sink.scale(SINK_SCALE).over(tuning.capture_sink_duration).curve(SINE_IN);
    return sink.call([&victim, below = -float(std::abs(tuning.capture_emerge_depth))] {
        victim.mesh_root.hide();
        victim.mesh_root.set_position({0, below, 0});
        victim.mesh_root.set_scale(SINK_SCALE);
    });
}

Tween CapturePresentation::build_emerge(PawnFigure& victim, const BoardTuning& tuning)
{
    const double pop = Motion::reduced() ? 0 : tuning.capture_pop_duration;
    const double rise = tuning.capture_emerge_duration;
    auto emerge = tween(victim.mesh_root);
    emerge.pause(tuning.capture_hidden_duration).call([&victim] { victim.mesh_root.show(); });
    emerge.height(0).over(rise).curve(BACK_OUT);
    emerge.scale(1).over(rise).curve(QUAD_OUT).then();
    emerge.scale(float(tuning.capture_pop_scale)).over(pop * POP_RISE_RATIO).curve(QUAD_OUT).then();
    emerge.scale(float(tuning.capture_pop_undershoot)).over(pop * POP_DIP_RATIO).curve(SINE_IN_OUT).then();
    // The last part gets what remains: a pop of 0.5 seconds is split into 0.2, 0.15 and 0.15.
    emerge.scale(1).over(pop * (1 - POP_RISE_RATIO - POP_DIP_RATIO)).curve(SINE_OUT);
    return emerge.call([&victim] { victim.stand(); });
}
