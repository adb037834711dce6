#pragma once
#include "engine/scene/node.h"

/// Draws a pawn's surface in a tiny picture that nobody sees, so that its shaders are ready when the match begins.
class PawnWarmUp : public Node {
protected:
    void ready() override;
};
