/*
 * Keeps a figure for each pawn, and works out where it stands, how large it is and which way it
 * faces. Places are derived from the whole of `_shown`, because pawns that share a cell or a
 * prison affect each other; a changed pawn therefore has to be stored there before the figures are
 * rearranged. `_regroup` then moves a figure to its place and `_settle` turns it. Figures are
 * found by pawn id through weak references. Selection and the dance in the sanctuary are passed on
 * to child nodes.
 */
#include "game/table/board/pawns/pawn_controller.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/rules/rule_engine.h"
#include "game/table/board/effects/pawn_pass_yield.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/hand/pawn_selection.h"
#include "game/table/board/pawns/capture_locks.h"
#include "game/table/board/pawns/pawn_homecoming.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/pawns/pawn_pace.h"
#include "game/table/board/table/prison.h"
#include <glm/gtc/constants.hpp>

static constexpr double FACING_SETTLE_SECONDS = 0.18;
static constexpr double REGROUP_SECONDS = 0.16;

// The members are initialized in the order of their declaration, so `_pace` has to stay declared
// before `_homecoming`, which takes it. The children receive this controller while it is still
// being built, so their constructors can't use members that come later.
PawnController::PawnController()
    : _events(service<GameEvents>()),
      _drag(add<PawnDragController>(*this)),
      _selection(add<PawnSelection>(*this)),
      _yield(add<PawnPassYield>(*this)),
      _pace(add<PawnPace>()),
      _homecoming(add<PawnHomecoming>(*this, _pace)),
      _gestures(add<SeatGestures>(*this)),
      _locks(add<CaptureLocks>(*this))
{
}

// ---------------------------------------------------------------------------------------------------------------------
// Figures

void PawnController::setup(const PawnList& all_pawns)
{
    clear();
    // The whole list has to be stored before the first figure is placed, since `_place_of` looks
    // for other pawns on the same cell or in the same prison.
    _shown = all_pawns;
    for (const Pawn& pawn : _shown) {
        auto figure = std::make_unique<PawnFigure>(pawn.id, [&] {
            auto look = scenes::build(PawnLooks::SCENES[std::size_t(pawn.player)]);
            return std::unique_ptr<Node3D>(static_cast<Node3D*>(look.release()));
        }());
        const Place place = _place_of(pawn);
        figure->place_at(place.position);
        figure->set_size(place.scale);
        _figures[std::size_t(pawn.id)] = static_cast<PawnFigure&>(add_child(std::move(figure)));
    }
    for (const Pawn& pawn : _shown)
        _snap_heading(*get_pawn_body(pawn.id), pawn);
}

void PawnController::clear()
{
    // The helpers are reset first, while the figures are still there.
    _drag.reset();
    _yield.reset();
    _fallen.clear();
    clear_offer();
    _pace.clear();
    _gestures.reset();
    for (auto& figure : _figures)
        if (figure)
            figure->queue_free();
    // Forgetting the figures here keeps lookups from returning one that is about to be freed.
    _figures = {};
    _shown.clear();
}

PawnFigure* PawnController::get_pawn_body(int pawn_id) const
{
    // An id such as -1, for no pawn, gives null.
    return pawn_id >= 0 && pawn_id < int(_figures.size()) ? _figures[std::size_t(pawn_id)].get() : nullptr;
}

std::vector<PawnFigure*> PawnController::get_pawn_bodies_for_seat(int seat) const
{
    std::vector<PawnFigure*> bodies;
    for (const Pawn& pawn : _shown)
        if (PawnFigure* body = get_pawn_body(pawn.id); body && pawn.player == seat)
            bodies.push_back(body);
    return bodies;
}

Node3D* PawnController::get_pawn_mesh_root(int pawn_id) const
{
    PawnFigure* body = get_pawn_body(pawn_id);
    return body ? &body->mesh_root : nullptr;
}

Node3D* PawnController::get_pawn_socket(int pawn_id) const
{
    PawnFigure* body = get_pawn_body(pawn_id);
    return body ? &body->socket : nullptr;
}

std::optional<float> PawnController::pawn_top_world_near(Vec3 world_position, float radius) const
{
    std::optional<float> highest;
    for (const auto& figure : _figures) {
        if (!figure || !figure->mesh_root.is_shown())
            continue;
        const Vec3 offset = figure->global_position() - world_position;
        const Bounds bounds = figure->mesh_root.bounds().moved(figure->mesh_root.global_transform());
        // The first pawn found sets the height, and later ones can only raise it: tops at 0.3 and
        // 0.5 give 0.5.
        if (glm::length(Vec2(offset.x, offset.z)) <= radius && !bounds.is_empty())
            highest = std::max(highest.value_or(bounds.to.y), bounds.to.y);
    }
    return highest;
}

// ---------------------------------------------------------------------------------------------------------------------
// Selection

void PawnController::request_selection(int, const Ids& pawn_ids)
{
    _selection.request_selection(pawn_ids);
}

void PawnController::suspend_offer()
{
    _selection.suspend_offer();
}

