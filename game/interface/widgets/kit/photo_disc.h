#pragma once
#include "engine/ui/draw/canvas.h"

/// Draws a player's square photo as a disc. `grey` removes its colours, from 0 (none) to 1 (all).
void draw_photo_disc(
    Canvas& canvas, const Rect& place, std::shared_ptr<Texture> photo, double grey = 0, double opacity = 1);
