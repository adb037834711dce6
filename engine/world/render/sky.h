#pragma once
#include "engine/world/render/draw_list.h"
#include "engine/world/render/surface_program.h"

/// Paints the sky wherever nothing stands before it. One does for all worlds.
class Sky {
public:
    static Sky& shared();
    void draw(const DrawList& list, const Rect& part);

private:
    Sky();

    Shader _shader;
};
