#pragma once
#include "engine/world/render/draw_list.h"

/// How far things may be drawn beyond their bounds, in pixels: outlines, soft edges of shadows.
inline constexpr float OUTLINE = 16;

/// Returns the part of a picture of `size` pixels that differs between two lists, in whole pixels and including
/// shadows. Returns nullopt if the difference may be anywhere, for example because the camera has moved.
std::optional<Rect> changed_part(const DrawList& before, const DrawList& now, Vec2 size);
