/*
 * Moves a set of shared controls to the seat whose turn it is. Events set a target seat, and the
 * change happens once the turn manager has stopped presenting; `_shown_seat` is the seat reached
 * so far. Before each change, and after changes of layout, the bands of all seats are resolved
 * from the board's frame, the yards and the obstacles. The controls appear at the seats only if
 * the bands of all active players are large enough, and listeners learn about this from
 * `availability_changed`. setup() supplies the turn manager that the other steps rely on.
 */
#include "game/table/hud/seats/seat_anchor_layer.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/board_manager.h"
#include "game/table/board/camera/camera_rig.h"

SeatAnchorLayer::SeatAnchorLayer()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
}

bool SeatAnchorLayer::applies_to_current_match()
{
    return service<GameSetup>().is_same_device_multiplayer();
}

void SeatAnchorLayer::ready()
{
    auto& events = service<GameEvents>();
    events.game_started.connect(this, &SeatAnchorLayer::_go_to);
    events.turn_ended.connect(this, [this](int, int next) { _go_to(next); });
    events.game_over.connect(this, [this] { _go_to(-1); });
    // A target that was set during a presentation is picked up here, when the busy state changes.
    events.presentation_busy_changed.connect(this, &SeatAnchorLayer::_apply_target_when_idle);
    Responsive::bind(this, &SeatAnchorLayer::relayout_soon);
}

void SeatAnchorLayer::setup(
    TurnManager& turn_manager, BoardManager& board_manager, CameraRig& camera_rig, std::vector<Control*> obstacles)
{
    _turn_manager = &turn_manager;
    _board_manager = board_manager;
    _camera_rig = camera_rig;
    _obstacles.assign(obstacles.begin(), obstacles.end());
    camera_rig.base_mode_changed.connect(this, &SeatAnchorLayer::relayout_soon);
    camera_rig.framing_changed.connect(this, &SeatAnchorLayer::relayout_soon);
    _target_seat = turn_manager.active_player();
    // Anchors come first, because _fits_table() measures them. Both signals are sent here even if
    // nothing differs from the initial state, so listeners get a first value.
    _resolve_anchors();
    _is_available = _fits_table();
    availability_changed.emit(_is_available);
    anchors_changed.emit();
    _apply_target_when_idle();
}

void SeatAnchorLayer::avoid(Control& obstacle, bool changes_sides)
{
    // An obstacle that changes sides goes into both lists: the first blocks its present place, the
    // second the mirrored one.
    _obstacles.emplace_back(obstacle);
    if (changes_sides)
        _changing_sides.emplace_back(obstacle);
    relayout_soon();
}

void SeatAnchorLayer::follow_active(Control& element)
{
    // Adding an element twice has no effect, so its signal is connected once.
    if (std::ranges::any_of(_followers, [&](const Follower& follower) { return follower.element == &element; }))
        return;
    _followers.push_back({element, {}});
    element.hide();
    // _place() gives the element an empty rectangle at its middle; growing both ways keeps it
    // centred there at any size.
    element.set_grow(Grow::BOTH, Grow::BOTH);
    element.resized.connect(this, [this, &element] { reposition(element); });
    if (const SeatAnchor* anchor = active_anchor(); anchor && _is_available) {
        _place(element, *anchor, true);
        element.show();
    }
}

// The element must have been passed to follow_active(), because the result of the search is not
// checked.
void SeatAnchorLayer::reposition(Control& element)
{
    const auto follower = std::ranges::find(_followers, &element, [](auto& entry) { return entry.element.get(); });
    const SeatAnchor* anchor = active_anchor();
    // An element on its way is left alone, as the slide places it itself. Passing false skips
    // apply_seat_anchor(), which may choose a new size and so bring on another `resized`.
    if (anchor && _is_available && element.is_visible() && !follower->moving.is_running())
        _place(element, *anchor, false);
}

const SeatAnchor* SeatAnchorLayer::anchor_for(int seat) const
{
    const auto found = _anchors.find(seat);
    return found == _anchors.end() ? nullptr : &found->second;
}

