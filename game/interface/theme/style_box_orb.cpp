/*
 * Paints a capsule from layers of triangles, whose soft edges and gradients come from the colours
 * at their vertices. contour() supplies closed lines with a constant number of points, which lets
 * _add_ribbon() join two of them point by point. draw() stacks the layers from back to front:
 * shadow, outline, lip, face, rim.
 */
#include "game/interface/theme/style_box_orb.h"
#include "engine/ui/draw/canvas.h"
#include <numbers>

std::vector<Vec2> StyleBoxOrb::contour(const Rect& rect, float grow)
{
    const float round = std::min(rect.size.x, rect.size.y) / 2;
    const float radius = std::max(round + grow, 0.05f);
    // Half the length of the straight part: a rectangle of 100 × 40 gives a round of 20 and (30,
    // 0) here.
    const Vec2 straight = glm::max(rect.size * 0.5f - round, Vec2(0));
    constexpr Vec2 CORNERS[] = {{1, -1}, {1, 1}, {-1, 1}, {-1, -1}};
    std::vector<Vec2> points;
    for (int corner = 0; corner < 4; corner++)
        for (int i = 0; i <= SEGMENTS_PER_CORNER; i++) {
            // Arc 0 runs from -90° to 0°, which is from top to right as y points down. Both ends
            // are included, so the four arcs give 4 × 17 = 68 points.
            const float angle = float(std::numbers::pi / 2) * (float(corner - 1) + float(i) / SEGMENTS_PER_CORNER);
            points.push_back(
                rect.center() + CORNERS[corner] * straight + radius * Vec2(std::cos(angle), std::sin(angle)));
        }
    return points;
}

namespace {

/// A gradient from one colour to another between two heights.
struct Slope {
    Color top, bottom;
    float from = 0, to = 0;
    Color at(float y) const
    {
        // Equal heights mean a plain colour; the test also avoids a division by zero.
        return to == from ? top : top.mixed(bottom, std::clamp((y - from) / (to - from), 0.f, 1.f));
    }
};

}

/// Fills the area between two closed lines with the same number of points.
static void _add_ribbon(std::vector<std::uint16_t>& indices, int inner, int outer, int count)
{
    for (int i = 0; i < count; i++) {
        const int next = (i + 1) % count;
        for (int index : {inner + i, outer + i, outer + next, inner + i, outer + next, inner + next})
            indices.push_back(std::uint16_t(index));
    }
}

/// A filled capsule whose edge fades out over the width `feather`.
static void _soft_layer(Canvas& canvas, const Rect& rect, float grow, float feather, const Slope& color)
{
    // Vertex 0 is the centre, 1 to count are the inner line, and the outer line follows from 1 +
    // count.
    std::vector<CanvasVertex> vertices{{rect.center(), {}, color.at(rect.center().y)}};
    const auto inner = StyleBoxOrb::contour(rect, grow - feather / 2);
    for (Vec2 point : inner)
        vertices.push_back({point, {}, color.at(point.y)});
    for (Vec2 point : StyleBoxOrb::contour(rect, grow + feather / 2))
        vertices.push_back({point, {}, color.at(point.y).with_alpha(0)});
    const int count = int(inner.size());
    std::vector<std::uint16_t> indices;
    for (int i = 0; i < count; i++)
        for (int index : {0, 1 + i, 1 + (i + 1) % count})
            indices.push_back(std::uint16_t(index));
    _add_ribbon(indices, 1, 1 + count, count);
    canvas.triangles(vertices, indices);
}

/// A highlight just inside the edge, brightest at the top and gone before the lower third.
static void _rim(Canvas& canvas, const Rect& face, const StyleBoxOrb& orb)
{
    std::vector<CanvasVertex> vertices;
    const auto edge = StyleBoxOrb::contour(face, -0.6f);
    for (Vec2 point : edge) {
        // A face 50 high loses its rim at 31; halfway there, at 15.5, 1 - t * t still leaves 0.75
        // of the opacity.
        const float t = std::clamp((point.y - face.position.y) / (0.62f * face.size.y), 0.f, 1.f);
        vertices.push_back({point, {}, orb.rim_color.with_alpha(orb.rim_color.a * (1 - t * t))});
    }
    for (Vec2 point : StyleBoxOrb::contour(face, -0.6f - orb.rim_width))
        vertices.push_back({point, {}, orb.rim_color.with_alpha(0)});
    std::vector<std::uint16_t> indices;
    _add_ribbon(indices, 0, int(edge.size()), int(edge.size()));
    canvas.triangles(vertices, indices);
}

void StyleBoxOrb::draw(Canvas& canvas, const Rect& rect) const
{
    if (rect.size.x <= 1 || rect.size.y <= 1)
        return;
    const Rect lip{rect.position + Vec2(0, lip_depth), rect.size};
    const Rect face{rect.position + Vec2(0, sink), rect.size};
    // With the default lip_depth of 3, a sink of 3 brings the face level with the lip, which is
    // then left out.
    const bool shows_lip = lip_depth - sink > 0.25f;
    const auto even = [](Color color) { return Slope{color, color}; };
    const auto sloped = [](Color top, Color bottom, const Rect& over) {
        return Slope{top, bottom, over.position.y, over.end().y};
    };

    // With a blur of 8, the shadow fades from 6 inside the edge of the shifted lip to 2 outside
    // it.
    if (shadow_color.a > 0)
        _soft_layer(
            canvas, {lip.position + shadow_offset, lip.size}, -shadow_blur / 4, shadow_blur, even(shadow_color));
    if (outline_color.a > 0) {
        if (shows_lip)
            _soft_layer(canvas, lip, 1, 1, even(outline_color));
        _soft_layer(canvas, face, 1, 1, even(outline_color));
    }
    if (shows_lip)
        _soft_layer(canvas, lip, 0, 1, sloped(lip_color.lightened(0.08f), lip_color.darkened(0.08f), lip));
    _soft_layer(canvas, face, 0, 1, sloped(face_top, face_bottom, face));
    if (rim_color.a > 0 && rim_width > 0)
        _rim(canvas, face, *this);
}

StyleBox StyleBoxOrb::box() const
{
    StyleBox box;
    // The closure owns a copy of the orb, so the box may outlive the orb, and later changes to the
    // orb don't reach it.
    box.paint = [orb = *this](Canvas& canvas, const Rect& rect) { orb.draw(canvas, rect); };
    return box;
}
