/*
 * Starts the economy services and registers the wallet and energy chip scenes. Three of the
 * managers are also provided as PlateLooks, MatchEnergy and MatchRewards, by which others can
 * reach them.
 */
#include "game/economy/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/economy/economy_manager.h"
#include "game/economy/energy_manager.h"
#include "game/economy/match_reward_manager.h"
#include "game/economy/player_customization_manager.h"
#include "game/economy/wallet.h"
#include "game/navigation/top_bar.h"

void open_economy(Tree& tree)
{
    // Comes before MatchRewardManager, whose ready() connects to it.
    tree.start_service<EconomyManager>();
    tree.provide_service<PlateLooks>(tree.start_service<PlayerCustomizationManager>());
    tree.provide_service<MatchEnergy>(tree.start_service<EnergyManager>());
    tree.provide_service<MatchRewards>(tree.start_service<MatchRewardManager>());
    scenes::add<Wallet>(TopBar::WALLET_SCENE);
    scenes::add<EnergyChip>("ui/economy/energy_chip");
}
