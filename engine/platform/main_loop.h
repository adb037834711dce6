#pragma once
#include "engine/platform/device.h"
#include "engine/scene/tree.h"

/// Runs the game until it wants to quit: frame after frame while something moves, none while all is still. Whoever
/// draws listens to `tree.drawing`; the picture is shown after those who waited for it, unless the window is hidden.
void run(Tree& tree, Device& device);
