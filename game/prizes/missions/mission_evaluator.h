#pragma once
#include "game/shared/goods/mission_definition.h"

class MissionEventTracker;

/// The player's figures for one match.
struct MatchRecord {
    bool win = false;
    int captures = 0, pawns_lost = 0, turns = 0;
};

/// Evaluates the conditions of missions.
struct MissionEvaluator {
    /// Returns the name under which `MissionEventTracker` counts the mission's progress, or "" if it doesn't depend on
    /// a count.
    static std::string stat_key_for(const MissionDefinition& mission);
    /// Returns the progress that the player's counts of all time would make, not only those of the mission's period.
    /// Returns 0 for a mission that has to be completed within one match.
    static int progress_for(const MissionDefinition& mission, const MissionEventTracker& statistics);
    /// True if the match meets the mission's condition.
    static bool evaluate_match_end(const MissionDefinition& mission, const MatchRecord& match);
    /// Returns where the mission counts, such as "Partie classée", in the player's language.
    static std::string where_caption(const MissionDefinition& mission);
};
