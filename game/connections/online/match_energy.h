#pragma once
#include <string>

/// What it takes to play online. Provided by the room that keeps it; without it nobody runs out of it.
class MatchEnergy {
public:
    virtual bool has_energy_for_match() const = 0;
    /// 0 when there is no more to come.
    virtual int seconds_until_next_energy() const = 0;
    /// Pays for that match, once; false when the player had too little.
    virtual bool consume_for_match(const std::string& match_id) = 0;

    /// What the player is told when he has too little, before anything is searched; "" when he can play.
    static std::string refusal(const std::string& event_id = "");

protected:
    ~MatchEnergy() = default;
};

/// Where players are called to a match at a fixed hour, it takes no energy: whoever has too little would lose it.
/// Provided by the room for events.
class MatchCalls {
public:
    virtual bool calls_players(const std::string& event_id) const = 0;
    static bool is_free(const std::string& event_id);

protected:
    ~MatchCalls() = default;
};
