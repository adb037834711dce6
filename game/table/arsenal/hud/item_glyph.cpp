/*
 * Paints the icon of an item with simple shapes, designed in a square of 48 by 48 that is scaled
 * to the control. The item's definition gives an accent colour and an icon key, and the key picks
 * one of the painters in the table, then a catalog icon, then a plain disc. The painters draw
 * through a pen that turns colours grey for a dimmed icon, so they needn't know about dimming.
 * They paint from back to front, as later shapes cover earlier ones. The setters only store a
 * value and ask for a redraw.
 */
#include "game/table/arsenal/hud/item_glyph.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/ink.h"
#include "game/ludo/arsenal_rules/item_catalog.h"
#include <glm/gtc/constants.hpp>

using Points = std::vector<Vec2>;

static constexpr Color BODY{0.152941f, 0.207843f, 0.478431f};
static constexpr Color GREY{0.62f, 0.64f, 0.7f};
static constexpr Color GOLD{1, 0.886f, 0.478f}, GIFT_GOLD = ink::GOLD, ORANGE{1, 0.7f, 0.28f};

static constexpr float SIDE = 48; ///< side of the square for which all icons are designed
static constexpr float PI = glm::pi<float>();

namespace {

/// Draws with round ends and corners. A dimmed icon is drawn in grey.
class Pen {
public:
    // Keeps a reference to the canvas, so a pen must not outlive the draw call it was made for.
    Pen(Canvas& canvas, bool is_dimmed) : _canvas(canvas), _is_dimmed(is_dimmed) { }

    void disc(Vec2 center, float radius, Color color) { _canvas.disc(center, radius, _shown(color)); }
    // Needs at least one point, as the round ends are discs at the first and the last one.
    void stroke(const Points& points, float width, Color color)
    {
        _canvas.polyline(points, width, _shown(color));
        disc(points.front(), width / 2, color);
        disc(points.back(), width / 2, color);
    }
    void outlined_stroke(const Points& points, float outer, float inner, Color color)
    {
        // The dark stroke goes first and shows only where the inner one doesn't cover it: widths
        // of 11 and 5.5 leave a rim of 2.75 on each side.
        stroke(points, outer, ink::DARK);
        stroke(points, inner, color);
    }
    /// Draws each segment by itself, so that sharp bends stay round.
    void segments(const Points& points, float width, Color color)
    {
        // A disc at each point fills the notch between two segments. A single point gives just a
        // disc.
        for (std::size_t i = 0; i < points.size(); i++) {
            if (i > 0)
                _canvas.line(points[i - 1], points[i], width, _shown(color));
            disc(points[i], width / 2, color);
        }
    }
    void shape(const Points& points, Color color, float outline = 0)
    {
        // The outline is centred on the edge and drawn before the fill, which covers its inner
        // half. An outline of 3 therefore adds only 1.5 around an opaque shape. The first point is
        // repeated to close the line, so an outlined shape needs at least one point.
        if (outline > 0) {
            Points closed = points;
            closed.push_back(points.front());
            segments(closed, outline, ink::DARK);
        }
        _canvas.polygon(points, _shown(color));
    }
    void plate(Vec2 from, Vec2 size, Color color, float outline)
    {
        const Vec2 to = from + size;
        shape({from, {to.x, from.y}, to, {from.x, to.y}}, color, outline);
    }
    void ellipse(Vec2 center, Vec2 radii, Color color, float outline = 0)
    {
        // 24 steps of 15 degrees make a full turn. The first point isn't repeated, since `shape`
        // closes the outline itself.
        Points points;
        for (int i = 0; i < 24; i++)
            points.push_back(center + radii * Vec2(std::cos(float(i) * PI / 12), std::sin(float(i) * PI / 12)));
        shape(points, color, outline);
    }

private:
    Color _shown(Color color) const
    {
        // Mixing with a grey of the same luminance keeps light and dark parts of an icon apart.
        // Both greys take the alpha of the colour, so that translucent highlights stay
        // translucent.
        const float light = color.luminance();
        return _is_dimmed ? color.mixed({light, light, light, color.a}, 0.8f).mixed(GREY.with_alpha(color.a), 0.15f)
                          : color;
    }

    Canvas& _canvas;
    bool _is_dimmed;
};

using Draw = void (*)(Pen&, Color accent);
// `key` is only a view, so it must point to text that lives as long as the table, such as a
// literal.
struct Sign {
    std::string_view key;
    Draw draw;
};

}

