#include "engine/world/render/whole_picture.h"
#include "engine/base/geometry.h"
#include "engine/gpu/vertex_array.h"

namespace {

/// One triangle that extends beyond the picture. Two triangles would draw the pixels along their common edge twice.
struct Triangle {
    VertexArray array{{sizeof(Vec2), {{0, 2, NumberFormat::FLOAT, 0}}}};

    Triangle()
    {
        constexpr Vec2 CORNERS[] = {{-1, -1}, {3, -1}, {-1, 3}};
        constexpr std::uint16_t INDICES[] = {0, 1, 2};
        array.set_vertices<Vec2>(CORNERS);
        array.set_indices(std::span<const std::uint16_t>(INDICES));
    }
};

}

void fill_picture()
{
    static Triangle triangle;
    triangle.array.draw(0, 3);
}
