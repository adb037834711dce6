/*
 * Shows one move of a pawn from start to end. The new state is recorded first; then the pawn is
 * placed at once, jumps straight to its target, or walks cell by cell and leaves the last stretch
 * to an arrival or to a jump onto a victim. A capture runs inside that jump, which waits until the
 * victim has sunk. The figure is held weakly and tested after the waits, and a pawn that is still
 * there is settled at the end.
 */
#include "engine/scene/tree.h"
#include "game/board/hand/pawn_drag_controller.h"
#include "game/board/hand/pawn_selection.h"
#include "game/board/pawn_motion_styles.h"
#include "game/board/pawns/capture_presentation.h"
#include "game/board/pawns/pawn_controller.h"
#include "game/match/game_events.h"

static constexpr double FACING_TURN_SECONDS = 0.14;
static constexpr float HOP_HEIGHT = 0.055f;
/// Onto a victim's head, high enough for it to duck.
static constexpr double STOMP_SECONDS = 0.4;
static constexpr float STOMP_HEIGHT = 0.3f;

// Outside PROPORTIONAL mode, the total is shared among the hops but never below the minimum. With
// a total of 1.2 and a minimum of 0.1, 6 points give 0.2 each, while 20 points give 0.1 and
// stretch the move to 2. A count of 0 is taken as 1, to avoid dividing by it.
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
    const PawnMotionStyle style = service<PawnMotionStyles>().for_seat(motion.pawn.player);
    _moving_seat = motion.pawn.player;
    _style_speed = style.speed;
    // Read before _show replaces the entry, as the old captor would be lost afterwards. The pawn
    // must already be in _shown.
    const int former_captor = _shown.find(motion.pawn.id)->captor_id;
    _show(motion.pawn);
    if (former_captor >= 0)
        refresh_capture_zone(former_captor);
    // The victim's entry has to be up to date before _sink reads its new place from it.
    if (motion.capture)
        _show(motion.capture->captured_pawn);
    const Place to = _place_of(motion.pawn);
    _refresh_all_stacks(motion.pawn.id);

    if (!motion.animate) {
        // Remembers where the pawn stood before it was placed at once. A second motion at the same
        // clock time can then still jump from there, and several placements in one instant keep
        // the first position.
        const std::int64_t now = tree().clock().microseconds();
        if (_take_off.pawn_id != motion.pawn.id || _take_off.at != now)
            _take_off = {motion.pawn.id, mover->position(), now};
        mover->set_position(to.position);
        mover->set_size(to.scale);
        _snap_heading(*mover, motion.pawn);
        if (motion.capture)
            co_await capture_pawn_visual(*motion.capture);
        co_return;
    }
    const bool is_direct = motion.direct && board_tuning.direct_move_enabled;
    if (is_direct || style.mode == PawnMotionStyle::JUMP) {
        const Jump jump = _take_from_hand(*mover, motion, to.position);
        co_await _jump(mover, to, jump, motion);
    } else {
        std::vector<Vec3> way = _way_of(motion, to.position);
        // Worked out before the last point is taken off, so the pace is that of the whole way.
        const double hop = compute_segment_duration(board_tuning, int(way.size()));
        const bool comes_home = motion.pawn.state == PawnState::FINI;
        // The last stretch belongs to _arrive or to the jump. With three points and a capture, two
        // are walked and the third is reached by the stomp; with one point, nothing is left to
        // walk.
        if (comes_home || motion.capture)
            way.pop_back();
        co_await _walk(mover, motion.pawn, way, hop, to.scale);
        if (mover && comes_home)
            co_await _arrive(mover, to.position);
        else if (mover && motion.capture)
            co_await _jump(mover, to, {STOMP_SECONDS, STOMP_HEIGHT}, motion);
    }
    if (mover)
        _settle(*mover, motion.pawn);
}

/// A pawn that was carried takes the place of its copy, to drop from there; any other jumps from where it was last
/// seen.
PawnController::Jump PawnController::_take_from_hand(PawnFigure& mover, const PawnMotion& motion, Vec3 target)
{
    if (const auto held = _drag.take_direct_handoff(motion.pawn.id)) {
        mover.set_position(held->position);
        mover.set_size(held->scale);
        _selection.renew_ring();
        // A victim gives way before it would be fallen through.
        const double length = motion.capture ? CapturePresentation::blocking_duration(board_tuning) : 0;
        // A drop has no arc, hence the height of 0. If landing takes 0.1 and the victim needs 0.45
        // to sink, the drop takes 0.45.
        return {std::max(board_tuning.direct_landing_duration, length), 0, true};
    }
    // Holds only if the pawn was placed within this same instant; a later motion starts from where
    // the figure stands.
    if (_take_off.pawn_id == motion.pawn.id && _take_off.at == tree().clock().microseconds())
        mover.set_position(_take_off.from);
    return _jump_of(motion, !motion.direct, mover.position(), target);
}

/// The cells between, then the target; leaving a yard or a captor is one hop.
std::vector<Vec3> PawnController::_way_of(const PawnMotion& motion, Vec3 target) const
{
    std::vector<Vec3> way;
    if (motion.old_state != PawnState::MAISON && motion.old_state != PawnState::CAPTURED) {
        const int end = motion.pawn.progress;
        const int step = end < motion.old_progress ? -1 : 1;
        // From 10 to 13 this gives 11 and 12, from 13 to 10 it gives 12 and 11; the target itself
        // follows below. When both are equal, the last test stops the loop, which would otherwise
        // step past the end and not meet it again.
        for (int progress = motion.old_progress + step; progress != end && motion.old_progress != end; progress += step)
            way.push_back(board_manager->world_position_for_progress(motion.pawn.player, progress));
    }
    way.push_back(target);
    return way;
}