/// `angle` is clockwise from straight up.
static Vec2 _direction(float angle)
{
    // The y axis points down, hence the minus: an angle of 0 gives (0, -1) and a quarter turn
    // gives (1, 0).
    return {std::sin(angle), -std::cos(angle)};
}

/// Returns an arc of that many steps from `from` to the x position `to`. It rises `height` above the start, or falls
/// below it if negative.
static Points _arc(int steps, Vec2 from, float to, float height, float half_turns = 1)
{
    // Gives `steps` + 1 points, and `steps` must be above 0. With one half turn the arc ends at
    // its starting height. With 0.8 it stops on the way down: from (10, 26) to x 34 with height
    // 18, it peaks at y 8 and ends near y 15.4.
    Points points;
    for (int i = 0; i <= steps; i++) {
        const float t = float(i) / float(steps);
        points.push_back({std::lerp(from.x, to, t), from.y - height * std::sin(t * half_turns * PI)});
    }
    return points;
}

static void _draw_mine(Pen& pen, Color accent)
{
    const Vec2 center(24, 26);
    // Called once per colour, so that all dark strokes lie below all light ones. The spikes start
    // 14 from the centre, where the dark disc of radius 14.5 hides their inner ends.
    const auto spikes = [&](float width, Color color) {
        for (int i = 0; i < 8; i++) {
            const Vec2 direction = _direction(float(i) * PI / 4);
            pen.stroke({center + direction * 14.f, center + direction * 20.f}, width, color);
        }
    };
    spikes(7, ink::DARK);
    spikes(3.4f, {1, 0.88f, 0.94f});
    pen.disc(center, 14.5f, ink::DARK);
    pen.disc(center, 13, BODY);
    pen.disc({19.5f, 21}, 3.6f, ink::WHITE.with_alpha(0.45f));
    pen.disc(center, 5.2f, ink::DARK);
    pen.disc(center, 4.2f, accent);
    pen.disc({23, 25}, 1.4f, ink::WHITE);
}

static void _draw_turbo(Pen& pen, Color)
{
    // The notch is 11 and the tip 21 to the right of `x`, so the arms are 10 wide at every height.
    // Placed 15 apart, the two chevrons have a gap of 5, of which their outlines take 3.
    const auto chevron = [&](float x, Color color) {
        pen.shape({{x, 10}, {x + 10, 10}, {x + 21, 24}, {x + 10, 38}, {x, 38}, {x + 11, 24}}, color, 3);
    };
    chevron(5, ink::WHITE);
    chevron(20, GOLD);
    pen.stroke({{9, 14}, {13, 14}}, 2.5f, ORANGE);
}

static void _draw_reverser(Pen& pen, Color)
{
    // The shaft goes up on the right, over a half circle of radius 10.5 around (24.5, 20), and
    // down on the left. The loop starts at 1 because step 0 would repeat (35, 20).
    Points shaft{{35, 39}, {35, 20}};
    for (int i = 1; i <= 16; i++)
        shaft.push_back(Vec2(24.5f, 20) + 10.5f * Vec2(std::cos(float(i) * PI / 16), -std::sin(float(i) * PI / 16)));
    shaft.push_back({14, 25});
    pen.outlined_stroke(shaft, 11, 5.5f, ink::WHITE);
    // Drawn last, so that the head covers the end of the shaft at (14, 25).
    pen.shape({{4.5f, 23.5f}, {23.5f, 23.5f}, {14, 37.5f}}, ink::WHITE, 3);
}

static void _draw_shield(Pen& pen, Color accent)
{
    // The edge runs clockwise from the top. The first loop curves from (40, 23) down to the tip at
    // (24, 44), the second mirrors it up to (8, 23). Halfway, they are at x 32 and x 16, both near
    // y 37.9.
    Points edge{{24, 5}, {40, 11}, {40, 23}};
    for (int i = 1; i <= 8; i++) {
        const float t = float(i) / 8;
        edge.push_back({40 - 16 * t, 23 + 21 * std::sin(t * PI / 2)});
    }
    for (int i = 1; i <= 8; i++) {
        const float t = float(i) / 8;
        edge.push_back({24 - 16 * t, 44 - 21 * (1 - std::cos(t * PI / 2))});
    }
    edge.push_back({8, 11});
    pen.shape(edge, ink::WHITE, 3.4f);
    // Covers only the right half, from x 24 to 35, so that the left half stays white like the rim.
    pen.shape({{24, 10.5f}, {35, 14.6f}, {35, 23}, {31, 32}, {24, 38.4f}}, accent.mixed(ink::WHITE, 0.6f));
    pen.stroke({{15, 16.5f}, {20, 14.2f}}, 2.5f, ink::WHITE.with_alpha(0.9f));
}

