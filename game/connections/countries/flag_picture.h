#pragma once
#include "engine/images/image.h"

/// A flag as it stands beside names: its corners are rounded, and a faint light runs along its edge, so that a white
/// one ends somewhere. Takes a picture of any size.
Image flag_picture(const Image& drawing);
