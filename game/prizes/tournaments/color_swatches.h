#pragma once
#include "engine/ui/containers.h"

class Button;

/// Lets the player choose one of the colours that a tournament can have.
class ColorSwatches : public Flow {
public:
    static constexpr float SIDE = 44, RING = 4;

    ColorSwatches();
    /// The colour's index in `CommunityTournaments::THEME_COLORS`.
    int chosen() const { return _chosen; }
    void choose(int index);

    Signal<int> changed;

private:
    std::vector<Button*> _swatches;
    int _chosen = 0;
};
