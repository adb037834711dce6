#pragma once
#include "engine/gpu/vertex_array.h"
#include "engine/world/render/draw_list.h"
#include "engine/world/render/surface_program.h"

/// Paints the sky wherever nothing stands before it. One does for all worlds.
class Sky {
public:
    static Sky& shared();
    void draw(const DrawList& list);

private:
    Sky();

    Shader _shader;
    VertexArray _all; ///< one triangle over the whole picture
};

/// That triangle, for whoever else fills pictures: corners from −1 to 3.
void fill_with_triangle(VertexArray& array);
extern const VertexLayout TRIANGLE_LAYOUT;
