/*
 * Remembers the latest reward that EconomyManager announced and hands it out only while its match
 * id equals that of the last match start, so a reward from another match isn't shown.
 */
#include "game/economy/match_reward_manager.h"
#include "engine/scene/tree.h"
#include "game/match/match_server.h"

void MatchRewardManager::ready()
{
    service<EconomyManager>().match_reward_received.connect(
        this, [this](const MatchRewardInfo& info) { _told = info; });
}

std::optional<MatchRewards::Reward> MatchRewardManager::pending_reward() const
{
    const auto* server = find_service<MatchServer>();
    if (!server || _told.match_id.empty() || text_in(server->last_match_start(), "match_id") != _told.match_id)
        return {};
    return Reward{_told.coins, _told.win, _told.stake};
}
