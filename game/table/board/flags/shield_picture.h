#pragma once
#include "engine/images/image.h"

/// Draws a seat's shield: its colour, a light rim and its sign.
Image shield_picture(int seat);
