/*
 * Follows the pointer from the screen to a landing and back. `_place_carried` shifts the pointer
 * to where the pawn is held, `_point_on_board` casts a ray from there, and `_pick` lets
 * `LandingAim` choose. `_aim` stores the choice, lights up its marker, vibrates for a new one and
 * updates the die badge. The target is kept as an offer, not as an index, so it must be looked up
 * in the present `_destinations`.
 */
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/display/display_metrics.h"
#include "game/interface/settings/settings_manager.h"
#include "game/table/board/hand/drag_die_badge.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/pawns/pawn_controller.h"

// Where the pointer aims on the board, and how the player sees and feels it.

static constexpr float CARRY_EDGE_MARGIN = 32;
static constexpr float LANDING_MARGIN = 12;
static constexpr double HAPTIC_AMPLITUDE = 0.4;
static constexpr int BADGE_LAYER = 50;
static constexpr float BADGE_MARGIN = 6;
static constexpr float BADGE_PITCH_FACTOR = 0.75f;

const Camera* PawnDragController::_eye() const
{
    return WorldView::camera_on(*this);
}

Rect PawnDragController::_visible_board() const
{
    const auto* view = WorldView::around(*this);
    const auto* metrics = find_service<DisplayMetrics>();
    const Sides insets = metrics ? metrics->safe_insets : Sides();
    return {{insets.left, insets.top}, (view ? view->size() : Vec2(0)) - insets.total()};
}

std::optional<Vec3> PawnDragController::_point_on_board(Vec2 screen_point, float height) const
{
    const Camera* eye = _eye();
    if (!eye)
        return {};
    const Ray ray = eye->ray(screen_point);
    // A ray that misses the plane, such as one towards the sky, gives no point.
    const auto distance = ray.hit_plane({0, height, 0});
    return distance ? std::optional(ray.at(*distance)) : std::nullopt;
}

/// Returns the area for the dragged pawn: away from the screen's edges, but large enough to reach every landing.
Rect PawnDragController::_carry_room() const
{
    const Rect visible = _visible_board();
    Rect room = visible.grown(-CARRY_EDGE_MARGIN);
    const Camera* eye = _eye();
    if (room.is_empty() || !eye)
        return visible;
    // Landings near the edge widen the room. One 20 units from the left edge moves the room's
    // border from 32 to 8. Landings off the visible board are left out.
    for (const DragDestination& landing : _destinations)
        if (const Vec2 place = eye->project(landing.world); visible.contains(place))
            room = room.merged(Rect{place, Vec2(0)}.grown(LANDING_MARGIN));
    return room;
}

Vec2 PawnDragController::_place_carried(Vec2 pointer)
{
    if (_finger < 0)
        return pointer;
    // Converts centimetres to interface units: 2.54 centimetres give `DP_REFERENCE_DPI` units.
    const double offset = _pawns.board_tuning.drag_carry_offset_cm * DisplayMetrics::DP_REFERENCE_DPI / 2.54;
    return _carry_side.place(pointer, float(offset), _carry_room());
}

LandingAim PawnDragController::_landing_aim() const
{
    const auto* settings = find_service<SettingsManager>();
    return {_pawns.board_tuning, settings ? int(settings->drag_magnet_level) : SettingsManager::STRONG};
}

int PawnDragController::_pick(Vec2 carry_point) const
{
    // The plane lies at the height of the pawn's starting point, not at that of the lifted copy.
    const auto point = _carried ? _point_on_board(carry_point, _carried->start.y) : std::nullopt;
    return point ? _landing_aim().pick(_destinations, *point, _carried->start, get_target_index()) : -1;
}

// Comparing state and progress finds the target again after the list has been rebuilt in another
// order, and gives -1 if it is gone.
int PawnDragController::get_target_index() const
{
    for (int i = 0; _aimed && i < int(_destinations.size()); i++)
        if (_aimed->is_same_landing(_destinations[std::size_t(i)]))
            return i;
    return -1;
}

void PawnDragController::_aim(int index)
{
    // Must be worked out before `_aimed` changes, or no landing would count as new and the device
    // would not vibrate.
    const bool is_new = index >= 0 && index != get_target_index();
    _aimed = index >= 0 ? std::optional<DragOffer>(_destinations[std::size_t(index)]) : std::nullopt;
    _markers.set_hover(index);
    const BoardTuning& tuning = _pawns.board_tuning;
    if (is_new && _finger >= 0 && tuning.drag_haptics_enabled) {
        _haptic_ticks++;
        if (auto* device = find_service<Device>())
            device->vibrate(tuning.drag_haptic_duration_ms, HAPTIC_AMPLITUDE);
    }
    _update_badge();
}

void PawnDragController::_update_badge()
{
    const Camera* eye = _eye();
    const int index = get_target_index();
    // A point behind the camera has no useful place on the screen.
    if (index < 0 || !eye || eye->is_behind(_destinations[std::size_t(index)].world)) {
        if (_badge)
            _badge->hide_badge();
        return;
    }
    if (!_badge) {
        auto& layer = add<Layer>(BADGE_LAYER);
        layer.set_name("DragBadgeLayer");
        _badge = layer.add<DragDieBadge>();
    }
    const DragDestination& landing = _destinations[std::size_t(index)];
    // The values come first, since the size used below depends on them.
    _badge->show_values(landing.die_values);
    _badge->place_badge(_badge_place(*eye, landing.world, _badge->get_badge_size()), _visible_board());
}

/// Returns the badge's position: beyond the landing, as seen from the finger, and clear of the pawn above it. If there
/// is no room, the badge lies beside the landing.
Vec2 PawnDragController::_badge_place(const Camera& eye, Vec3 landing, Vec2 size) const
{
    const Vec2 point = eye.project(landing);
    // Perspective shortens the two directions differently, so the longer projected cell edge
    // counts.
    const float pitch = std::max(glm::distance(point, eye.project(landing + Vec3(LudoBoardLayout::CELL_PITCH, 0, 0))),
        glm::distance(point, eye.project(landing + Vec3(0, 0, LudoBoardLayout::CELL_PITCH))));
    const PawnFigure* pawn = _carried ? _pawns.get_pawn_body(_carried->pawn_id) : nullptr;
    const float height = CarriedPawn::LIFT_HEIGHT + (pawn ? pawn->head_height() * 1.15f : 0);
    const float head = point.y - eye.project(landing + UP * height).y;
    const float room = BADGE_MARGIN + pitch * BADGE_PITCH_FACTOR;
    // Above the landing the gap must also clear the pawn. With a pill 40 high, a pitch of 40 and a
    // head 60 above the landing, it is 20 + 66 = 86; below, it is 20 + 36 = 56.
    const float gap = size.y / 2 + (_carry_side.side < 0 ? std::max(room, BADGE_MARGIN + head) : room);
    const Vec2 beyond = point + Vec2(0, float(_carry_side.side) * gap);
    const Rect visible = _visible_board();
    if (beyond.y - size.y / 2 >= visible.position.y && beyond.y + size.y / 2 <= visible.end().y)
        return beyond;
    const float side = point.x < visible.center().x ? 1.f : -1.f;
    return point + Vec2(side * (size.x / 2 + room), -head / 2);
}
