#pragma once
#include <set>
#include <string>

/// How far the player is with what he collects beside the game. Provided by the room for missions and passes; without
/// it matches move nothing there.
class MatchProgress {
public:
    /// Missions whose reward waits to be claimed, by id.
    virtual std::set<std::string> claimable_missions() const = 0;
    /// The highest tier of the pass that is reached.
    virtual int pass_tier() const = 0;

protected:
    ~MatchProgress() = default;
};
