/*
 * Plays what happens to pawns besides their own moves: being captured, being put back by an undo,
 * coming home and celebrating. The wanted state goes into _shown first, and places and headings
 * are then worked out from it. The coroutines hold a figure weakly and test it again after a wait,
 * because it may be gone by then. Tweens that would move the same node are killed before new ones
 * start.
 */
#include "engine/scene/tree.h"
#include "game/board/hand/pawn_drag_controller.h"
#include "game/board/pawns/capture_presentation.h"
#include "game/board/pawns/pawn_controller.h"
#include "game/widgets/motion/motion.h"
#include <glm/gtc/constants.hpp>

static constexpr double SLIDE_TURN_SECONDS = 0.18;
static constexpr float ARRIVAL_ARC = 0.17f;

/// The victim comes up again by itself, while the match goes on.
Task<> PawnController::_sink(Weak<PawnFigure> victim)
{
    if (!victim)
        co_return;
    // The entry must exist and already hold the captured state, since the place to go to is read
    // from it. Both callers run _show on the victim beforehand.
    const Pawn& pawn = *_shown.find(victim->pawn_id);
    // An earlier capture may still be raising this pawn, and would pull the same root up while the
    // sink pulls it down.
    victim->emerging.kill();
    // Without the sink, the victim slides to its new place in full view, and the task lasts until
    // it is there.
    if (!board_tuning.capture_sink_enabled) {
        _turn_to(*victim, _rest_heading(pawn, true), SLIDE_TURN_SECONDS);
        victim->sinking = _paced(tween(*victim)
                .position(_place_of(pawn).position)
                .over(board_tuning.capture_duration)
                .curve(board_tuning.move_transition));
        // The wait is on a local copy, as the figure may go, and its member with it, before the
        // tween ends.
        const Tween sliding = victim->sinking;
        co_await sliding;
        co_return;
    }
    victim->sinking = _paced(CapturePresentation::build_sink(*victim, board_tuning));
    const Tween sinking = victim->sinking;
    co_await sinking;
    // An undo may have called it back.
    if (!victim || victim->mesh_root.is_visible())
        co_return;
    // The root is hidden now, so the jump to the new place is not seen. The emerge is started but
    // not waited for: the task ends once the pawn is down.
    victim->set_position(_place_of(pawn).position);
    _snap_heading(*victim, pawn);
    victim->emerging = _paced(CapturePresentation::build_emerge(*victim, board_tuning));
}

Task<> PawnController::capture_pawn_visual(CaptureInfo capture)
{
    _show(capture.captured_pawn);
    co_await _sink(get_pawn_body(capture.captured_pawn.id));
}

// ---------------------------------------------------------------------------------------------------------------------

Task<> PawnController::undo_move_visual(std::vector<PawnChange> changes, int primary_pawn_id)
{
    // If the undone pawn was being carried, it sets out from the position and scale of what was
    // held instead of from its own.
    const auto held = _drag.take_direct_handoff(primary_pawn_id);
    for (const PawnChange& change : changes)
        _show(change.to);
    const bool is_animated = board_tuning.direct_jump_duration > 0 && !Motion::reduced();
    std::vector<Tween> flights;
    for (const PawnChange& change : changes) {
        PawnFigure* figure = get_pawn_body(change.to.id);
        if (!figure)
            continue;
        // These tweens would go on moving the root and the mesh while the undo moves the figure.
        figure->sinking.kill();
        figure->emerging.kill();
        figure->is_arriving = false;
        const bool is_held = held && change.to.id == primary_pawn_id;
        // The starting size is read before stand is called, so the flight begins at the size now
        // seen.
        const float size = is_held ? held->scale : figure->size();
        if (is_held)
            figure->set_position(held->position);
        figure->stand();
        const Place to = _place_of(change.to);
        if (!is_animated) {
            _snap_heading(*figure, change.to);
            figure->set_position(to.position);
            continue;
        }
        const double duration = board_tuning.direct_jump_duration;
        _turn_to(*figure, _rest_heading(change.to, true), std::min(0.18, duration));
        // The height follows 4s(1-s), which is 0 at both ends and 1 halfway: a height of 0.4 lifts
        // the pawn by 0.3 after a quarter of the way and by 0.4 in the middle.
        flights.push_back(_paced(tween(*figure)
                .value(0, 1,
                    [figure, from = figure->position(), to, size, height = float(board_tuning.direct_jump_height)](
                        double t) {
                        const float share = float(t);
                        figure->set_position(
                            glm::mix(from, to.position, share) + UP * (height * 4 * share * (1 - share)));
                        figure->set_size(std::lerp(size, to.scale, share));
                    })
                .over(duration)
                .curve(SINE_IN_OUT)));
    }
    // The flights run at the same time, so waiting for one after another takes only as long as the
    // longest.
    for (const Tween& flight : flights)
        co_await flight;
    _refresh_all_stacks();
    // A pawn may have left one captor and joined another, so the zones on both sides of the change
    // are refreshed; a negative id means no captor.
    for (const PawnChange& change : changes)
        for (const int captor : {change.from.captor_id, change.to.captor_id})
            if (captor >= 0)
                refresh_capture_zone(captor);
}

