#pragma once
#include "engine/ui/containers.h"

class Button;

/// The colours that a tournament can have, side by side; one of them is chosen.
class ColorSwatches : public Flow {
public:
    static constexpr float SIDE = 44, RING = 4;

    ColorSwatches();
    /// Its place in `CommunityTournaments::THEME_COLORS`.
    int chosen() const { return _chosen; }
    void choose(int index);

    Signal<int> changed;

private:
    std::vector<Button*> _swatches;
    int _chosen = 0;
};
