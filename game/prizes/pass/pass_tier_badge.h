#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"

class Label;
class ProgressTrack;

/// The tier that the player has reached over the way to the next one: a small `HexTierBadge`, for wide screens. A press
/// leads to the pass.
class PassTierBadge : public Button {
public:
    PassTierBadge();

private:
    void ready() override;
    void _refresh();

    Column& _column;
    Label& _tier;
    ProgressTrack& _bar;
};
