#pragma once
#include "engine/base/task.h"
#include <string>

/// Tables at which all players pay the same stake, and the winner gets everything. Their module provides them as a
/// service; without it, there are none.
class StakeTables {
public:
    /// Shows the tables for this many players in a dialog over the current screen. Returns the chosen one's id or "".
    virtual Task<std::string> choose_table(int party_size) = 0;

protected:
    ~StakeTables() = default;
};

/// The events in which matches can count. Their module provides them as a service; without it, there are none.
class MatchEvents {
public:
    /// Returns how many players a match of the event has, or 0 if that is unknown.
    virtual int match_party_size(const std::string& event_id) const = 0;

protected:
    ~MatchEvents() = default;
};
