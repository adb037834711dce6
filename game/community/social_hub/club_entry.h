#pragma once
#include "engine/base/signal.h"
#include <memory>

class Control;

/// The player's club. Provided by the room for clubs; without it there are none.
class ClubEntry {
public:
    /// The row that leads there: his club, the one that he has asked to join, or an offer to found one. Nothing while
    /// that is not known.
    virtual std::unique_ptr<Control> make_row() = 0;
    Signal<> club_updated;

protected:
    ~ClubEntry() = default;
};
