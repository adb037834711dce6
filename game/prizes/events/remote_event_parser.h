#pragma once
#include "game/prizes/events/event_definition.h"
#include <optional>

/// Reads events from the back end. Invalid values are replaced by their defaults, or left out.
struct RemoteEventParser {
    /// Returns nullopt if the event has no id, beginning or end.
    static std::optional<EventDefinition> to_definition(const Json& event);
    /// Leaves out events whose id has come before.
    static std::vector<EventDefinition> to_definitions(const Json& events);
    /// "2e-4e : Qualifiés (20 gemmes)", in the player's language.
    static std::string describe_rank_reward(const EventRankReward& reward);
};
