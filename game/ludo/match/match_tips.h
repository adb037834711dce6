#pragma once
#include "engine/base/signal.h"
#include <string_view>

/// The tips that teach the rules while they are met. Provided by their own room; whoever would say the same at that
/// moment leaves it to them.
class MatchTips {
public:
    /// That tip is on screen or comes next, "capture_tip" for one.
    virtual bool is_showing(std::string_view concept_id) const = 0;
    /// The same for whichever tip tells why a pawn can't move, by the reason that the rules give.
    virtual bool explains(std::string_view reason) const = 0;
    /// How far a tip in the upper half of the screen reaches down: notices stand below it. 0 when there is none.
    virtual float lower_edge() const = 0;
    Signal<> lower_edge_changed;

protected:
    ~MatchTips() = default;
};
