#pragma once
#include "engine/world/render/draw_list.h"
#include "engine/world/render/surface_program.h"

/// Draws the sky wherever there is nothing in front of it. One instance serves all worlds.
class Sky {
public:
    static Sky& shared();
    /// `part` of the picture, in pixels.
    void draw(const DrawList& list, const Rect& part);

private:
    Sky();

    Shader _shader;
};
