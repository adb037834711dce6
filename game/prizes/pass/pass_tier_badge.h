#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"

class Label;
class ProgressTrack;

/// Shows the player's current tier above the progress to the next one: a smaller `HexTierBadge` for wide screens.
/// Pressing it opens the pass.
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
