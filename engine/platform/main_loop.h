#pragma once
#include "engine/platform/device.h"
#include "engine/scene/tree.h"

/// Runs the game until `device.quit` is called. There are only frames while something moves or happens. Connect to
/// `tree.drawing` to draw. The frame is shown after the tasks that wait for `tree.drawn` have run, unless the window is
/// hidden.
void run(Tree& tree, Device& device);
