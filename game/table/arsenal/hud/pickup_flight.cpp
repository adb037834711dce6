/*
 * Moves a temporary card along a curve from a point to a bag slot, then flips through items of the
 * catalog and ends on the right one. fly() is a coroutine that adds the card and frees it at the
 * end. The slot is held weakly, since it may disappear while the coroutine waits.
 */
#include "game/table/arsenal/hud/pickup_flight.h"
#include "engine/base/task.h"
#include "engine/scene/timer.h"
#include "engine/ui/control_tween.h"
#include "game/ludo/arsenal_rules/item_catalog.h"
#include "game/table/arsenal/hud/item_card.h"

PickupFlight::PickupFlight()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
}

Task<> PickupFlight::fly(ItemId item, Vec2 from, Weak<Control> to)
{
    constexpr double LENGTH = 0.62;
    constexpr int FACES = 8;
    const auto items = ItemCatalog::shared().all();
    if (!to || items.empty())
        co_return;
    auto& card = add<ItemCard>();
    card.set_pointer_mode(PointerMode::IGNORE);
    const Vec2 size = to->interface_rect().size;
    card.set_minimum_size({});
    card.set_size(size);
    // A quadratic curve whose control point lies 90 above the higher end. From (0, 300) to (200,
    // 100) that point is (100, 10), and the card's centre is at (100, 105) halfway. The end is
    // read anew at each step to follow a moving slot; if the slot is gone, the card stays where it
    // is.
    const auto go = [&card, from, to](double k) {
        if (!to)
            return;
        const float t = float(k);
        const Vec2 end = to->center(), bend((from.x + end.x) / 2, std::min(from.y, end.y) - 90);
        card.set_position(glm::mix(glm::mix(from, bend, t), glm::mix(bend, end, t), t) - card.size() * 0.5f);
        card.set_scale(std::lerp(0.35f, 1.f, t));
        card.set_rotation(-0.45f * (1 - t));
    };
    go(0);
    co_await tween(static_cast<Node*>(&card)).value(0, 1, go).over(LENGTH).curve(SINE_IN_OUT);
    for (int i = 0; i < FACES; i++) {
        card.show_item(-1, -1, items[std::size_t(i) % items.size()].id, ItemCard::IDLE);
        // The pauses grow from 0.05 to 0.19 seconds, 0.96 in total, so the flipping slows down
        // before the right item.
        co_await seconds(0.05 + 0.02 * i);
    }
    card.show_item(-1, -1, item, ItemCard::IDLE);
    co_await seconds(0.21);
    card.queue_free();
}
