#pragma once
#include "engine/base/random.h"
#include "engine/scene/node.h"
#include "game/ludo/rules/few.h"

/// The dice of every roll that is decided on this device.
class DiceSystem : public Node {
public:
    /// One value or two, 1 to 6 each.
    DieValues roll(int count = 2);
    /// For a sequence that can be repeated.
    void set_seed_value(std::uint64_t seed) { _random.set_seed(seed); }

    // A staged roll, used once. A single value serves only a roll of one die.
    void set_forced_pair(int a, int b) { _forced_pair = {a, b}; }
    void set_forced_value(int value) { _forced_pair = {value, NOT_FORCED}; }
    void clear_forced_pair() { _forced_pair = {NOT_FORCED, NOT_FORCED}; }
    /// -1 where nothing is staged.
    const std::array<int, 2>& forced_pair() const { return _forced_pair; }
    bool has_forced_pair() const { return _forced_pair[0] != NOT_FORCED && _forced_pair[1] != NOT_FORCED; }

private:
    static constexpr int NOT_FORCED = -1;

    Random _random = Random::from_entropy();
    std::array<int, 2> _forced_pair{NOT_FORCED, NOT_FORCED};
};
