#pragma once
#include "game/prizes/season/battle_pass_manager.h"

/// "PALIER 30 · PREMIUM"
std::string tier_caption(PassRewardPlace reward);
/// The same with how rare it is.
std::string tier_and_rarity(PassRewardPlace reward);

/// What the player wishes for, and what it still takes.
std::string objective_text(const BattlePassManager::WishlistTarget& target);
/// What is said of a reward that is looked at: "Réservé au Pass Premium · Encore 220 XP".
std::string preview_detail(PassRewardPlace reward);

// After all was taken at once
std::string claim_all_title(std::size_t count);
std::string claim_all_summary(const BattlePassManager::Claim& claim);

const PassRewardDefinition& definition_of(PassRewardPlace reward);