/// Phones and tablets lie flat when people sit around them.
bool SeatAnchorLayer::is_facing_active() const
{
    if (facing_policy != FacingPolicy::AUTO)
        return facing_policy == FacingPolicy::ALWAYS;
    const auto* device = find_service<Device>();
    return device && device->facts().is_phone && _camera_rig && _camera_rig->get_base_mode() == CameraRig::MULTI_ORTHO;
}

// The seats' bands ----------------------------------------------------------------------------------------------------

static bool _blocks(const Control* control)
{
    if (!control || !control->is_shown())
        return false;
    // A container whose children are all hidden takes no room, but a control without children
    // counts by itself.
    const auto children = control->children();
    return children.empty() || std::ranges::any_of(children, &Node::is_visible);
}

std::vector<Rect> SeatAnchorLayer::_blocked() const
{
    std::vector<Rect> blocked;
    for (const auto& control : _obstacles)
        if (_blocks(control.get()))
            blocked.push_back(rest_rect ? rest_rect(*control) : control->interface_rect());
    if (!Responsive::is_landscape())
        return blocked;
    for (const auto& control : _changing_sides)
        if (_blocks(control.get())) {
            const Rect rect = control->interface_rect();
            // On a screen 800 wide, a panel from 600 to 780 also blocks 20 to 200. The bands thus
            // stay the same when it changes sides.
            blocked.push_back({{size().x - rect.end().x, rect.position.y}, rect.size});
        }
    return blocked;
}

void SeatAnchorLayer::_resolve_anchors()
{
    // Cleared before the check, so without camera or board there are no anchors and _fits_table()
    // returns false.
    _anchors.clear();
    if (!_camera_rig || !_board_manager)
        return;
    std::vector<Vec2> yards;
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        yards.push_back(_camera_rig->project_at_rest(_board_manager->seat_world_position(seat)));
    const Sides insets = Responsive::safe_insets();
    const Rect safe{{insets.left, insets.top}, size() - insets.total()};
    _anchors = SeatScreenLayout::resolve(_camera_rig->board_frame_rect_at_rest(), yards, safe.grown(-SAFE_MARGIN),
        _blocked(), is_facing_active(), BOARD_GAP, OBSTACLE_GAP);
}

/// Requires less room if the controls are already at the seats. As moving them changes the room, they would otherwise
/// jump to and fro.
bool SeatAnchorLayer::_fits_table() const
{
    // If the minimum were 100, controls would need 100 to come to the seats but would stay there
    // down to 75.
    const float least = (_is_available ? 0.75f : 1) * MIN_ZONE_THICKNESS;
    // Validating moves needs a band long enough for a button; otherwise twice the required
    // thickness will do.
    const float least_length = _turn_manager->preferences.validate_moves_enabled ? LENGTH_WITH_BUTTON : 2 * least;
    // One band that is too small rules out the seats for everyone, so the controls don't switch
    // modes from turn to turn.
    return !_anchors.empty() && _board_manager && std::ranges::all_of(_board_manager->active_players, [&](int seat) {
        const SeatAnchor* anchor = anchor_for(seat);
        const float length = anchor->runs_horizontally() ? anchor->zone.size.x : anchor->zone.size.y;
        return SeatScreenLayout::thickness(anchor->zone, anchor->side) >= least && length >= least_length;
    });
}

Task<> SeatAnchorLayer::relayout_soon()
{
    if (!is_enabled())
        co_return;
    // Each call makes the earlier ones outdated, so a burst of requests within two frames ends in
    // a single relayout.
    const auto run = _relayouts.begin();
    co_await frames(2);
    if (run.is_current())
        relayout();
}

void SeatAnchorLayer::relayout()
{
    _resolve_anchors();
    // Stores the new value before comparing, so listeners already find it in place, and are called
    // only when it has changed.
    if (const bool fits = _fits_table(); std::exchange(_is_available, fits) != fits)
        availability_changed.emit(fits);
    anchors_changed.emit();
    _place_all();
}

// Change of seats -----------------------------------------------------------------------------------------------------

void SeatAnchorLayer::_go_to(int seat)
{
    _target_seat = seat;
    _apply_target_when_idle();
}

