#pragma once
#include <string>

/// The energy that online matches cost. Provided as a service by the economy module; without it, they cost nothing.
class MatchEnergy {
public:
    virtual bool has_energy_for_match() const = 0;
    /// Returns 0 if no more is coming.
    virtual int seconds_until_next_energy() const = 0;
    /// Pays for a match, only once. Returns false if the player had too little energy.
    virtual bool consume_for_match(const std::string& match_id) = 0;

    /// Returns a text for a player with too little energy, or "" if they can play. Check this before searching for a
    /// match.
    static std::string refusal(const std::string& event_id = "");

protected:
    ~MatchEnergy() = default;
};

/// Knows the events that call players to a match at a fixed time. Such a match costs no energy, because players who
/// have too little would lose it. Provided as a service by the events module.
class MatchCalls {
public:
    virtual bool calls_players(const std::string& event_id) const = 0;
    static bool is_free(const std::string& event_id);

protected:
    ~MatchCalls() = default;
};
