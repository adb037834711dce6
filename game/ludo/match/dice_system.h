#pragma once
#include "engine/base/random.h"
#include "engine/scene/node.h"
#include "game/ludo/rules/few.h"

/// Rolls the dice of matches that are decided on this device.
class DiceSystem : public Node {
public:
    /// Returns one or two values from 1 to 6.
    DieValues roll(int count = 2);
    /// Makes the sequence of rolls reproducible.
    void set_seed_value(std::uint64_t seed) { _random.set_seed(seed); }

    // Sets the values of the next roll. A single value is only used for a roll of one die.
    void set_forced_pair(int a, int b) { _forced_pair = {a, b}; }
    void set_forced_value(int value) { _forced_pair = {value, NOT_FORCED}; }
    void clear_forced_pair() { _forced_pair = {NOT_FORCED, NOT_FORCED}; }
    /// -1 for values that are not set.
    const std::array<int, 2>& forced_pair() const { return _forced_pair; }
    bool has_forced_pair() const { return _forced_pair[0] != NOT_FORCED && _forced_pair[1] != NOT_FORCED; }

private:
    static constexpr int NOT_FORCED = -1;

    Random _random = Random::from_entropy();
    std::array<int, 2> _forced_pair{NOT_FORCED, NOT_FORCED};
};
