#pragma once
#include "engine/base/signal.h"
#include <string>
#include <vector>

/// What the wheel of fortune has for the player. Provided by its own room; without it the home screen tells nothing.
class WheelNews {
public:
    virtual bool has_free_spin_available() const = 0;
    /// The ids of what the player has won and not seen yet.
    virtual std::vector<std::string> unrevealed_transactions() const = 0;

    Signal<> state_changed;
    Signal<> unrevealed_changed;

protected:
    ~WheelNews() = default;
};
