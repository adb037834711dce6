/*
 * Draws a club emblem in layers, each covering the one before: the filled outline, its border, an
 * inner ring for medallions, and the symbol with a rim where the colours are too alike. The
 * outlines are built around a unit circle with y pointing down, and draw() scales and moves them
 * to the middle of the control. Everything is worked out again from the stored emblem on each
 * draw, so set_emblem() only has to store the new one and ask for a redraw.
 */
#include "game/community/clubs/club_emblem_view.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/ink.h"
#include <glm/gtc/constants.hpp>

static constexpr float TURN = glm::two_pi<float>();

ClubEmblemView::ClubEmblemView(float size_dp, const ClubEmblem& emblem) : _emblem(emblem)
{
    set_pointer_mode(PointerMode::IGNORE);
    set_size_dp(size_dp);
}

void ClubEmblemView::set_emblem(const ClubEmblem& emblem)
{
    _emblem = emblem;
    queue_redraw();
}

// ---------------------------------------------------------------------------------------------------------------------
// Shapes, on a circle with a radius of 1

static std::vector<Vec2> _regular(int corners, float rotation = 0)
{
    // The first corner lies to the right of the centre, turned by the rotation. It isn't repeated
    // at the end, as the polyline is told to close itself.
    std::vector<Vec2> points;
    for (int i = 0; i < corners; i++) {
        const float angle = rotation + TURN * float(i) / float(corners);
        points.emplace_back(std::cos(angle), std::sin(angle));
    }
    return points;
}

static std::vector<Vec2> _rounded_square()
{
    // The flat sides lie at 0.64 + 0.28 = 0.92. The rounded corners reach about 1.19 along the
    // diagonals, outside the unit circle but still within the square control.
    constexpr float RADIUS = 0.28f, TO_CORNER = 0.64f;
    constexpr int STEPS = 6;
    constexpr Vec2 CORNERS[] = {{1, -1}, {1, 1}, {-1, 1}, {-1, -1}};
    std::vector<Vec2> points;
    for (int corner = 0; corner < 4; corner++)
        for (int i = 0; i <= STEPS; i++) {
            // Each corner gets a quarter turn that begins where the previous one ended: corner 0
            // (top right) goes from -90° to 0°, corner 1 from 0° to 90°. CORNERS must keep this
            // order, or the outline would cross itself.
            const float angle = TURN / 4 * (float(corner - 1) + float(i) / STEPS);
            points.push_back(TO_CORNER * CORNERS[corner] + RADIUS * Vec2(std::cos(angle), std::sin(angle)));
        }
    return points;
}

static std::vector<Vec2> _shield()
{
    constexpr Vec2 SHOULDER{0.84f, -0.12f}, BELLY{0.798f, 0.62f}, TIP{0, 1};
    constexpr int STEPS = 10;
    std::vector<Vec2> points{{-0.84f, -0.92f}, {0.84f, -0.92f}, SHOULDER};
    for (int i = 1; i <= STEPS; i++) {
        const float t = float(i) / STEPS;
        // A quadratic curve from SHOULDER to TIP that BELLY pulls outwards. Halfway, at t = 0.5,
        // it passes through (0.609, 0.53). The loop starts at 1 because SHOULDER is already in the
        // list.
        points.push_back(glm::mix(glm::mix(SHOULDER, BELLY, t), glm::mix(BELLY, TIP, t), t));
    }
    // Mirrors the right side from the bottom up, so that the outline continues in one direction.
    // Of the 13 points, 11 down to 2 are copied; the tip lies on the axis, and the two top corners
    // are both there already.
    for (std::size_t i = points.size() - 1; i-- > 2;)
        points.emplace_back(-points[i].x, points[i].y);
    return points;
}

