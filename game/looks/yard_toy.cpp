/*
 * Winds up a yard's toy when the game starts with its seat, and whenever a turn passes to that
 * seat.
 */
#include "game/looks/yard_toy.h"
#include "engine/scene/tree.h"
#include "game/match/game_events.h"

void YardToy::ready()
{
    const auto follow = [this](int seat) {
        if (seat == _seat)
            wind_up();
    };
    auto& events = service<GameEvents>();
    events.game_started.connect(this, follow);
    // Only the seat that comes next counts, not the one that has ended.
    events.turn_ended.connect(this, [follow](int, int next) { follow(next); });
}

std::unique_ptr<Node3D> drawn_yard(std::string_view id, int seat)
{
    // The prefix keeps toys of other kinds out, even if they have a plan.
    const ToyPlan* plan = id.starts_with("yard_") ? Toy::plan_of(id) : nullptr;
    return plan ? std::make_unique<YardToy>(*plan, seat) : nullptr;
}
