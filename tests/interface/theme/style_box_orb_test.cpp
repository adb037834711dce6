/*
 * Draws the round theme box and counts the meshes it leaves in a fresh Drawing, then measures the
 * points of its contour.
 */
#include "engine/ui/draw/drawing.h"
#include "game/interface/theme/style_box_orb.h"
#include <glm/geometric.hpp>
#include <gtest/gtest.h>

static std::size_t _layers(const StyleBoxOrb& orb, const Rect& rect)
{
    Drawing drawing;
    Canvas canvas(drawing);
    orb.draw(canvas, rect);
    return drawing.meshes.size();
}

TEST(StyleBoxOrb, ShowsItsEdgeOnlyWhileRaised)
{
    const Rect square{{0, 0}, {40, 40}};
    StyleBoxOrb orb;
    EXPECT_EQ(_layers(orb, square), 6u); // shadow, two outlines, lip, face, rim
    // A box only 1 wide draws nothing, not even its shadow.
    EXPECT_EQ(_layers(orb, {{}, {1, 40}}), 0u);
    orb.sink = 2.7f;
    EXPECT_EQ(_layers(orb, square), 6u);
    // Between 2.7 and 2.8 the box has sunk far enough to lose two of its six layers.
    orb.sink = 2.8f;
    EXPECT_EQ(_layers(orb, square), 4u);
    orb.rim_width = 0;
    orb.shadow_color.a = 0;
    EXPECT_EQ(_layers(orb, square), 2u);
}

TEST(StyleBoxOrb, IsACircleInASquareAndAPillElsewhere)
{
    const auto circle = StyleBoxOrb::contour({{0, 0}, {40, 40}}, 2);
    // Half of 40 plus the growth of 2 gives the radius of 22 that every point must have.
    EXPECT_EQ(circle.size(), 68u);
    for (const Vec2& point : circle)
        EXPECT_NEAR(glm::distance(point, {20, 20}), 22, 1e-3);
    const auto pill = StyleBoxOrb::contour({{0, 0}, {80, 40}}, 0);
    // The ends have radius 20, so the straight edges run from x = 20 to x = 60. The contour starts
    // at (60, 0) and stops 40 away from there.
    EXPECT_NEAR(glm::distance(pill.front(), {60, 0}), 0, 1e-3);
    EXPECT_NEAR(glm::distance(pill.front(), pill.back()), 40, 1e-3);
}
