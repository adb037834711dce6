/*
 * Paints the pieces that several board drawings share, straight onto the canvas and without
 * keeping any state. Sizes follow from the radius or rectangle given, so the same code serves any
 * scale.
 */
#include "game/table/rulebook/views/flat_board.h"
#include "game/ludo/rules/player_palette.h"
#include <glm/gtc/constants.hpp>

void flat_board::box(Canvas& canvas, const Rect& rect, float radius, Color fill, Color line, float line_width)
{
    StyleBox style = StyleBox::flat(fill, std::round(radius));
    style.border = Sides::all(line_width);
    style.border_color = line;
    canvas.box(style, rect);
}

// Painted from the bottom up: shadow, body, edge, inner disc, highlight. The edge keeps a width of
// 1.5 on tiny pawns.
void flat_board::pawn(Canvas& canvas, Vec2 center, float radius, int seat)
{
    const PlayerPalette& palette = PlayerPalette::shared();
    canvas.disc(center + Vec2(0, 0.12f * radius), radius, {0, 0, 0, 0.28f});
    canvas.disc(center, radius, palette.main(seat));
    canvas.ring(center, radius, std::max(0.14f * radius, 1.5f), palette.dark(seat));
    canvas.disc(center, 0.45f * radius, palette.light(seat));
    canvas.disc(center - radius * Vec2(0.3f, 0.35f), 0.18f * radius, {1, 1, 1, 0.55f});
}

void flat_board::finish(Canvas& canvas, Vec2 center, float radius)
{
    constexpr int POINTS = 13;
    constexpr float QUARTER = glm::half_pi<float>();
    // One unit larger than the sectors, so that a thin outline remains around them.
    canvas.disc(center, radius + 1, CELL_LINE);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        // Each sector is a fan from the centre. Seat 0 runs from 45° to 135°, which points down
        // because y grows downwards.
        std::vector<Vec2> sector{center};
        for (int i = 0; i < POINTS; i++) {
            // Seat 0 has the near side, the others follow clockwise.
            const float angle = QUARTER * (float(seat) + 0.5f + float(i) / float(POINTS - 1));
            sector.push_back(center + radius * Vec2(std::cos(angle), std::sin(angle)));
        }
        canvas.polygon(sector, PlayerPalette::shared().main(seat));
    }
}

// Slots 0 and 1 are the upper pair, 2 and 3 the lower pair; even slots are on the left.
Vec2 flat_board::socket(const Rect& rect, int slot)
{
    return rect.position + rect.size * Vec2(slot % 2 ? 0.7f : 0.3f, slot < 2 ? 0.3f : 0.7f);
}
