#pragma once
#include "game/shared/goods/mission_definition.h"

class MissionEventTracker;

/// What a match came to for the player.
struct MatchRecord {
    bool win = false;
    int captures = 0, pawns_lost = 0, turns = 0;
};

/// What missions ask for.
struct MissionEvaluator {
    /// By which name `MissionEventTracker` counts it; "" for what is no count.
    static std::string stat_key_for(const MissionDefinition& mission);
    /// How far all that was ever counted would bring it, whatever its period; 0 for what one match must bring.
    static int progress_for(const MissionDefinition& mission, const MissionEventTracker& statistics);
    /// Whether the match meets the mission's condition.
    static bool evaluate_match_end(const MissionDefinition& mission, const MatchRecord& match);
    /// "Partie classée": where it counts, in the player's language.
    static std::string where_caption(const MissionDefinition& mission);
};
