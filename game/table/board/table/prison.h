#pragma once
#include "engine/world/meshes/mesh.h"
#include "engine/world/space.h"

/// A pit under an iron cage in the outer corner of a yard: there a seat holds the pawns that it has captured. It is
/// deep enough for them to hide nothing that lies behind.
namespace prison {

/// What it takes of the yard, along both edges.
inline constexpr float SIZE = 0.41f;

/// Around its own middle. Its seat sees the bars upright.
std::shared_ptr<Mesh> mesh();

/// Where one of this many captives stands, from the prison's middle. The more there are, the closer they stand.
Vec3 place_of(int slot, int count);
/// How large each of them is.
float pawn_size(int count);

}
