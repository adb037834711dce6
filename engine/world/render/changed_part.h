#pragma once
#include "engine/world/render/draw_list.h"

/// How far things may be drawn beyond their measures, in pixels: outlines, soft edges of shadows.
inline constexpr float OUTLINE = 16;

/// Where a picture of `size` pixels changes from one list to the next: in whole pixels, with the shadows that go along.
/// Nothing when it may be everywhere, as when the camera moves.
std::optional<Rect> changed_part(const DrawList& before, const DrawList& now, Vec2 size);
