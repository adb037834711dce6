#pragma once
#include "engine/ui/icon.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/shared/goods/cosmetic_preview_payload.h"
#include "game/shared/goods/pass_tier_definition.h"

/// Shows a picture of a reward: coins, something for the board or the name plate, or something to throw.
class RewardPicture : public LookPicture {
public:
    explicit RewardPicture(const PassRewardDefinition& reward = {});
    void show_reward(const PassRewardDefinition& reward);

protected:
    void draw(Canvas& canvas) override;

private:
    Icon _icon; ///< for everything that has no place on the board
};

/// Returns what the player can look at from all sides, or nullopt for other rewards.
std::optional<CosmeticPreviewPayload> close_look_at(const PassRewardDefinition& reward);
