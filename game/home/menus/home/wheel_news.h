#pragma once
#include "engine/base/signal.h"
#include <string>
#include <vector>

/// News from the wheel of fortune for the home screen. The wheel's module provides them as a service, if it exists.
class WheelNews {
public:
    virtual bool has_free_spin_available() const = 0;
    /// Returns the ids of the prizes that the player has won but not seen yet.
    virtual std::vector<std::string> unrevealed_transactions() const = 0;

    Signal<> state_changed;
    Signal<> unrevealed_changed;

protected:
    ~WheelNews() = default;
};
