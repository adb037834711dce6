#pragma once
#include "engine/world/particles3d.h"

/// Starts particles at a place of the world; they are gone when the last has. Nothing, and nothing to see, where
/// `parent` is not shown or the player wants no motion.
Particles3D* start_puff(Node* parent, Vec3 place, Particles3D::Recipe recipe);

/// Round and soft at its edge.
const std::shared_ptr<Material>& soft_dot();