static std::vector<Vec2> _outline_of(int shape)
{
    switch (shape) {
    case ClubEmblem::SQUARE:
        return _rounded_square();
    case ClubEmblem::SHIELD:
        return _shield();
    case ClubEmblem::HEXAGON:
        return _regular(6);
    case ClubEmblem::DIAMOND:
        return _regular(4, -TURN / 4);
    case ClubEmblem::OCTAGON:
        // A sixteenth of a turn puts flat sides, not corners, at the top, bottom, left and right.
        return _regular(8, TURN / 16);
    case ClubEmblem::POINT:
        return {{-0.86f, -0.7f}, {0.86f, -0.7f}, {0.86f, 0.15f}, {0, 1}, {-0.86f, 0.15f}};
    default:
        // 40 corners pass for a circle. Medallions end up here too, and get their inner ring in
        // draw().
        return _regular(40);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// The symbol

/// Returns the contrast of two colours, from 1 to 21. As it only depends on brightness, it also applies to colour-blind
/// players.
static float _contrast(Color one, Color other)
{
    const auto light = [](Color color) { // converts to linear light
        // The 0.05 keeps the division finite for black and sets the range: white on black gives
        // 1.05 / 0.05 = 21.
        return Color{std::pow(color.r, 2.2f), std::pow(color.g, 2.2f), std::pow(color.b, 2.2f)}.luminance() + 0.05f;
    };
    return std::max(light(one), light(other)) / std::min(light(one), light(other));
}

/// Returns the colour of a rim that makes the symbol stand out from its ground. It is transparent if no rim is needed.
static Color _rim_between(Color fill, Color symbol)
{
    constexpr float ENOUGH = 2.6f;
    const Color dark = fill.darkened(0.75f), bright = ink::WHITE;
    // A rim touches both colours, so its weaker contrast counts. A dark rim with contrasts of 3
    // and 5 scores 3 and beats a bright one with 6 and 1.5, which scores 1.5.
    const auto stands_out = [&](Color rim) { return std::min(_contrast(rim, fill), _contrast(rim, symbol)); };
    if (_contrast(fill, symbol) >= ENOUGH)
        return ink::WHITE.with_alpha(0);
    return stands_out(dark) > stands_out(bright) ? dark : bright;
}

static void _draw_symbol(Canvas& canvas, const Icon& icon, const Rect& place, Color ink, Color rim)
{
    constexpr float RIM_RATIO = 0.07f; // relative to the symbol's side
    const int copies = place.size.x > 32 ? 96 : 24; // with fewer copies, the tips of stars look frayed
    // The rim consists of copies of the icon, shifted in a circle by 7% of its width. The symbol
    // has to be drawn after them, as they also cover its inside. A transparent rim skips the loop.
    for (int i = 0; i < copies && rim.a > 0; i++) {
        const float angle = TURN * float(i) / float(copies);
        const Vec2 aside = place.size.x * RIM_RATIO * Vec2(std::cos(angle), std::sin(angle));
        icon.draw(canvas, {place.position + aside, place.size}, rim);
    }
    icon.draw(canvas, place, ink);
}

void ClubEmblemView::draw(Canvas& canvas)
{
    const float side = std::min(size().x, size().y);
    if (side <= 1)
        return;
    const Vec2 center = size() / 2.f;
    const Color fill = ClubEmblem::color_of(_emblem.c1), ink = ClubEmblem::color_of(_emblem.c2);
    // Half of the line is taken off the radius because the border is centred on the edge. With a
    // side of 100, the line is 4.5 and the radius 47.75, so a round border ends exactly at 50.
    const float line = std::max(1.5f, side * OUTLINE_RATIO), radius = side / 2 - line / 2;
    const auto placed = [&](std::vector<Vec2> points, float scale) {
        for (Vec2& point : points)
            point = center + point * scale;
        return points;
    };
    const std::vector<Vec2> edge = placed(_outline_of(_emblem.shape), radius);
    canvas.polygon(edge, fill);
    canvas.polyline(edge, line, fill.darkened(0.45f), true);
    if (_emblem.shape == ClubEmblem::MEDALLION)
        canvas.polyline(placed(_regular(40), radius * 0.82f), std::max(1.f, line * 0.7f), ink.with_alpha(0.55f), true);

    // These shapes narrow towards the bottom, so the symbol moves up a little to where they are
    // wider.
    const bool is_pointed = _emblem.shape == ClubEmblem::SHIELD || _emblem.shape == ClubEmblem::POINT;
    const Vec2 symbol(side * SYMBOL_RATIO);
    const Rect place{center - symbol / 2.f - Vec2(0, is_pointed ? side * 0.04f : 0), symbol};
    _draw_symbol(canvas, IconCatalog::get_icon(ClubEmblem::SYMBOLS[std::size_t(_emblem.symbol)]), place, ink,
        _rim_between(fill, ink));
}
