#pragma once
#include "engine/base/geometry.h"
#include <vector>

/// The sign by which a seat is known without its colour: a drop, a clover leaf, a heart, a sun. As an outline about 2
/// across, upright when seen from the seat's side.
std::vector<Vec2> seat_sign(int seat);
/// The star of safe cells, its tips 1 away from the middle.
std::vector<Vec2> star_outline(int tips, float notch);
