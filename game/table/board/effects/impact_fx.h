#pragma once
#include "engine/world/node3d.h"

/// Something heavy hits the board: dust all around, and stars.
void show_impact(Node* parent, Vec3 place, double speed = 1);
