#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/prizes/season/battle_pass_manager.h"

/// An overview of the season: its main reward, its milestones, and how many rewards of each rarity there are.
class SeasonPreviewSheet : public ScrollView {
public:
    SeasonPreviewSheet();
    void populate();

private:
    void _add_section(const char* title);
    void _add_reward(PassRewardPlace reward);

    Column& _gallery;
};
