#pragma once
#include "engine/base/signal.h"
#include <string_view>

/// The tips that explain a rule when the player first meets it. Their module provides them as a service. Other messages
/// that say the same are left out while the tip is shown.
class MatchTips {
public:
    /// True if the tip, such as "capture_tip", is on screen or comes next.
    virtual bool is_showing(std::string_view concept_id) const = 0;
    /// Like is_showing(), for the tip that explains why a pawn can't move. `reason` is a code of the rules.
    virtual bool explains(std::string_view reason) const = 0;
    /// Returns the lower edge of a tip in the upper half of the screen, or 0 without one. Notices are placed below it.
    virtual float lower_edge() const = 0;
    Signal<> lower_edge_changed;

protected:
    ~MatchTips() = default;
};
