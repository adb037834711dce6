#pragma once
#include "engine/images/image.h"

/// Turns a picture of a flag, of any size, into the one shown next to names: with rounded corners, and with a faint
/// light line along the edge, so that white flags have a visible border.
Image flag_picture(const Image& drawing);
