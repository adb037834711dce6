#include "engine/scene/tree.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/effects/pawn_pass_yield.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/hand/pawn_selection.h"
#include "game/table/board/pawn_motion_styles.h"
#include "game/table/board/pawns/capture_presentation.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/board/pawns/pawn_homecoming.h"
#include "game/table/board/pawns/pawn_pace.h"

static constexpr float HOP_HEIGHT = 0.055f;
static constexpr float HOP_STRETCH = 1.1f;
static constexpr float LEAP_HEIGHT = 0.24f; ///< over another pawn
static constexpr double MAKE_ROOM_SECONDS = 0.13;
static constexpr double LAND_SECONDS = 0.22;
/// The height of the jump out of a yard or prison, over all pawns that stand there.
static constexpr float OUT_HEIGHT = 0.54f;

double PawnController::compute_segment_duration(const BoardTuning& tuning, int waypoint_count)
{
    return tuning.move_duration_mode == BoardTuning::PROPORTIONAL
        ? tuning.move_duration_per_cell
        : std::max(tuning.move_min_hop_duration, tuning.move_total_duration / std::max(waypoint_count, 1));
}

Task<> PawnController::move_pawn_visual(PawnMotion motion)
{
    const Weak<PawnFigure> mover = get_pawn_body(motion.pawn.id);
    if (!mover)
        co_return;
    _pace.follow(motion.pawn.player);
    const Pawn before = *_shown.find(motion.pawn.id);
    departing.emit(before);
    _show(motion.pawn);
    if (before.captor_id >= 0)
        _regroup_hostages(before.captor_id, LEAVE_SECONDS);
    if (motion.capture)
        _doom(*motion.capture);
    const Place to = _place_of(motion.pawn);
    const bool is_direct = motion.direct && board_tuning.direct_move_enabled;
    const bool walks = motion.animate && !is_direct
        && service<PawnMotionStyles>().for_seat(motion.pawn.player).mode != PawnMotionStyle::JUMP;
    _make_room_for(motion.pawn, walks ? _seconds_until_last_hop(motion) : 0);

    if (!motion.animate) {
        // An animated move may follow in the same frame. It then starts where the pawn was last drawn.
        const std::int64_t now = tree().clock().microseconds();
        if (_take_off.pawn_id != motion.pawn.id || _take_off.at != now)
            _take_off = {motion.pawn.id, mover->position(), now};
        mover->place_at(to.position);
        mover->set_size(to.scale);
        _snap_heading(*mover, motion.pawn);
        if (motion.capture)
            co_await capture_pawn_visual(*motion.capture);
        co_return;
    }
    mover->is_moving = true;
    if (!walks) {
        const Jump jump = _take_from_hand(*mover, motion, to.position);
        if (motion.capture)
            co_await _strike(mover, to, jump, board_tuning.direct_capture_step_duration, motion);
        else {
            co_await _jump(mover, to, jump);
            if (motion.old_state == PawnState::RING || motion.old_state == PawnState::HOME_LANE)
                _events.pawn_step.emit(motion.pawn);
            if (mover && motion.pawn.state == PawnState::FINI)
                _homecoming.welcome(*mover);
        }
    } else
        co_await _walk_to(mover, to, motion);
    _yield.end(motion.pawn.id);
    if (!mover)
        co_return;
    mover->is_moving = false;
    _regroup(*mover, _place_of(motion.pawn)); // others may have joined it or left meanwhile
    _settle(*mover, motion.pawn);
}

/// Walks cell by cell, below the pawns that stand on the way.
Task<> PawnController::_walk_to(Weak<PawnFigure> mover, Place to, PawnMotion motion)
{
    std::vector<Vec3> path = _path_of(motion, to.position);
    const double hop = compute_segment_duration(board_tuning, int(path.size()));
    if (motion.old_progress < 0 && !motion.capture)
        co_return co_await _jump(mover, to, {hop, OUT_HEIGHT});
    // The last hop into the sanctuary or onto a victim is a jump, over any pawns that stand just before it.
    const bool comes_home = motion.pawn.state == PawnState::FINI;
    const auto is_taken = [&](Vec3 place) { return _is_taken(place, motion.pawn.id); };
    if (comes_home || motion.capture)
        do
            path.pop_back();
        while (!path.empty() && is_taken(path.back()));
    // With reduced motion, standing pawns don't rise, so the pawn jumps over them.
    if (Motion::reduced() && path.size() > 1)
        path.erase(std::remove_if(path.begin(), path.end() - 1, is_taken), path.end() - 1);
    const float height = HOP_STRETCH * mover->head_height() / mover->size() + HOP_HEIGHT;
    if (!path.empty() && _yield.begin(motion.pawn.id, mover->position(), path, height))
        co_await _pace(tween(*mover).pause(MAKE_ROOM_SECONDS));
    if (!mover)
        co_return;
    co_await _walk(mover, motion.pawn, path, hop, to.scale);
    if (!mover)
        co_return;
    if (comes_home) {
        _yield.end(motion.pawn.id);
        co_await _homecoming.arrive(mover, to.position, !is_taken(mover->position()));
    } else if (motion.capture)
        co_await _strike(mover, to, {STOMP_SECONDS, STOMP_HEIGHT, LINEAR}, hop, motion);
}

/// A pawn that the player has dropped starts where its dragged copy is. Any other pawn jumps from where it was last
/// visible.
PawnController::Jump PawnController::_take_from_hand(PawnFigure& mover, const PawnMotion& motion, Vec3 target)
{
    if (const auto held = _drag.take_direct_handoff(motion.pawn.id)) {
        mover.set_position(held->position);
        mover.set_size(held->scale);
        _selection.renew_ring();
        // The pawn drops so slowly that a victim can sink before it would be hit.
        const double length = motion.capture ? CapturePresentation::blocking_duration(board_tuning) : 0;
        return {std::max(board_tuning.direct_landing_duration, length), 0, QUAD_IN, true};
    }
    if (_take_off.pawn_id == motion.pawn.id && _take_off.at == tree().clock().microseconds())
        mover.set_position(_take_off.from);
    return _jump_of(motion, !motion.direct, mover.position(), target);
}

