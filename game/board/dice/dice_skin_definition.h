#pragma once
#include "engine/base/geometry.h"

/// How a player's dice look.
struct DiceSkinDefinition {
    Color body_color{0.98f, 0.97f, 0.93f};
    Color pip_color{0.09f, 0.09f, 0.12f};
    Color outline_color{0.05f, 0.05f, 0.08f};
};
