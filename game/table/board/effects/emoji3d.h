#pragma once
#include "engine/world/sprite3d.h"

/// Adds an emoji, `height` world units tall, to an object on the board. It faces the camera, and no object hides it. Of
/// several such pictures, the one with the highest `priority` is in front. The caller moves it above the object.
Text3D& add_emoji(Node& parent, std::string_view name, const std::string& emoji, float height, int priority);
