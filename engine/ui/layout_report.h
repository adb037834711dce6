#pragma once
#include "engine/ui/control.h"

/// What a layout pass has done, to be told when it is over: the game's code runs only then.
struct LayoutReport {
    std::vector<Weak<Control>> resized;
    std::vector<Weak<Control>> arranged;
    /// Somebody wants to know when their least size changes.
    std::vector<Weak<Control>> watched;
};
