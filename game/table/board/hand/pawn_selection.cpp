#include "game/table/board/hand/pawn_selection.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/settings/settings_manager.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/hand/pawn_long_press.h"
#include "game/table/board/input_order.h"
#include "game/table/board/pawns/pawn_controller.h"

static constexpr float PAWN_COLLISION_RADIUS = 0.08f;
static constexpr float PAWN_COLLISION_HEIGHT = 0.23f;

PawnSelection::PawnSelection(PawnController& pawns)
    : _pawns(pawns),
      _long_press(add<PawnLongPress>(pawns)),
      _marks(pawns)
{
    set_name("PawnSelection");
}

void PawnSelection::ready()
{
    const auto listen = [this](const InputEvent& event) {
        const bool is_miss = tree().input().starts("pawn_select", event) && !_press(event);
        // Wait for the release: a finger that hits nothing may be about to move the board.
        if (_missed_taps.feed(event, [is_miss] { return is_miss; }))
            _on_missed_tap(event.position);
        return false;
    };
    tree().input().listen(*this, Input::REST, listen, input_order::PAWNS);
    // If a pawn that can only go back is tapped, the player is told why it can't move forward.
    _pawns.get_drag_controller().undo_press_tapped.connect(this, [this](int pawn_id) {
        if (!_offered.empty())
            _pawns.pawn_click_rejected.emit(pawn_id);
    });
}

// ---------------------------------------------------------------------------------------------------------------------
// Selectable pawns

void PawnSelection::request_selection(const Ids& pawn_ids)
{
    suspend_offer();
    _offered = pawn_ids;
    if (!_offered.contains(_selected))
        set_active_pawn_visual(-1);
    for (const int id : _offered)
        if (id != _selected)
            _marks.start_pulse(id);
    _dim_others();
}

void PawnSelection::_dim_others()
{
    for (const int id : _offered)
        _marks.set_dimmed(id, _selected >= 0);
}

void PawnSelection::suspend_offer()
{
    for (const int id : std::exchange(_offered, {}))
        _marks.stop_pulse(id);
    _pawns.get_drag_controller().queue_refresh();
    if (CameraRig* camera = _pawns.camera_rig.get())
        camera->release_assist();
}

void PawnSelection::clear_offer()
{
    suspend_offer();
    set_active_pawn_visual(-1);
    _long_press.end();
    _pawns.get_drag_controller().cancel();
}

void PawnSelection::activate_pawn(int pawn_id)
{
    if (pawn_id != _selected)
        _pawns.pawn_activated.emit(pawn_id);
}

void PawnSelection::set_active_pawn_visual(int pawn_id)
{
    if (pawn_id == _selected)
        return;
    if (_offered.contains(_selected))
        _marks.start_pulse(_selected);
    _marks.hide_ring();
    _selected = pawn_id;
    _dim_others();
    if (pawn_id < 0)
        return;
    _marks.stop_pulse(pawn_id);
    _marks.show_ring(pawn_id);
}

void PawnSelection::renew_ring()
{
    if (_selected >= 0)
        _marks.show_ring(_selected);
}

// ---------------------------------------------------------------------------------------------------------------------
// Presses

/// Exactly one of the cases below applies. Returns false if something can be played, but the press missed it.
bool PawnSelection::_press(const InputEvent& event)
{
    const Vec2 place = event.is_pointer() ? event.position : tree().input().pointer();
    const int hit = raycast_pawn_at(place);
    CameraRig* camera = _pawns.camera_rig.get();
    if (event.is_pointer() && camera && camera->is_press_catching_spin())
        return true;
    PawnDragController& drag = _pawns.get_drag_controller();
    if (hit >= 0 && !_offered.contains(hit) && drag.begin_undo_press(hit, event))
        return true;
    if (_offered.contains(hit))
        return _press_behind(hit, event) || (_press_offered(hit, event), true);
    if (_offered.empty() || (_selected >= 0 && drag.begin_destination_press(event, hit)))
        return true;
    return event.is_pointer() && _press_near(event, hit);
}

void PawnSelection::_on_missed_tap(Vec2 place)
{
    if (_offered.empty())
        return;
    if (_selected < 0 && _pawns.camera_rig)
        _pawns.camera_rig->nudge_toward_screen(place, _outline_of_offer());
    if (const int hit = raycast_pawn_at(place); hit >= 0 && !_offered.contains(hit))
        _pawns.pawn_click_rejected.emit(hit);
    else if (_selected >= 0)
        _pawns.pawn_deactivated.emit();
}

