#pragma once
#include "game/prizes/season/battle_pass_manager.h"

/// "PALIER 30 · PREMIUM"
std::string tier_caption(PassRewardPlace reward);
/// The same with the reward's rarity.
std::string tier_and_rarity(PassRewardPlace reward);

/// The reward that the player wishes for, and what they still need for it.
std::string objective_text(const BattlePassManager::WishlistTarget& target);
/// The caption of a reward's preview: "Réservé au Pass Premium · Encore 220 XP".
std::string preview_detail(PassRewardPlace reward);

// Shown after all rewards have been claimed at once
std::string claim_all_title(std::size_t count);
std::string claim_all_summary(const BattlePassManager::Claim& claim);

const PassRewardDefinition& definition_of(PassRewardPlace reward);
