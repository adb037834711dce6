#pragma once
#include "engine/ui/control.h"

class PawnController;

/// Shows a badge above each frozen pawn.
class FrozenBadges : public Control {
public:
    FrozenBadges();
    /// Must be set before the first use.
    Weak<PawnController> pawns;
    void show_frozen(const std::vector<int>& pawn_ids);
    int count() const { return int(_badges.size()); }

private:
    void ready() override;
    void _follow_board();
    Control& _make();

    std::map<int, Control*> _badges; ///< by pawn id
};
