#pragma once
#include "engine/base/flow.h"
#include "engine/world/mesh_instance.h"
#include "engine/world/sprite3d.h"

/// A light in the yard of the seat whose turn it is. It sinks when the turn ends, and rises at the next seat.
///
/// It moves for a while and then rests, so that a waiting match costs nothing.
class TurnIndicator : public Node3D {
public:
    TurnIndicator();

private:
    void ready() override;
    void _show_for(int seat);
    void _stand_at(int seat);
    Task<> _pass_to(int seat);
    void _float();

    Text3D& _flag; ///< points down at the yard
    MeshInstance& _glow;
    Generation _turns; ///< several turns can end before the board has shown the first
    Tween _floating;
    Tween _turning;
    Tween _passing;
};
