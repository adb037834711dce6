/*
 * Connects a yard's toy to the match: it winds up when a game starts with its seat, when a turn
 * passes to its seat, or as an intro. drawn_yard() creates it for ids that begin with "yard_" and
 * have a plan.
 */
#include "game/belongings/looks/yard_toy.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/shared/goods/looks.h"

void YardToy::ready()
{
    const auto follow = [this](int seat) {
        if (seat == _seat)
            wind_up();
    };
    auto& events = service<GameEvents>();
    events.game_started.connect(this, follow);
    events.turn_ended.connect(this, [follow](int, int next) { follow(next); });
}

double YardToy::play_custom_intro()
{
    if (!_has_intro || Motion::reduced())
        return 0;
    wind_up();
    return plan().length;
}

std::unique_ptr<Node3D> drawn_yard(std::string_view id, int seat)
{
    const ToyPlan* plan = id.starts_with("yard_") ? Toy::plan_of(id) : nullptr;
    if (!plan)
        return nullptr;
    // A yard that isn't in the catalogue is still drawn, just without an intro.
    const YardSkinDefinition* yard = YardSkinCatalog::shared().find(id);
    return std::make_unique<YardToy>(*plan, seat, yard && !yard->custom_intro_id.empty());
}