void PawnController::clear_offer()
{
    _selection.clear_offer();
}

void PawnController::set_active_pawn_visual(int pawn_id)
{
    _selection.set_active_pawn_visual(pawn_id);
}

int PawnController::raycast_pawn_at(Vec2 screen_position) const
{
    return _selection.raycast_pawn_at(screen_position);
}

void PawnController::celebrate_sanctuary(const Ids& pawn_ids)
{
    _homecoming.celebrate(pawn_ids);
}

float PawnController::get_rest_scale(int pawn_id) const
{
    const Pawn* pawn = _shown.find(pawn_id);
    return pawn ? _place_of(*pawn).scale : 1;
}

bool PawnController::is_busy(int pawn_id) const
{
    const Pawn* pawn = _shown.find(pawn_id);
    const PawnFigure* figure = get_pawn_body(pawn_id);
    // A figure that stands away from its place counts as busy too, even if no animation runs. The
    // tolerance absorbs rounding.
    return figure
        && (figure->sinking.is_running() || figure->emerging.is_running() || figure->dancing.is_running()
            || figure->is_arriving || figure->is_doomed
            || glm::distance(figure->position(), _place_of(*pawn).position) > 0.001f);
}

// ---------------------------------------------------------------------------------------------------------------------
// Places

void PawnController::_show(const Pawn& pawn)
{
    // Only updates a pawn that is already listed; an unknown id is ignored.
    if (Pawn* shown = _shown.find(pawn.id))
        *shown = pawn;
}

PawnController::Place PawnController::_place_of(const Pawn& pawn) const
{
    if (pawn.state == PawnState::CAPTURED && BoardConfig::is_seat(pawn.captor_id)) {
        const PawnList captives = RuleEngine::get_captives_of(pawn.captor_id, _shown);
        // Slots follow the pawn ids, not the order of the list: of the captives 2, 5 and 9, pawn 5
        // gets slot 1 of 3. Each further captive can therefore change the places and the size of
        // the others.
        const auto slot = std::ranges::count_if(captives, [&](const Pawn& other) { return other.id < pawn.id; });
        const int count = captives.size();
        return {board_manager->capture_position(pawn.captor_id, int(slot), count), prison::pawn_size(count)};
    }
    const Place slot = _compute_stack_slot(pawn);
    return {board_manager->cell_world_position(pawn) + slot.position, slot.scale};
}

PawnController::Place PawnController::_compute_stack_slot(const Pawn& pawn) const
{
    const PawnList stack = RuleEngine::get_stack_at(pawn, _shown);
    const auto* own = std::find_if(stack.begin(), stack.end(), [&](const Pawn& one) { return one.id == pawn.id; });
    // A pawn that isn't found in its stack gets the first slot.
    const int slot = own == stack.end() ? 0 : int(own - stack.begin());
    return {board_tuning.stack_offset_for(stack.size(), slot), float(board_tuning.stack_scale_for(stack.size()))};
}

bool PawnController::_is_taken(Vec3 place, int by_other_than) const
{
    // Figures closer than 0.7 of a cell's pitch block the place. One in the middle of the
    // neighbouring cell is a full pitch away, so it doesn't.
    return std::ranges::any_of(_figures, [&](const Weak<PawnFigure>& figure) {
        return figure && figure->pawn_id != by_other_than
            && glm::distance(figure->position(), place) < 0.7f * LudoBoardLayout::CELL_PITCH;
    });
}

void PawnController::_refresh_all_stacks()
{
    for (const Pawn& pawn : _shown) {
        PawnFigure* figure = get_pawn_body(pawn.id);
        if (!figure)
            continue;
        // Pawns on the track are rearranged by who shares their cell. The others only stand up,
        // and not while they sink, emerge or arrive, when an animation controls their pose.
        if (pawn.state == PawnState::RING || pawn.state == PawnState::HOME_LANE)
            _regroup(*figure, _place_of(pawn));
        else if (!figure->sinking.is_running() && !figure->emerging.is_running() && !figure->is_arriving)
            figure->stand();
    }
}

void PawnController::_make_room_for(const Pawn& mover, double length)
{
    // `mover` has to hold its new position already, since its stack is the one that it joins. If
    // the move takes 0.6 seconds, the pawns on that cell wait 0.6 before they make room, while
    // those on the cell left behind spread out after 0.2.
    const PawnList joined = RuleEngine::get_stack_at(mover, _shown);
    for (const Pawn& pawn : _shown)
        if (PawnFigure* figure = get_pawn_body(pawn.id);
            figure && pawn.id != mover.id && (pawn.state == PawnState::RING || pawn.state == PawnState::HOME_LANE))
            _regroup(*figure, _place_of(pawn), joined.contains(pawn) ? length : LEAVE_SECONDS);
}

void PawnController::refresh_capture_zone(int captor_id)
{
    _regroup_hostages(captor_id, 0);
}

