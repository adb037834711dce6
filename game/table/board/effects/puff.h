#pragma once
#include "engine/world/particles3d.h"

/// Starts particles at a position in the world. They are deleted once the last has disappeared. Returns null and shows
/// nothing if `parent` is not in the tree, or if the player wants no motion.
Particles3D* start_puff(Node* parent, Vec3 place, Particles3D::Recipe recipe);

/// Round, with a soft edge.
const std::shared_ptr<Material>& soft_dot();
