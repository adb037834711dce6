#pragma once
#include "engine/ui/draw/canvas.h"

/// A square photo as it stands for a player: the disc cut out of it. `grey` takes its colours away, up to 1.
void draw_photo_disc(
    Canvas& canvas, const Rect& place, std::shared_ptr<Texture> photo, double grey = 0, double opacity = 1);
