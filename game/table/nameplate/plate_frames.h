#pragma once
#include "engine/ui/draw/style_box.h"
#include <optional>
#include <string_view>

/// Returns a frame for name plates of any size. It is drawn along the plate's edge, never below the name. Returns
/// nothing if there is no such frame.
std::optional<StyleBox> plate_frame(std::string_view id);
