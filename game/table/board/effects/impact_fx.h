#pragma once
#include "engine/world/node3d.h"

/// Shows dust and stars where something heavy hits the board. `speed` is a factor for the animation's speed.
void show_impact(Node* parent, Vec3 place, double speed = 1);
