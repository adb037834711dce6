#pragma once
#include "engine/world/meshes/mesh.h"
#include "engine/world/space.h"

/// A pit below an iron cage in the outer corner of a yard, where a seat holds the pawns that it has captured. It is so
/// deep that they hide nothing behind them.
namespace prison {

/// The length of the prison's sides, in board units.
inline constexpr float SIZE = 0.41f;

/// The origin is the prison's middle. The prison's seat sees the bars upright.
std::shared_ptr<Mesh> mesh();

/// Returns where one of `count` captives stands, relative to the prison's middle. The more there are, the closer they
/// stand.
Vec3 place_of(int slot, int count);
/// Returns the scale of each of `count` captives.
float pawn_size(int count);

}