static void _draw_spring(Pen& pen, Color)
{
    // The coil starts on the top edge of the base plate, and the upper plate is drawn later to
    // hide its other end. Its bends are sharp, so it needs `segments` instead of a stroke.
    const Points coil{{15, 38}, {33, 33.5f}, {15, 29}, {33, 24.5f}, {15, 20}};
    pen.plate({9, 38}, {30, 6}, BODY, 3);
    pen.segments(coil, 8, ink::DARK);
    pen.segments(coil, 4, ink::WHITE);
    pen.plate({12, 15}, {24, 5}, ink::WHITE, 3);
    pen.shape({{5, 7.5f}, {15, 1.5f}, {15, 5}, {36, 5}, {36, 10}, {15, 10}, {15, 13.5f}}, GOLD, 2.6f);
}

static void _draw_springboard(Pen& pen, Color)
{
    // The ramp and the block share the edge at x 37 from y 24 to 41, so they look like one piece.
    pen.shape({{5, 41}, {37, 41}, {37, 24}}, ink::WHITE, 3.4f);
    pen.plate({37, 24}, {5, 17}, BODY, 3);
    pen.stroke({{14, 37}, {31, 29}}, 2.4f, BODY.with_alpha(0.45f));
    pen.outlined_stroke(_arc(10, {10, 26}, 34, 18, 0.8f), 7.5f, 3.4f, GOLD);
    // The arc ends near (34, 15.4), inside this arrowhead, which hides its round end.
    pen.shape({{29, 12}, {41, 13}, {34, 23}}, GOLD, 2.6f);
}

static void _draw_ice(Pen& pen, Color accent)
{
    const Color left = accent.mixed(ink::WHITE, 0.45f);
    // The whole outline comes first, as the three faces drawn over it have none. They meet at (24,
    // 22), and the dark lines afterwards separate them.
    pen.shape({{24, 6}, {41, 14}, {41, 34}, {24, 42}, {7, 34}, {7, 14}}, left, 3.6f);
    pen.shape({{7, 14}, {24, 22}, {24, 42}, {7, 34}}, left);
    pen.shape({{24, 22}, {41, 14}, {41, 34}, {24, 42}}, accent.darkened(0.12f));
    pen.shape({{24, 6}, {41, 14}, {24, 22}, {7, 14}}, {0.92f, 0.98f, 1});
    pen.segments({{7, 14}, {24, 22}, {41, 14}}, 2.2f, ink::DARK);
    pen.stroke({{24, 22}, {24, 42}}, 2.2f, ink::DARK);
    pen.stroke({{11, 20}, {11, 29}}, 2.6f, ink::WHITE.with_alpha(0.9f));
    pen.stroke({{17, 12}, {23, 9.5f}}, 2.2f, ink::WHITE.with_alpha(0.95f));
}

static void _draw_snowflake(Pen& pen, Color accent)
{
    const Vec2 center(24, 24);
    const auto arms = [&](float width, Color color) {
        for (int i = 0; i < 6; i++) {
            // `side` is `arm` turned by a quarter, so the two prongs of the fork mirror each
            // other: each tip is 18 outwards and 5 sideways.
            const Vec2 arm = _direction(float(i) * PI / 3), side{-arm.y, arm.x}, fork = center + arm * 13.5f;
            pen.segments({center + arm * 7.f, center + arm * 20.f}, width, color);
            pen.segments({fork + arm * 4.5f - side * 5.f, fork, fork + arm * 4.5f + side * 5.f}, width, color);
        }
    };
    arms(6.4f, ink::DARK);
    arms(3, ink::WHITE);
    Points core;
    // The corners point along the arms and reach 7.5 from the centre, which covers the inner ends
    // of the arms at 7.
    for (int i = 0; i < 6; i++)
        core.push_back(center + _direction(float(i) * PI / 3) * 7.5f);
    pen.shape(core, accent.darkened(0.15f), 2.8f);
    pen.disc(center, 2.4f, ink::WHITE);
}

