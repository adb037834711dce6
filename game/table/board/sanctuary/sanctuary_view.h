#pragma once
#include "engine/world/node3d.h"

/// The places of pawns in the sanctuary. Puts a pedestal in the seat's colours under each place.
class SanctuaryView : public Node3D {
public:
    /// How far a pawn's foot stands above the foot of its pedestal.
    static constexpr float SINK_Y = 0.006f;

private:
    void enter() override;
};
