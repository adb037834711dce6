#pragma once
#include <string>

/// What it takes to play online. Provided by the room that keeps it; until then nobody runs out of it.
class MatchEnergy {
public:
    virtual bool has_energy_for_match() const = 0;
    /// 0 when there is no more to come.
    virtual int seconds_until_next_energy() const = 0;
    /// Pays for that match, once; false when the player had too little.
    virtual bool consume_for_match(const std::string& match_id) = 0;

    /// What the player is told when he has too little, before anything is searched; "" when he can play.
    static std::string refusal();

protected:
    ~MatchEnergy() = default;
};
