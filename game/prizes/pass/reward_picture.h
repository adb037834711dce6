#pragma once
#include "engine/ui/icon.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/shared/goods/cosmetic_preview_payload.h"
#include "game/shared/goods/pass_tier_definition.h"

/// What the pass gives, as it looks: coins, something for the board or the name plate, something to throw.
class RewardPicture : public LookPicture {
public:
    explicit RewardPicture(const PassRewardDefinition& reward = {});
    void show_reward(const PassRewardDefinition& reward);

protected:
    void draw(Canvas& canvas) override;

private:
    Icon _icon; ///< of what doesn't stand on the board
};

/// What can be looked at from all sides; nothing for all else.
std::optional<CosmeticPreviewPayload> close_look_at(const PassRewardDefinition& reward);
