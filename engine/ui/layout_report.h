#pragma once
#include "engine/ui/control.h"

/// Collects what a layout pass has changed. Signals are emitted after the pass, so that no game code runs during it.
struct LayoutReport {
    std::vector<Weak<Control>> resized;
    std::vector<Weak<Control>> arranged;
    /// Controls whose `minimum_size_changed` has listeners.
    std::vector<Weak<Control>> watched;
};