static void _draw_portals(Pen& pen, Color accent)
{
    // Each portal is painted from back to front: a translucent beam that is 12 wide at the top and
    // 18 at the bottom, then three ellipses that get smaller and lighter.
    for (const float x : {13.f, 35.f}) {
        pen.shape(
            {{x - 9, 37}, {x - 6, 19}, {x + 6, 19}, {x + 9, 37}}, accent.mixed(ink::WHITE, 0.55f).with_alpha(0.55f));
        pen.ellipse({x, 38}, {11, 5.5f}, accent.darkened(0.35f), 3.2f);
        pen.ellipse({x, 38}, {7.5f, 3.6f}, accent.mixed(ink::WHITE, 0.2f));
        pen.ellipse({x, 38}, {3.6f, 1.7f}, ink::WHITE);
    }
    pen.outlined_stroke(_arc(12, {12, 22}, 32, 15), 7.5f, 3.6f, GOLD);
    pen.shape({{28, 17}, {39, 19.5f}, {32, 28}}, GOLD, 2.6f);
}

static void _draw_gift(Pen& pen, Color)
{
    // The order matters: the lid overlaps the box, and the ribbon crosses both down to the lower
    // edge of the box at y 42. The two loops of the bow mirror each other around x 24.
    pen.plate({8, 20}, {32, 22}, {0.168f, 0.235f, 0.58f}, 3);
    pen.plate({5, 13}, {38, 9}, {0.239f, 0.321f, 0.768f}, 3);
    pen.plate({21, 13}, {6, 29}, GIFT_GOLD, 1.8f);
    pen.shape({{24, 13}, {14, 6}, {12, 11}, {17, 14}}, GIFT_GOLD, 2.4f);
    pen.shape({{24, 13}, {34, 6}, {36, 11}, {31, 14}}, GIFT_GOLD, 2.4f);
}

// The keys must equal the `icon_key` of the item definitions, except "gift", which `draw` uses
// without a definition. A key that isn't listed here still gets a catalog icon or the plain disc.
static constexpr Sign SIGNS[] = {
    {"mine", _draw_mine},
    {"turbo", _draw_turbo},
    {"reverser", _draw_reverser},
    {"shield", _draw_shield},
    {"ressort", _draw_spring},
    {"tremplin", _draw_springboard},
    {"glace", _draw_ice},
    {"gel", _draw_snowflake},
    {"portails", _draw_portals},
    {"gift", _draw_gift},
};

// ---------------------------------------------------------------------------------------------------------------------

ItemGlyph::ItemGlyph(ItemId item, float side) : _item(item)
{
    set_minimum_size(Vec2(side));
    set_pointer_mode(PointerMode::IGNORE);
}

void ItemGlyph::set_item(ItemId item)
{
    // `std::exchange` stores the new value and returns the old one, so setting the same item again
    // costs no redraw.
    if (std::exchange(_item, item) != item)
        queue_redraw();
}

void ItemGlyph::set_dimmed(bool dimmed)
{
    if (std::exchange(_is_dimmed, dimmed) != dimmed)
        queue_redraw();
}

void ItemGlyph::draw(Canvas& canvas)
{
    // Null for an id without a definition, which then shows the gift with a white accent.
    const ItemDefinition* item = ItemCatalog::shared().get_def(_item);
    const Color accent = item ? item->accent : ink::WHITE;
    const std::string_view key = item ? std::string_view(item->icon_key) : "gift";
    const float side = std::min(size().x, size().y);
    Pen pen(canvas, _is_dimmed);
    // Centres the square and scales the design to it. In a control of 60 by 40, the side is 40,
    // the offset (10, 0) and the scale 0.83. The `pop` at the end must match this on every path.
    canvas.push(Transform2D::make((size() - side) * 0.5f, 0, Vec2(side / SIDE)));
    const auto* sign = std::ranges::find(SIGNS, key, &Sign::key);
    if (sign != std::end(SIGNS))
        sign->draw(pen, accent);
    else if (IconCatalog::has_icon(key))
        IconCatalog::get_icon(key).draw(canvas, {Vec2(0.1f * SIDE), Vec2(0.8f * SIDE)}, accent);
    else {
        // For a key that has no picture: a disc of the accent colour with a dark rim of 0.05 times
        // the side, or 2.4.
        pen.disc(Vec2(SIDE / 2), 0.38f * SIDE, ink::DARK);
        pen.disc(Vec2(SIDE / 2), 0.33f * SIDE, accent);
    }
    canvas.pop();
}
