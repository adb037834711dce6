/*
 * Starts the economy services and registers two scenes for the top bar. Three of the managers are
 * also provided under the interfaces PlateLooks, MatchEnergy and MatchRewards, so that other code
 * can find them without knowing the classes behind them.
 */
#include "game/belongings/economy/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/belongings/economy/match_reward_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/economy/wallet.h"
#include "game/interface/navigation/top_bar.h"

void open_economy(Tree& tree)
{
    // EconomyManager comes first because the ready() methods of PlayerCustomizationManager and
    // MatchRewardManager connect to its signals.
    tree.start_service<EconomyManager>();
    tree.provide_service<PlateLooks>(tree.start_service<PlayerCustomizationManager>());
    tree.provide_service<MatchEnergy>(tree.start_service<EnergyManager>());
    tree.provide_service<MatchRewards>(tree.start_service<MatchRewardManager>());
    scenes::add<Wallet>(TopBar::WALLET_SCENE, {.is_part = true});
    scenes::add<EnergyChip>("ui/economy/energy_chip", {.is_part = true});
}
