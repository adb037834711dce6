#pragma once
#include "engine/world/node3d.h"

/// The places of those who have come home: puts a pedestal in the seat's colours under each.
class SanctuaryView : public Node3D {
public:
    /// A pawn's foot stands that much above the foot of its pedestal.
    static constexpr float SINK_Y = 0.006f;

private:
    void enter() override;
};
