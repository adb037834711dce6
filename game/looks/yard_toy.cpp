#include "game/looks/yard_toy.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/board/camera/slow_motion.h"
#include "game/match/game_events.h"
#include "game/widgets/motion/motion.h"

YardToy::YardToy(const ToyPlan& plan, int seat, Drive drive) : Toy(plan, seat), _seat(seat), _drive(drive)
{
    pose(plan.still_at);
    _next_picture.timeout.connect(this, &YardToy::_move);
}

void YardToy::ready()
{
    if (plan().length <= 0)
        return;
    if (_drive == ENDLESS)
        return _wind_up();
    const auto follow = [this](int seat) {
        if (seat == _seat)
            _wind_up();
    };
    auto& events = service<GameEvents>();
    events.game_started.connect(this, follow);
    events.turn_ended.connect(this, [follow](int, int next) { follow(next); });
}

void YardToy::_wind_up()
{
    if (_next_picture.is_running())
        return;
    if (Motion::reduced())
        return pose(plan().still_at);
    _began_at = tree().clock().microseconds();
    _move();
}

/// The next picture is made when it can be told from this one.
void YardToy::_move()
{
    constexpr float SPEED = 0.2f; // of a train, in cells of the board
    const double time = double(tree().clock().microseconds() - _began_at) / 1e6;
    pose(std::min(time, plan().length));
    const auto* view = WorldView::around(*this);
    const Camera* eye = view ? view->camera() : nullptr;
    const float width = glm::length(Vec3(global_transform()[0]));
    const double pause = eye ? next_picture_after(*view, SPEED * width * eye->units_at(global_position())) : 0.1;
    if (time < plan().length)
        _next_picture.start(pause);
    else if (_drive == ENDLESS)
        _wind_up();
}

std::unique_ptr<Node3D> drawn_yard(std::string_view id, int seat)
{
    const ToyPlan* plan = Toy::plan_of(id);
    return plan ? std::make_unique<YardToy>(*plan, seat) : nullptr;
}
