#pragma once
#include "engine/ui/draw/style_box.h"
#include <optional>
#include <string_view>

/// A frame around a name plate, drawn along its edge at whatever size; nothing lies under the name. Nothing when nobody
/// has drawn that one.
std::optional<StyleBox> plate_frame(std::string_view id);
