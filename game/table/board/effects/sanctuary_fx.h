#pragma once
#include "engine/world/node3d.h"

/// Confetti for a seat that has brought all its pawns home.
void throw_confetti(Node* parent, Vec3 place, int seat);
