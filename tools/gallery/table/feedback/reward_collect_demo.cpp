/*
 * Lets a click on a button add coins or experience to the debug balance and then sends the reward
 * flying to its counter in the bar. The counter is locked before the balance changes, raised by
 * each share that arrives and unlocked at the end, so the figure climbs with the animation.
 */
#include "tools/gallery/table/feedback/reward_collect_demo.h"
#include "engine/scene/tree.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "tools/gallery/workshop/debug/debug_balances.h"

static constexpr int COIN_AMOUNTS[] = {20, 100, 1000};
static constexpr int XP_AMOUNTS[] = {10, 50, 200};

RewardCollectDemo::RewardCollectDemo()
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _bar.place(anchors::TOP, {0, 16, 0, 16});
    _bar.set_grow(Grow::BOTH, Grow::END);
    _middle.place(anchors::FULL);
    for (const int amount : COIN_AMOUNTS)
        _add_button(_coins, "coin", amount, &RewardCollectDemo::_collect_coins);
    for (const int amount : XP_AMOUNTS)
        _add_button(_xp, "sparkle", amount, &RewardCollectDemo::_collect_xp);
    _again.set_translated(false);
    _again.pressed.connect(this, [this] { _reset(); });
}

// `collect` is the member coroutine to start, which lets both rows share this code. The button is
// passed along as the place where the reward starts.
void RewardCollectDemo::_add_button(
    Row& row, const char* icon, int amount, Task<> (RewardCollectDemo::*collect)(Weak<Button>, int))
{
    auto& button = row.add<Button>();
    IconCatalog::decorate_button(button, fmt::format("+{}", amount), icon);
    button.pressed.connect(this, [this, &button, amount, collect] { (this->*collect)(button, amount); });
}

// The balances are cleared one after another, each call waiting for the one before.
Task<> RewardCollectDemo::_reset()
{
    co_await debug_set_coins(0);
    co_await debug_set_gems(0);
    co_await debug_set_xp(0);
}

Task<> RewardCollectDemo::_collect_coins(Weak<Button> from, int amount)
{
    // Locked before the request, or the counter could show the new total before a coin has
    // arrived. Every path must unlock it again: at once if the answer is not "ok", otherwise in
    // the last callback.
    _bar.lock_coin_display();
    if (!bool_in(co_await debug_add_coins(amount), "ok"))
        co_return _bar.unlock_coin_display();
    _feedback.spawn_coin_reward(
        from->center(), _bar.get_coin_target_global_position(), amount,
        [this](int share) { _bar.bump_coin_display(share); }, [this] { _bar.unlock_coin_display(); });
}

// Follows the same order as _collect_coins(), with the pass display in place of the coin display.
Task<> RewardCollectDemo::_collect_xp(Weak<Button> from, int amount)
{
    _bar.lock_pass_display();
    if (!bool_in(co_await debug_add_xp(amount), "ok"))
        co_return _bar.unlock_pass_display();
    _feedback.spawn_xp_reward(
        from->center(), _bar.get_pass_target_global_position(), amount,
        [this](int share) { _bar.bump_pass_display(share); }, [this] { _bar.unlock_pass_display(); });
}