void PawnController::_regroup_hostages(int captor_id, double delay)
{
    // A doomed victim already belongs to the captor's prison but still stands where it will be
    // struck, so it must not be moved there yet. A sinking one is left alone for the same reason.
    for (const Pawn& pawn : _shown)
        if (pawn.state == PawnState::CAPTURED && pawn.captor_id == captor_id)
            if (PawnFigure* figure = get_pawn_body(pawn.id);
                figure && !figure->is_doomed && !figure->sinking.is_running()) {
                _regroup(*figure, _place_of(pawn), delay);
                _settle(*figure, pawn);
            }
}

void PawnController::_regroup(PawnFigure& figure, const Place& place, double delay)
{
    if (figure.is_moving)
        return; // in a race, several pawns move at the same time
    // The visible part has to start where it is seen now, so this is computed before the figure
    // moves. A figure at 1 that goes to 3 starts with an offset of -2. Adding the present offset
    // lets a new glide take over from an unfinished one without a jump.
    const Vec3 from = figure.position() + figure.footing.position() - place.position;
    // Works like the offset: going from size 1 to 0.5 starts with a stretch of 2, which shrinks to
    // 1.
    const float growth = figure.size() * figure.stature.scale().x / place.scale;
    const auto glide = [&figure, from, growth](double t) {
        figure.footing.set_position(from * float(1 - t));
        figure.stature.set_scale(std::lerp(growth, 1.f, float(t)));
    };
    figure.place_at(place.position);
    figure.set_size(place.scale);
    figure.regrouping.kill();
    const bool is_there = glm::length(from) < 0.001f && std::abs(growth - 1) < 0.001f;
    // With nothing to show, the remaining offset and stretch are removed at once.
    if (is_there || !figure.mesh_root.is_visible())
        return glide(1);
    // The glide can be delayed, so its first pose is applied now. Otherwise the pawn would appear
    // at its new place until the delay ends.
    glide(0);
    const double length = Motion::reduced() ? 0 : REGROUP_SECONDS;
    figure.regrouping = _pace(tween(figure).value(0, 1, glide).delay(delay).over(length).curve(SINE_IN_OUT));
}

// ---------------------------------------------------------------------------------------------------------------------
// Facing

static std::optional<float> _heading_of(Vec3 direction)
{
    // Only the direction along the board counts. A vector that has almost no length there gives no
    // heading.
    direction.y = 0;
    return glm::length(direction) > 0.0001f ? std::optional(PawnFigure::heading_from_direction(direction))
                                            : std::nullopt;
}

std::optional<float> PawnController::_rest_heading(const Pawn& pawn, bool is_snap) const
{
    const Vec3 place = _place_of(pawn).position;
    switch (pawn.state) {
    case PawnState::MAISON:
        // Measured from the seat rather than from the pawn, so all pawns of the seat face the same
        // way.
        return _heading_of(board_manager->world_position_for_progress(pawn.player, 0)
            - board_manager->seat_world_position(pawn.player));
    case PawnState::CAPTURED:
        return _heading_of(LudoBoardLayout::CENTER - place);
    case PawnState::FINI:
        // Outside of a snap, a pawn that has finished keeps the heading that it has.
        return is_snap ? _heading_of(LudoBoardLayout::CENTER - place) : std::nullopt;
    case PawnState::RING:
    case PawnState::HOME_LANE:
        break;
    }
    return _heading_of(board_manager->facing_direction_for_progress(pawn));
}

void PawnController::_snap_heading(PawnFigure& figure, const Pawn& pawn)
{
    if (const auto heading = _rest_heading(pawn, true)) {
        // A turn that is still running would overwrite the heading.
        figure.turning.kill();
        figure.set_heading(*heading);
    }
}

void PawnController::_turn_to(PawnFigure& figure, std::optional<float> heading, double duration)
{
    if (!heading)
        return;
    figure.turning.kill();
    // A figure without a heading has nothing to turn from, so it takes the new one directly.
    const float from = figure.heading().value_or(*heading);
    constexpr float TURN = glm::two_pi<float>();
    // Takes the shorter way round: from 350 to 10 degrees, the difference of -340 becomes 20. The
    // tween then ends at 370, which is the same direction as 10.
    const float by = std::remainder(*heading - from, TURN);
    if (std::abs(by) < 0.01f || duration <= 0 || Motion::reduced()) {
        figure.set_heading(*heading);
        return;
    }
    figure.turning = _pace(tween(figure)
            .value(from, from + by, [&figure](double angle) { figure.set_heading(float(angle)); })
            .over(duration)
            .curve(SINE_OUT));
}

void PawnController::_turn_towards(PawnFigure& figure, Vec3 target, double duration)
{
    const Vec3 to_target = target - figure.position();
    // A target at the figure's own spot gives no direction, so the figure doesn't turn.
    if (glm::length(Vec2(to_target.x, to_target.z)) > 0.001f)
        _turn_to(figure, _heading_of(to_target), duration);
}

void PawnController::_settle(PawnFigure& figure, const Pawn& pawn)
{
    _turn_to(figure, _rest_heading(pawn, false), FACING_SETTLE_SECONDS);
}