/// Returns the cells on the way, then the target. Leaving a yard or prison is a single hop.
std::vector<Vec3> PawnController::_path_of(const PawnMotion& motion, Vec3 target) const
{
    std::vector<Vec3> path;
    if (motion.old_state != PawnState::MAISON && motion.old_state != PawnState::CAPTURED) {
        const int end = motion.pawn.progress;
        const int step = end < motion.old_progress ? -1 : 1;
        for (int progress = motion.old_progress + step; progress != end && motion.old_progress != end; progress += step)
            path.push_back(board_manager->world_position_for_progress(motion.pawn.player, progress));
    }
    path.push_back(target);
    return path;
}

double PawnController::_seconds_until_last_hop(const PawnMotion& motion) const
{
    const int steps = motion.old_progress < 0 ? 1 : std::abs(motion.pawn.progress - motion.old_progress);
    return compute_segment_duration(board_tuning, steps) * (steps - 1);
}

Task<> PawnController::_walk(Weak<PawnFigure> mover, ShownPawn pawn, std::vector<Vec3> path, double hop, float scale)
{
    if (path.empty())
        co_return;
    PawnFigure& figure = *mover;
    auto walk = tween(figure);
    Vec3 from = figure.position();
    for (const Vec3 place : path) {
        const bool is_shared = (place == path.front() && figure.size() < 1) || (place == path.back() && scale < 1);
        // Places that are further apart than neighbours have an occupied cell between them.
        const bool is_high = glm::distance(std::exchange(from, place), place) > 1.6f * LudoBoardLayout::CELL_PITCH
            || (is_shared && Motion::reduced());
        walk.call([this, &figure, pawn, place, hop, is_high] {
            _events.pawn_step.emit(pawn);
            _turn_towards(figure, place, std::min(FACING_TURN_SECONDS, 0.8 * hop));
            _hop(figure, hop, is_high);
        });
        walk.position(place).over(hop).curve(board_tuning.move_transition);
    }
    // The pawn walks in full size between cells that it shares.
    auto growth = tween(*figure.mesh_node);
    if (path.size() > 1)
        growth.scale(1).over(hop).then().pause(hop * double(path.size() - 2));
    Tween growing = _pace(growth.scale(scale).over(hop));
    co_await _pace(walk);
    growing.kill(); // the next move may begin in this frame, and change the size again
    if (mover)
        mover->set_size(scale);
}

/// Moves the figure up and down with some weight: stretched in the air, flat on landing.
void PawnController::_hop(PawnFigure& figure, double duration, bool is_high)
{
    _pace(tween(figure)
            .value(0, 1,
                [&figure, is_high](double t) {
                    const float up = float(4 * t * (1 - t));
                    const float flat = float(t > 0.8 ? std::sin((t - 0.8) * 5 * 3.1415927) : 0);
                    const float tall = std::lerp(1.f, HOP_STRETCH, up) - 0.16f * flat;
                    figure.mesh_root.set_position({0, is_high ? LEAP_HEIGHT * jump_arc(t) : HOP_HEIGHT * up, 0});
                    figure.mesh_root.set_scale({1 / std::sqrt(tall), tall, 1 / std::sqrt(tall)});
                })
            .over(duration));
}

PawnController::Jump PawnController::_jump_of(const PawnMotion& motion, bool is_big, Vec3 from, Vec3 to) const
{
    const BoardTuning& tuning = board_tuning;
    const double distance = glm::length(Vec2(to.x - from.x, to.z - from.z));
    Jump jump{tuning.direct_jump_duration, float(tuning.direct_jump_height)};
    if (is_big)
        jump = {tuning.jump_style_duration,
            float(std::clamp(distance * tuning.jump_style_height_per_unit, tuning.direct_jump_height,
                std::max(tuning.direct_jump_height, tuning.jump_style_max_height)))};
    if (motion.capture)
        jump = {std::max(jump.duration, STOMP_SECONDS), std::max(jump.height, STOMP_HEIGHT), LINEAR};
    return jump;
}

Task<> PawnController::_jump(Weak<PawnFigure> mover, Place to, Jump jump)
{
    PawnFigure& figure = *mover;
    if (!jump.is_drop)
        _turn_towards(figure, to.position, FACING_TURN_SECONDS);
    const double length = std::max(jump.duration, 0.001);
    _pace(tween(*figure.mesh_node).scale(to.scale).over(length).curve(QUAD_OUT));
    co_await _pace(tween(figure)
            .value(0, 1,
                [&figure, from = figure.position(), to, height = jump.height](
                    double t) { figure.place_at(glm::mix(from, to.position, float(t)) + UP * (height * jump_arc(t))); })
            .over(length)
            .curve(jump.curve));
    if (!mover)
        co_return;
    mover->set_size(to.scale);
    _land(*mover);
}

/// Flattens the figure for a moment.
void PawnController::_land(PawnFigure& figure)
{
    if (Motion::reduced())
        return;
    _pace(tween(figure.mesh_root)
            .value(0, 1,
                [&root = figure.mesh_root](double t) {
                    const float tall = 1 - 0.24f * float(std::sin(t * 3.1415927) * (1 - t));
                    root.set_scale({1 / std::sqrt(tall), tall, 1 / std::sqrt(tall)});
                })
            .over(LAND_SECONDS));
}
