#pragma once
#include "engine/ui/control.h"

class PawnController;

/// Says over each frozen pawn that it is.
class FrozenBadges : public Control {
public:
    FrozenBadges();
    /// To be set before its first use.
    Weak<PawnController> pawns;
    void show_frozen(const std::vector<int>& pawn_ids);
    int count() const { return int(_badges.size()); }

private:
    void ready() override;
    void _follow_board();
    Control& _make();

    std::map<int, Control*> _badges; ///< by pawn
};