/// Returns the corners of all selectable pawns, at their feet and heads.
std::vector<Vec3> PawnSelection::_outline_of_offer() const
{
    std::vector<Vec3> outline;
    for (const int id : _offered)
        if (const PawnFigure* figure = _pawns.get_pawn_body(id))
            for (const float x : {-1.f, 1.f})
                for (const float z : {-1.f, 1.f})
                    for (const float y : {0.f, figure->head_height()})
                        outline.push_back(figure->global_position() + Vec3(x, 0, z) * PAWN_COLLISION_RADIUS + UP * y);
    return outline;
}

void PawnSelection::_press_offered(int pawn_id, const InputEvent& event)
{
    const bool was_selected = pawn_id == _selected;
    activate_pawn(pawn_id);
    if (CameraRig* camera = _pawns.camera_rig.get())
        camera->release_assist();
    const auto* settings = find_service<SettingsManager>();
    if (settings && settings->pie_menu_enabled && !drag_only)
        _long_press.begin(pawn_id, event, was_selected);
    else if (pawn_id == _selected)
        _pawns.get_drag_controller().begin_pawn_press(pawn_id, event);
}

int PawnSelection::raycast_pawn_at(Vec2 screen_position) const
{
    const Camera* eye = WorldView::camera_on(*this);
    if (!eye)
        return -1;
    const Ray ray = eye->ray(screen_position);
    int nearest = -1;
    float least = 1e30f;
    for (int id = 0; id < PawnList::CAPACITY; id++) {
        const PawnFigure* figure = _pawns.get_pawn_body(id);
        if (!figure)
            continue;
        const float height = std::max(PAWN_COLLISION_HEIGHT, figure->head_height());
        const auto hit = ray.hit_cylinder(figure->global_position(), PAWN_COLLISION_RADIUS, height);
        if (hit && *hit < least) {
            least = *hit;
            nearest = id;
        }
    }
    return nearest;
}

float PawnSelection::_distance_to(int pawn_id, Vec2 screen_position) const
{
    const Camera* eye = WorldView::camera_on(*this);
    const PawnFigure* figure = eye ? _pawns.get_pawn_body(pawn_id) : nullptr;
    const Vec3 middle = figure ? figure->global_position() + UP * (PAWN_COLLISION_HEIGHT / 2) : Vec3(0);
    return figure ? glm::distance(eye->project(middle), screen_position) : 1e6f;
}

/// A pawn's head covers a part of the cell behind it. A landing there counts if it is closer to the press than the
/// pawn.
bool PawnSelection::_press_behind(int hit, const InputEvent& event)
{
    return _selected >= 0 && event.is_pointer()
        && _pawns.get_drag_controller().begin_press_behind(hit, event, _distance_to(hit, event.position));
}

/// Returns -1 if there is none. In a race, pawns of several players share cells and hide each other.
int PawnSelection::_selectable_on_cell_of(int pawn_id) const
{
    const auto ring_index = [this](int id) {
        const Pawn* pawn = _pawns.shown_pawns().find(id);
        return pawn ? RuleEngine::get_ring_index(*pawn) : -1;
    };
    const int cell = ring_index(pawn_id);
    const auto found = std::ranges::find_if(_offered, [&](int id) { return cell >= 0 && ring_index(id) == cell; });
    return found == _offered.end() ? -1 : *found;
}

/// The player may have aimed at a target behind the pawn that was hit, or beside the thumb. The nearest pawn or landing
/// that can be played counts, unless the pawn that was hit is closer.
bool PawnSelection::_press_near(const InputEvent& event, int hit)
{
    if (const int hidden = _selectable_on_cell_of(hit); hidden >= 0) {
        _press_offered(hidden, event);
        return true;
    }
    float reach = std::min(event.is_touch() ? THUMB_REACH : MOUSE_REACH, _distance_to(hit, event.position));
    int nearest = -1;
    for (const int id : _offered)
        if (const float distance = _distance_to(id, event.position); distance < reach) {
            reach = distance;
            nearest = id;
        }
    PawnDragController& drag = _pawns.get_drag_controller();
    if (_selected >= 0 && event.is_touch() && drag.begin_near_destination_press(event, reach))
        return true;
    // A press beside a pawn that the selected pawn can join means the ring around it.
    if (_selected >= 0 && nearest >= 0 && drag.begin_destination_press(event, nearest))
        return true;
    if (nearest >= 0)
        _press_offered(nearest, event);
    return nearest >= 0;
}
