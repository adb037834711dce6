/*
 * Animates pawns that reach the sanctuary, and their dance when they celebrate. An arrival is a
 * chain of awaited steps: an optional hop, the flight to the target, a bouncing fall and a brief
 * swelling of the mesh. The effect at the first bounce can also be played alone, for a pawn that
 * arrives by a plain jump. Spins drive the mesh root's rotation directly, so turning is killed
 * first and the heading is read back afterwards.
 */
#include "game/table/board/pawns/pawn_homecoming.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/effects/skin_swap_fx.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/board/pawns/pawn_pace.h"
#include <glm/gtc/constants.hpp>

static constexpr double FIRST_BOUNCE = 0.36; ///< share of the fall after which the pawn first hits the pedestal
static constexpr float ARRIVAL_ARC = 0.26f;

Task<> PawnHomecoming::arrive(Weak<PawnFigure> mover, Vec3 target, bool pops_up)
{
    const BoardTuning& tuning = _pawns.board_tuning;
    const float bounce = float(tuning.sanctuary_bounce_height);
    // Looks up the mesh root through mover each time, so it may only be called after mover has
    // been tested.
    const auto root = [&]() -> Node3D& { return mover->mesh_root; };
    mover->is_arriving = true;
    mover->turning.kill();
    if (pops_up)
        co_await _pace(
            tween(root()).height(bounce).over(0.1).curve(SINE_OUT).then().height(0).over(0.09).curve(SINE_IN));
    if (!mover)
        co_return;
    // The pawn flies over the pawns that are already there, then drops from a little above the pedestal.
    const double peel = tuning.sanctuary_peel_duration;
    const float turn = Motion::reduced() ? 0 : glm::two_pi<float>() * float(tuning.sanctuary_spin_turns);
    const float drop = 1.6f * bounce;
    _pace(tween(root()).heading(root().rotation().y + turn).over(peel).curve(CUBIC_OUT));
    // The height climbs to drop while jump_arc adds a hump. With a bounce of 0.1, drop is 0.16,
    // and the pawn is 0.08 + 0.26 = 0.34 up at t = 0.5 and 0.16 at the end, where the fall begins.
    _pace(tween(root())
            .value(0, 1,
                [&node = root(), drop](
                    double t) { node.set_position({0, drop * float(t) + ARRIVAL_ARC * jump_arc(t), 0}); })
            .over(peel));
    co_await _pace(tween(*mover).position(target).over(peel).curve(CUBIC_IN_OUT));
    if (!mover)
        co_return;
    mover->read_heading();
    root().set_position({0, drop, 0});
    const double fall = tuning.sanctuary_bounce_duration;
    // With a fall of 0.5 s, welcome runs after 0.18 s, while the pawn goes on bouncing.
    co_await _pace(
        tween(root()).height(0).over(fall).curve(BOUNCE_OUT).at(fall * FIRST_BOUNCE, [this, &figure = *mover] {
            welcome(figure);
        }));
    if (!mover)
        co_return;
    co_await _pace(
        tween(*mover->mesh_node).scale(1.08f).over(0.08).curve(SINE_OUT).then().scale(1).over(0.12).curve(SINE_IN));
    if (mover)
        mover->is_arriving = false;
}

// The pawn must be among the shown pawns, which give its seat.
void PawnHomecoming::welcome(const PawnFigure& figure)
{
    const int seat = _pawns.shown_pawns().find(figure.pawn_id)->player;
    SkinSwapFx::play_at(&_pawns, figure.position(), PlayerPalette::shared().light(seat));
}

void PawnHomecoming::celebrate(const Ids& pawn_ids)
{
    if (Motion::reduced())
        return;
    const BoardTuning& tuning = _pawns.board_tuning;
    const double length = tuning.sanctuary_final_celebration_duration;
    const float bounce = float(tuning.sanctuary_bounce_height);
    for (const int id : pawn_ids) {
        PawnFigure* figure = _pawns.get_pawn_body(id);
        if (!figure)
            continue;
        Node3D& root = figure->mesh_root;
        figure->is_arriving = true;
        figure->turning.kill();
        figure->turning =
            tween(root).heading(root.rotation().y + glm::two_pi<float>()).over(length).curve(CUBIC_IN_OUT);
        // The parts add up to 0.3 + 0.25 + 0.1 + 0.175 + 0.175 = 1 of length, so the bobbing ends
        // together with the spin.
        auto bob = tween(root);
        bob.height(bounce).over(length * 0.3).curve(SINE_OUT).then();
        bob.height(0).over(length * 0.25).curve(SINE_IN);
        bob.pause(length * 0.1);
        bob.height(bounce * 0.6f).over(length * 0.175).curve(SINE_OUT).then();
        bob.height(0).over(length * 0.175).curve(SINE_IN);
        // An undo that kills the dance skips this call, and therefore reads the heading and clears
        // is_arriving itself.
        figure->dancing = bob.call([figure] {
            figure->read_heading();
            figure->is_arriving = false;
        });
    }
}
