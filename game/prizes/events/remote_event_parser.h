#pragma once
#include "game/prizes/events/event_definition.h"
#include <optional>

/// Reads events as the back end tells them. What is wrong takes its default, or is left out.
struct RemoteEventParser {
    /// Nothing without an id, a beginning and an end.
    static std::optional<EventDefinition> to_definition(const Json& event);
    /// Each id once.
    static std::vector<EventDefinition> to_definitions(const Json& events);
    /// "2e-4e : Qualifiés (20 gemmes)", in the player's language.
    static std::string describe_rank_reward(const EventRankReward& reward);
};