Task<> PawnController::_walk(Weak<PawnFigure> mover, ShownPawn pawn, std::vector<Vec3> way, double hop, float scale)
{
    if (way.empty())
        co_return;
    PawnFigure& figure = *mover;
    // A single far hop, such as one out of a yard, is no step along the cells and emits no
    // pawn_step.
    const bool is_stepping = way.size() > 1 || glm::distance(figure.position(), way[0]) < 1.6f * LudoBoardLayout::PITCH;
    auto walk = tween(figure);
    for (const Vec3 place : way) {
        // Runs at the start of each stretch: the tween carries the figure along the ground while
        // _hop lifts only its root, so the two do not disturb each other.
        walk.call([this, &figure, pawn, place, hop, is_stepping] {
            if (is_stepping)
                _events.pawn_step.emit(pawn);
            _turn_towards(figure, place, std::min(FACING_TURN_SECONDS, 0.8 * hop));
            _hop(figure, hop);
        });
        walk.position(place).over(hop).curve(board_tuning.move_transition);
    }
    // The size changes during the last hop only: with four hops of 0.2, it starts at 0.6 and is
    // done at 0.8.
    _paced(tween(*figure.mesh_node).scale(scale).delay(hop * double(way.size() - 1)).over(hop));
    co_await _paced(walk);
    if (mover)
        mover->set_size(scale);
}

/// Up and down with a little weight: long in the air, flat when it lands.
void PawnController::_hop(PawnFigure& figure, double duration)
{
    _paced(tween(figure)
            .value(0, 1,
                [&figure](double t) {
                    const float up = float(4 * t * (1 - t));
                    // The squash takes the last fifth of the hop, is deepest at 0.9 and back to 0
                    // at the end.
                    const float flat = float(t > 0.8 ? std::sin((t - 0.8) * 5 * 3.1415927) : 0);
                    const float tall = 1 + 0.1f * up - 0.16f * flat;
                    figure.mesh_root.set_position({0, HOP_HEIGHT * up, 0});
                    // The width shrinks as the height grows, so the volume stays the same: at the
                    // top, 1.1 tall goes with about 0.95 wide.
                    figure.mesh_root.set_scale({1 / std::sqrt(tall), tall, 1 / std::sqrt(tall)});
                })
            .over(duration));
}

PawnController::Jump PawnController::_jump_of(const PawnMotion& motion, bool is_big, Vec3 from, Vec3 to) const
{
    const BoardTuning& tuning = board_tuning;
    const double far = glm::length(Vec2(to.x - from.x, to.z - from.z));
    Jump jump{tuning.direct_jump_duration, float(tuning.direct_jump_height)};
    // A big jump rises with the distance over the ground. At 0.3 per unit and limits of 0.2 and
    // 0.6, 1 unit gives 0.3 and 3 units give 0.6. The inner max keeps the upper limit from falling
    // below the lower one, which clamp does not allow.
    if (is_big)
        jump = {tuning.jump_style_duration,
            float(std::clamp(far * tuning.jump_style_height_per_unit, tuning.direct_jump_height,
                std::max(tuning.direct_jump_height, tuning.jump_style_max_height)))};
    if (motion.capture)
        jump = {std::max(jump.duration, STOMP_SECONDS), std::max(jump.height, STOMP_HEIGHT)};
    return jump;
}

// Needs a living mover. The start is taken from where the figure stands, so callers place it
// beforehand.
Task<> PawnController::_jump(Weak<PawnFigure> mover, Place to, Jump jump, PawnMotion motion)
{
    PawnFigure& figure = *mover;
    const Vec3 from = figure.position();
    if (!jump.is_drop)
        _turn_towards(figure, to.position, FACING_TURN_SECONDS);
    auto flight = tween(figure);
    flight.value(0, 1, [&figure, from, to, jump](double t) {
        const Vec3 place = glm::mix(from, to.position, float(t));
        figure.set_position(place + UP * (jump.height * 4 * float(t * (1 - t))));
    });
    flight.over(std::max(jump.duration, 0.001)).curve(jump.is_drop ? QUAD_IN : motion.capture ? LINEAR : SINE_IN_OUT);
    Task<> sinking;
    // The victim starts to give way at once under a drop, and after 0.4 of the time under a jump:
    // 0.16 seconds into one of 0.4. The task is kept so that its end can be waited for below.
    if (motion.capture)
        flight.at(jump.is_drop ? 0 : jump.duration * 0.4,
            [this, &sinking, victim = motion.capture->captured_pawn.id] { sinking = _sink(get_pawn_body(victim)); });
    _paced(tween(*figure.mesh_node).scale(to.scale).over(jump.duration).curve(QUAD_OUT));
    co_await _paced(flight);
    if (!mover)
        co_return;
    mover->set_position(to.position);
    mover->set_size(to.scale);
    // From a yard or a captor, the landing emits no pawn_step.
    if (motion.old_state == PawnState::RING || motion.old_state == PawnState::HOME_LANE)
        _events.pawn_step.emit(motion.pawn);
    if (motion.capture) {
        // Emitted once the mover has landed, while the victim may still be sinking. The move then
        // lasts until it is down, but not until it has come up again.
        _events.capture_impact.emit(ShownPawn(motion.capture->captured_pawn), motion.pawn);
        co_await ended(sinking);
    }
}
