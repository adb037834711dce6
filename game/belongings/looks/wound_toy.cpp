/*
 * Plays a toy's tracks against the clock, one pose per tick of a timer that is started anew each
 * time. wind_up() notes the start, and _move() poses the toy until the plan's length is reached.
 */
#include "game/belongings/looks/wound_toy.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/camera/slow_motion.h"

WoundToy::WoundToy(const ToyPlan& plan, int seat, bool never_stops) : Toy(plan, seat), _never_stops(never_stops)
{
    _next_picture.timeout.connect(this, &WoundToy::_move);
}

void WoundToy::shown_change()
{
    if (_never_stops)
        wind_up();
}

void WoundToy::wind_up()
{
    if (_next_picture.is_running() || plan().length <= 0)
        return;
    if (Motion::reduced())
        return pose(plan().still_at);
    _began_at = tree().clock().microseconds();
    _move();
}

void WoundToy::_move()
{
    constexpr float SPEED = 0.2f; // typical speed of moving parts, in the board's units
    constexpr double SHORTEST = 1.0 / 30; // enough for a small object
    const double time = double(tree().clock().microseconds() - _began_at) / 1e6;
    // Capped at the length, so the last picture is exactly the final pose, however late the timer
    // fires.
    pose(std::min(time, plan().length));
    if (time >= plan().length) {
        if (_never_stops && is_shown())
            wind_up();
        return;
    }
    const auto* view = WorldView::around(*this);
    const Camera* eye = view ? view->camera() : nullptr;
    const float width = glm::length(Vec3(global_transform()[0]));
    // Without a camera the pause is 0, which SHORTEST then raises to 1/30 s.
    const double pause = eye ? next_picture_after(*view, SPEED * width * eye->units_at(global_position())) : 0;
    _next_picture.start(std::max(pause, SHORTEST));
}
