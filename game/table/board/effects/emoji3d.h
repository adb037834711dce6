#pragma once
#include "engine/world/sprite3d.h"

/// Hangs an emoji of that height over something on the board. It looks at the camera, and nothing hides it.
Text3D& add_emoji(Node& parent, std::string_view name, const std::string& emoji, float height, int priority);