// ---------------------------------------------------------------------------------------------------------------------

/// A pawn comes home: it pops up, spins over to its pedestal and bounces to rest.
Task<> PawnController::_arrive(Weak<PawnFigure> mover, Vec3 target)
{
    // The mover must be alive on entry, since it is used before the first test.
    const float bounce = float(board_tuning.sanctuary_bounce_height);
    // Looks the root up through the weak reference at each use, so it may be called only after a
    // test.
    const auto root = [&]() -> Node3D& { return mover->mesh_root; };
    mover->is_arriving = true;
    mover->turning.kill();
    co_await _paced(tween(root()).height(bounce).over(0.1).curve(SINE_OUT).then().height(0).over(0.09).curve(SINE_IN));
    if (!mover)
        co_return;
    // Over those who are there already, and down from a little above the pedestal.
    const double peel = board_tuning.sanctuary_peel_duration;
    const float turn = glm::two_pi<float>() * float(board_tuning.sanctuary_spin_turns);
    const float drop = 1.6f * bounce;
    // Spin, arc and travel all last for peel. Only the travel is waited for, so the three end
    // together.
    _paced(tween(root()).heading(root().rotation().y + turn).over(peel).curve(CUBIC_OUT));
    // The arc ends at drop, not at 0. With a bounce of 0.1, drop is 0.16, the middle lies at 0.08
    // + 0.17 = 0.25 and the end at 0.16, from where the pawn falls onto the pedestal.
    _paced(tween(root())
            .value(0, 1,
                [&node = root(), drop](
                    double t) { node.set_position({0, drop * float(t) + ARRIVAL_ARC * float(4 * t * (1 - t)), 0}); })
            .over(peel));
    co_await _paced(tween(*mover).position(target).over(peel).curve(CUBIC_IN_OUT));
    if (!mover)
        co_return;
    mover->read_heading();
    // Sets the exact end of the arc, whatever the last step of the tween that was not waited for.
    root().set_position({0, drop, 0});
    co_await _paced(tween(root()).height(0).over(board_tuning.sanctuary_bounce_duration).curve(BOUNCE_OUT));
    if (!mover)
        co_return;
    co_await _paced(
        tween(*mover->mesh_node).scale(1.08f).over(0.08).curve(SINE_OUT).then().scale(1).over(0.12).curve(SINE_IN));
    if (mover)
        mover->is_arriving = false;
}

// Returns at once; each figure's is_arriving stays set until its own bob is over. Ids without a
// figure are skipped.
void PawnController::celebrate_sanctuary(const Ids& pawn_ids)
{
    const double length = board_tuning.sanctuary_final_celebration_duration;
    const float bounce = float(board_tuning.sanctuary_bounce_height);
    for (const int id : pawn_ids) {
        PawnFigure* figure = get_pawn_body(id);
        if (!figure)
            continue;
        Node3D& root = figure->mesh_root;
        figure->is_arriving = true;
        figure->turning.kill();
        tween(root).heading(root.rotation().y + glm::two_pi<float>()).over(length).curve(CUBIC_IN_OUT);
        // The shares 0.3, 0.25, 0.1, 0.175 and 0.175 add up to 1, so the second, lower hop lands
        // just as the full turn ends.
        auto bob = tween(root);
        bob.height(bounce).over(length * 0.3).curve(SINE_OUT).then();
        bob.height(0).over(length * 0.25).curve(SINE_IN);
        bob.pause(length * 0.1);
        bob.height(bounce * 0.6f).over(length * 0.175).curve(SINE_OUT).then();
        bob.height(0).over(length * 0.175).curve(SINE_IN);
        bob.call([figure] {
            figure->read_heading();
            figure->is_arriving = false;
        });
    }
}
