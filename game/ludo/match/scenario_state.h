#pragma once
#include "engine/scene/node.h"
#include "game/ludo/rules/pawn.h"
#include <vector>

/// A position entered by hand.
struct Scenario {
    std::vector<Pawn> pawn_entries; ///< `player` is not set
    int active_player = 0;
};

/// Passes a position from the scenario editor to the next match, which starts from it once.
class ScenarioState : public Node {
public:
    void set_pending(std::vector<Pawn> pawn_entries, int active_player)
    {
        _pending = {std::move(pawn_entries), active_player};
    }
    bool has_pending() const { return _pending.has_value(); }
    Scenario consume() { return std::exchange(_pending, std::nullopt).value_or(Scenario()); }

private:
    std::optional<Scenario> _pending;
};
