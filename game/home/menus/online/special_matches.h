#pragma once
#include "engine/base/task.h"
#include <string>

/// Tables at which all put up the same and the winner takes it. Provided by the room for them; without it there are
/// none.
class StakeTables {
public:
    /// Shows the tables for this many players in a dialog over the current screen; the id of the chosen one, or "".
    virtual Task<std::string> choose_table(int party_size) = 0;

protected:
    ~StakeTables() = default;
};

/// What matches are played for. Provided by the room for events; without it a match is only a match.
class MatchEvents {
public:
    /// How many play in a match of that event; 0 when it is not known.
    virtual int match_party_size(const std::string& event_id) const = 0;

protected:
    ~MatchEvents() = default;
};
