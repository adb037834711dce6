#pragma once
#include "engine/base/signal.h"
#include <string>
#include <vector>

/// The missions that a player can advance by playing. Implemented by the missions module; without it, there is no
/// panel.
class MatchMissions {
public:
    enum Period { DAILY, WEEKLY, SEASON, PERMANENT };
    struct Mission {
        std::string id;
        std::string display_name; ///< in French
        Period period = DAILY;
        int progress = 0;
        int target_count = 1;
        bool claimed = false;
        std::string where = {}; ///< in which matches it counts, such as "Partie classée", in the player's language
    };
    virtual std::vector<Mission> active_missions() const = 0;
    Signal<> missions_updated;

protected:
    ~MatchMissions() = default;
};
