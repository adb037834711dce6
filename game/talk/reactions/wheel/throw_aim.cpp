/*
 * Turns a tap into the target seat of a throw. begin() stores the key, starts the timeout and
 * shows the halos; the next tap is matched with the name plates first and then with the yards on
 * the board, and aimed reports the result. The timeout or a change of availability ends the aim
 * without that signal. show_halos() and seat_at() need no key, so they also work for a throw that
 * is being slid.
 */
#include "game/talk/reactions/wheel/throw_aim.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/input_order.h"
#include "game/table/hud/player_hud.h"
#include "game/talk/reactions/reaction_manager.h"
#include "game/talk/reactions/reaction_stage.h"
#include "game/talk/reactions/wheel/reaction_cell.h"
#include <glm/geometric.hpp>

ThrowAim::ThrowAim(PlayerHUD& hud) : _hud(hud)
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    hide();
}

void ThrowAim::ready()
{
    _timeout.timeout.connect(this, &ThrowAim::_end);
    service<ReactionStage>().availability_changed.connect(this, &ThrowAim::_end);
    // The listener stays registered, but while no throw is aimed it returns false at once and
    // leaves the input to others.
    constexpr int BEFORE_BOARD = input_order::DRAG + 10;
    tree().input().listen(
        *this, Input::FIRST, [this](const InputEvent& event) { return is_aiming() && _on_input(event); }, BEFORE_BOARD);
}

std::vector<int> ThrowAim::targets() const
{
    std::vector<int> seats;
    for (const int seat : service<ReactionManager>().get_throw_targets())
        if (!_hud.chip_global_rect(seat).is_empty())
            seats.push_back(seat);
    return seats;
}

void ThrowAim::begin(std::string key)
{
    // The key doubles as the state: is_aiming() tests whether it is empty, so an empty key would
    // show halos but take no taps.
    _key = std::move(key);
    _timeout.start(AIM_TIMEOUT_SEC);
    _began_at_ms = tree().clock().milliseconds();
    show_halos(true);
}

void ThrowAim::_end()
{
    _key.clear();
    _timeout.stop();
    show_halos(false);
}

/// A tap that misses all targets is passed on, so that it has its usual effect.
bool ThrowAim::_on_input(const InputEvent& event)
{
    if (!event.is_tap_down())
        return false;
    constexpr int SECOND_TAP_MS = 500; // a second tap on the throw doesn't count as a miss
    const int seat = seat_at(event.position);
    // A miss 200 ms after begin() is swallowed and the aim goes on; the same tap after 700 ms ends
    // it with seat -1. A hit counts at once.
    if (seat < 0 && tree().clock().milliseconds() - _began_at_ms < SECOND_TAP_MS)
        return true;
    // _end() clears the key, hence the copy. Ending before the signal lets a handler begin another
    // throw without having it cancelled here.
    const std::string key = _key;
    _end();
    aimed.emit(key, seat);
    return seat >= 0;
}

// ---------------------------------------------------------------------------------------------------------------------

int ThrowAim::seat_at(Vec2 point) const
{
    constexpr float FINGER = 12;
    const auto seats = targets();
    for (const int seat : seats)
        if (_hud.chip_global_rect(seat).grown(FINGER).contains(point))
            return seat;
    const int seat = _yard_at(point);
    // _yard_at() considers all active seats, so a yard counts only if its seat is also a possible
    // target. Its -1 ends up as -1 here too.
    return std::ranges::find(seats, seat) == seats.end() ? -1 : seat;
}

/// Returns the seat whose yard is at that point of the screen or close to it, or -1.
int ThrowAim::_yard_at(Vec2 point) const
{
    constexpr float REACH = 0.6f; // a share of the distance between the two closest yards
    const BoardManager* board = service<ReactionStage>().get_board();
    const Camera* eye = service<WorldView>().camera();
    const Seats seats = service<ReactionStage>().get_active_seats();
    // With fewer than two seats there is no distance between yards from which to derive the reach.
    if (!board || !eye || seats.size() < 2)
        return -1;
    const Ray ray = eye->ray(point);
    const float height = board->seat_world_position(seats[0]).y;
    // Intersects the ray with the horizontal plane at the height of the first yard. From height 10
    // down to 0 with direction.y = -0.5, the distance is 20. A ray nearly parallel to the plane,
    // or one pointing away from it, ends up negative and hits nothing.
    const float distance = std::abs(ray.direction.y) < 0.0001f ? -1 : (height - ray.origin.y) / ray.direction.y;
    if (distance < 0)
        return -1;
    const Vec3 place = ray.origin + ray.direction * distance;
    const auto apart = [](Vec3 one, Vec3 other) { return glm::distance(Vec2(one.x, one.z), Vec2(other.x, other.z)); };
    float spacing = std::numeric_limits<float>::max(), least = spacing;
    int nearest = -1;
    for (const int seat : seats) {
        const Vec3 yard = board->seat_world_position(seat);
        for (const int other : seats)
            if (other != seat)
                spacing = std::min(spacing, apart(yard, board->seat_world_position(other)));
        if (apart(yard, place) < least) {
            least = apart(yard, place);
            nearest = seat;
        }
    }
    // The spacing is complete only after the loop. If the closest yards are 5 apart, a point less
    // than 3 from the nearest yard counts.
    return least < REACH * spacing ? nearest : -1;
}

// ---------------------------------------------------------------------------------------------------------------------

void ThrowAim::show_halos(bool shown)
{
    set_visible(shown);
    // Without looping motion the time stands still, so the halos are drawn once with a steady
    // glow.
    set_process(shown && Motion::loops());
    queue_redraw();
}

void ThrowAim::process(double seconds)
{
    _time += seconds;
    queue_redraw();
}

void ThrowAim::draw(Canvas& canvas)
{
    constexpr float AROUND = 3, RADIUS = 14, WIDTH = 3;
    const Color color = ReactionLook::color_of(Reaction::THROW);
    // Swings between 0 and 1 about once a second, which takes the fill from 0.12 to 0.22 opacity
    // and the outline from 0.7 to 1.
    const float pulse = 0.5f + 0.5f * float(std::sin(6 * _time));
    for (const int seat : targets()) {
        const Rect place = _hud.chip_global_rect(seat).grown(AROUND);
        canvas.rounded(place, RADIUS, color.with_alpha(0.12f + 0.1f * pulse));
        canvas.rounded_outline(place, RADIUS, WIDTH, color.with_alpha(0.7f + 0.3f * pulse));
    }
}
