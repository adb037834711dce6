/*
 * Shows coins, gems and pass experience in three pills that follow the economy's balance signal.
 * The amounts are set without animation when the bar gets ready, and later changes are counted up
 * or down. A press on coins or gems leads to the shop, and one on the pass pill to the battle
 * pass, if that screen is open to the player and isn't the current one.
 */
#include "game/belongings/economy/economy_bar.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/remote_config.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/currency_icons.h"
#include "game/interface/widgets/kit/part.h"

static int _pass_xp()
{
    return int32_in(service<EconomyManager>().get_server_view(), "xp");
}

template <class Door> static bool _can_open()
{
    // Without the second check, a press on the bar inside the shop would push the shop again.
    return is_open<Door>() && service<NavStack>().current_scene_path() != Door::SCENE;
}

static void _open_shop()
{
    // The guard is asked only if the shop could be opened at all.
    if (_can_open<ShopDoor>() && service<RemoteConfig>().guard("shop"))
        service<NavStack>().push(std::string(ShopDoor::SCENE));
}

static void _open_pass()
{
    if (_can_open<BattlePassDoor>())
        service<NavStack>().push(std::string(BattlePassDoor::SCENE));
}

EconomyBar::EconomyBar()
    : Row(8),
      _coins(add_part<CounterPill>(*this, "CoinPill", CurrencyIcons::coin())),
      _gems(add_part<CounterPill>(*this, "GemPill", CurrencyIcons::gem())),
      _pass(add_part<CounterPill>(*this, "PassPill", CurrencyIcons::xp()))
{
    _coins.pressed.connect(this, [] { _open_shop(); });
    _gems.pressed.connect(this, [] { _open_shop(); });
    _pass.pressed.connect(this, [] { _open_pass(); });
}

void EconomyBar::ready()
{
    auto& economy = service<EconomyManager>();
    _coins.start_at(economy.get_coins());
    _gems.start_at(economy.get_gems());
    _pass.start_at(_pass_xp());
    economy.balance_changed.connect(this, &EconomyBar::_follow);
    Responsive::bind(this, &EconomyBar::_lay_out);
}

void EconomyBar::_follow()
{
    const auto& economy = service<EconomyManager>();
    _coins.follow(economy.get_coins());
    _gems.follow(economy.get_gems());
    _pass.follow(_pass_xp());
}

void EconomyBar::_lay_out()
{
    // A hidden pill still follows the experience, so its number is right when it is shown again.
    _pass.set_visible(_shows_pass && !Responsive::is_compact() && is_open<BattlePassDoor>());
}

void EconomyBar::set_interactive(bool interactive)
{
    for (CounterPill* pill : {&_coins, &_gems, &_pass})
        pill->set_pointer_mode(interactive ? PointerMode::STOP : PointerMode::IGNORE);
}

void EconomyBar::set_show_pass(bool shown)
{
    _shows_pass = shown;
    _lay_out();
}