/// Waits until the board has shown the whole turn.
void SeatAnchorLayer::_apply_target_when_idle()
{
    if (!is_enabled() || _turn_manager->is_presenting() || _shown_seat == _target_seat)
        return;
    const SeatAnchor* former = active_anchor();
    // A copy is needed because _resolve_anchors() clears the map that `former` points into.
    const std::optional<SeatAnchor> from = former ? std::optional(*former) : std::nullopt;
    _resolve_anchors();
    if (const bool fits = _fits_table(); std::exchange(_is_available, fits) != fits)
        availability_changed.emit(fits);
    anchors_changed.emit();
    // Set before the followers move; from then on, further calls for the same target return at the
    // top.
    _shown_seat = _target_seat;
    for (Follower& follower : _followers)
        _move(follower, from ? &*from : nullptr, _is_available ? active_anchor() : nullptr);
    seat_changed.emit(_shown_seat);
}

void SeatAnchorLayer::_place(Control& element, const SeatAnchor& anchor, bool notify)
{
    auto* follower = dynamic_cast<SeatFollower*>(&element);
    // The element may change its size here, so this must come before minimum_size() is read below.
    if (follower && notify)
        follower->apply_seat_anchor(anchor);
    element.set_rotation(anchor.facing);
    const float align = follower ? follower->seat_band_align(BAND_ALIGN) : BAND_ALIGN;
    const float distance = follower ? follower->distance_from_yard(anchor) : 0;
    // Elements that are not SeatFollowers keep a distance of 0 and the default alignment.
    const Vec2 center = anchor.away_from_yard(distance).center_for(element.minimum_size(), align);
    element.place(anchors::TOP_LEFT, {center.x, center.y, center.x, center.y});
}

// Clears what an interrupted slide may have left behind, such as an element half faded and
// shifted.
static void _stand_still(Control& element)
{
    element.set_visual_offset({});
    element.set_opacity(1);
    element.set_scale(1);
}

void SeatAnchorLayer::_place_all()
{
    const SeatAnchor* anchor = _is_available ? active_anchor() : nullptr;
    for (Follower& follower : _followers) {
        // The element may have been destroyed while its entry remained.
        if (!follower.element)
            continue;
        // A relayout ends any slide at once and puts the element at its destination.
        follower.moving.kill();
        _stand_still(*follower.element);
        follower.element->set_visible(anchor != nullptr);
        if (anchor)
            _place(*follower.element, *anchor, true);
    }
}

/// Slides the control out over the edge of the screen on one side, and in from the edge on the other.
void SeatAnchorLayer::_move(Follower& follower, const SeatAnchor* from, const SeatAnchor* to)
{
    if (!follower.element)
        return;
    Control& element = *follower.element;
    follower.moving.kill();
    _stand_still(element);
    // Looks up the anchor when it runs instead of keeping `to`, because a relayout can replace the
    // anchors during the slide. Without an anchor it hides the element.
    const auto arrive = [this, &element] {
        if (const SeatAnchor* anchor = _is_available ? active_anchor() : nullptr)
            _place(element, *anchor, true);
        element.set_visible(_is_available && active_anchor());
    };
    // With reduced motion, or for a hidden element that has nowhere to go, the end state is set
    // directly.
    if (Motion::reduced() || (!to && !element.is_visible()))
        return arrive();

    auto moving = tween(element);
    if (element.is_visible() && from)
        moving.offset(from->outward() * SLIDE_DISTANCE)
            .opacity(0)
            .scale(TRANSITION_SCALE)
            .over(TRANSITION_OUT)
            .curve(CUBIC_IN);
    // Runs after the way out, when the element is transparent, so the jump and the turn to the new
    // seat are not seen.
    moving.call(arrive);
    if (to) {
        // Follows `arrive`, which has made the element visible, and moves it out to the new seat's
        // edge for the way in. The direction is captured by value, as `to` may no longer be valid
        // by then.
        moving.call([&element, outward = to->outward()] {
            element.set_visual_offset(outward * SLIDE_DISTANCE);
            element.set_scale(TRANSITION_SCALE);
            element.set_opacity(0);
        });
        moving.offset({}).scale(1).over(TRANSITION_IN).curve(BACK_OUT);
        moving.opacity(1).over(0.6 * TRANSITION_IN);
        moving.call(arrive); // its preferred place may have changed on the way
    }
    // Kept so that reposition() can tell that a slide is running and the next move can stop it.
    follower.moving = moving;
}
