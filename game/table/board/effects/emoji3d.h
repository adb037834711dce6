#pragma once
#include "engine/world/sprite3d.h"

/// Adds an emoji of this height above an object on the board. It faces the camera, and nothing hides it.
Text3D& add_emoji(Node& parent, std::string_view name, const std::string& emoji, float height, int priority);
