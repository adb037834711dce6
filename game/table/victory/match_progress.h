#pragma once
#include <set>
#include <string>

/// The player's progress in missions and the season pass, which shows what a match has added. Implemented by the
/// missions module; without it, matches add nothing.
class MatchProgress {
public:
    /// Ids of the missions whose reward can be claimed.
    virtual std::set<std::string> claimable_mission_ids() const = 0;
    /// The highest tier of the season pass that the player has reached.
    virtual int current_pass_tier() const = 0;

protected:
    ~MatchProgress() = default;
};
