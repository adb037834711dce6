#pragma once
#include "engine/world/render/draw_list.h"

/// Where a picture of `size` pixels changes from one list to the next: in whole pixels, with the shadows that go along.
/// Nothing when it may be everywhere, as when the camera moves.
std::optional<Rect> changed_part(const DrawList& before, const DrawList& now, Vec2 size);
