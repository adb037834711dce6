#pragma once
#include "engine/base/signal.h"
#include <memory>

class Control;

/// The player's club. Provided by the module for clubs; without it, there are none.
class ClubEntry {
public:
    /// Returns a row that leads to the player's club or to the one that they have asked to join, or that offers to
    /// create one. Returns null until this is known.
    virtual std::unique_ptr<Control> make_row() = 0;
    Signal<> club_updated;

protected:
    ~ClubEntry() = default;
};
