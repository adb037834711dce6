/*
 * Draws the wheel in layers, of which only the disc turns. set_definition() derives the slices'
 * angles and looks, and the drawing methods use these parallel lists by slice index. The rim is
 * painted by the view itself, while disc, hub and pointer are layers of their own, so turning the
 * disc or kicking the pointer only sets a rotation. Angles count clockwise from the top, in
 * degrees; slices are laid out unrotated, and the conversions between slice and rotation therefore
 * change the sign.
 */
#include "game/prizes/wheel/wheel_view.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/table/nameplate/rarity_frame.h"
#include <glm/trigonometric.hpp>

// The first line is in fractions of the wheel's radius, the second of the disc's.
static constexpr float DISC_RATIO = 0.86f, HUB_RATIO = 0.17f;
static constexpr float ICON_RADIUS_RATIO = 0.68f, LABEL_RADIUS_RATIO = 0.44f;
static constexpr float HEAD = 0.22f; ///< the middle of the pointer's head, as a fraction of its height

static constexpr Color JACKPOT_COLOR{1, 0.76f, 0.18f}, LIGHT_GOLD{1, 0.86f, 0.42f};
static constexpr Color RIM_OUTER{0.42f, 0.23f, 0.02f}, RIM_MID{0.96f, 0.72f, 0.19f}, RIM_INNER{0.62f, 0.36f, 0.04f};
static constexpr Color STUD{1, 0.95f, 0.8f}, POINTER_FILL{0.93f, 0.22f, 0.25f}, POINTER_EDGE{1, 1, 1};
static constexpr Color SHADOW{0, 0, 0, 0.35f};

static double _within_turn(double degrees)
{
    // Rounding down also brings negative angles into the range from 0 to 360: -90 becomes 270.
    return degrees - 360 * std::floor(degrees / 360);
}

/// Returns the direction of an angle in degrees, clockwise from the top.
static Vec2 _direction(float degrees)
{
    // Cosine and sine start at the right, so a quarter turn is taken off: 0 degrees gives (0, -1),
    // the top, and 90 gives (1, 0).
    const float angle = glm::radians(degrees - 90);
    return {std::cos(angle), std::sin(angle)};
}

/// Draws the area between two circles. Unlike a disc, this costs nothing for what is inside.
static void _draw_band(Canvas& canvas, Vec2 center, float inner, float outer, Color color)
{
    std::array<Vec2, 96> points;
    // The line runs midway between the circles and is as thick as their distance: from 0.9 to 1.0
    // it lies at 0.95 with a width of 0.1. The last point isn't a copy of the first, as the line
    // is closed.
    for (std::size_t k = 0; k < points.size(); k++)
        points[k] = center + _direction(360 * float(k) / float(points.size())) * (inner + outer) / 2.f;
    canvas.polyline(points, outer - inner, color, true);
}

static void _draw_star(Canvas& canvas, Vec2 center, float outer, float inner, Color color)
{
    std::array<Vec2, 10> points;
    // Ten points, 36 degrees apart, alternate between the two radii. Starting with the outer one
    // puts a tip at the top.
    for (std::size_t k = 0; k < points.size(); k++)
        points[k] = center + _direction(36 * float(k)) * (k % 2 ? inner : outer);
    canvas.polygon(points, color);
}

WheelView::WheelView()
{
    set_pointer_mode(PointerMode::IGNORE);
    _hub.place(anchors::FULL);
    // The pointer swings around the middle of its head, where _draw_pointer() puts the pin, so the
    // pin stays in place during a kick.
    _pointer.set_pivot({0.5f, HEAD});
}

void WheelView::set_definition(WheelPtr definition)
{
    _definition = std::move(definition);
    // Without a definition there are no slices. The later steps loop over the sweeps, so they
    // never touch the null pointer. The starts and visuals depend on the sweeps and must follow
    // them.
    _sweeps = _definition ? _definition->slice_sweeps() : std::vector<float>();
    _starts = FortuneWheelDefinition::slice_starts(_sweeps);
    _find_visuals();
    clear_focus();
}

/// Neighbours of the same rarity have different shades.
void WheelView::_find_visuals()
{
    _visuals.clear();
    std::map<int, int> counts;
    for (std::size_t i = 0; i < _sweeps.size(); i++) {
        const auto& segment = _definition->segments[i];
        // Added before the loop can skip the rest, so that there is one visual for each slice and
        // the indices match.
        Visual& visual = _visuals.emplace_back();
        visual.color = segment.jackpot ? JACKPOT_COLOR : rarity_color(segment.rarity);
        // Counts within each rarity: its first slice keeps the color, the second is darker, the
        // third is plain again.
        if (counts[segment.rarity]++ % 2)
            visual.color = visual.color.darkened(0.16f);
        // Such a slice gets neither icon nor label; _draw_icon() draws a star instead.
        if (segment.jackpot || !segment.reward)
            continue;
        const std::string icon = segment.reward->icon_name();
        visual.icon = IconCatalog::get_icon(icon);
        visual.monochrome = !IconCatalog::is_colored(icon);
        visual.label = segment.reward->short_label();
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Turning

void WheelView::set_wheel_rotation_deg(double rotation)
{
    _rotation_deg = rotation;
    // Wrapped while still a double, because after many turns a float would lose precision. The
    // stored rotation stays unwrapped.
    _disc.set_rotation(float(glm::radians(_within_turn(rotation))));
}

int WheelView::index_under_pointer() const
{
    // The pointer stands still at the top, so a disc turned by 90 degrees has its own angle -90
    // beneath it.
    return FortuneWheelDefinition::index_at_angle(_sweeps, -_rotation_deg);
}

double WheelView::target_rotation_for(int index, double offset) const
{
    // The reverse of index_under_pointer(): a landing point at 30 degrees reaches the top with a
    // rotation of 330. Whole turns are left to the caller.
    return _within_turn(-double(FortuneWheelDefinition::landing_angle(_sweeps, index, offset)));
}

void WheelView::set_focus(int index, float highlight, float dim)
{
    _highlight_index = index;
    _highlight_alpha = std::clamp(highlight, 0.f, 1.f);
    _dim_alpha = std::clamp(dim, 0.f, 1.f);
    _disc.queue_redraw();
}

void WheelView::kick_pointer(double strength)
{
    constexpr float WIDEST = -16;
    // Kicks can follow each other faster than the pointer swings back, so the last swing is
    // stopped first. The strength gives a deflection between 3.2 and 16 degrees.
    _kick.kill();
    _pointer.set_rotation(glm::radians(WIDEST * float(std::clamp(strength, 0.2, 1.0))));
    _kick = tween(_pointer).rotation(0).over(0.14).curve(BACK_OUT);
}

// ---------------------------------------------------------------------------------------------------------------------
// Drawing

void WheelView::resize()
{
    const float r = radius(), disc = r * DISC_RATIO;
    const Vec2 center = size() / 2.f, pointer{0.2f * r, 0.26f * r};
    _disc.place({}, {center.x - disc, center.y - disc, center.x + disc, center.y + disc});
    // The pointer begins 0.28 of its height above the rim and its tip reaches into the disc. With
    // a radius of 100 it is 26 high, and the tip lies 81.28 from the center, inside the disc's 86.
    const Vec2 corner{center.x - pointer.x / 2, center.y - r - 0.28f * pointer.y};
    _pointer.place({}, {corner.x, corner.y, corner.x + pointer.x, corner.y + pointer.y});
    for (Drawn* layer : {&_disc, &_hub, &_pointer})
        layer->queue_redraw();
}

void WheelView::draw(Canvas& canvas)
{
    constexpr int STUDS = 16;
    const float r = radius();
    const Vec2 center = size() / 2.f;
    if (r <= 1)
        return;
    // Painted first and shifted down, so that it shows only below the rim. The three bands after
    // it overlap a little, from 0.96 to 0.965 and from 0.9 to 0.905, which leaves no gaps between
    // them.
    _draw_band(canvas, center + Vec2(0, 0.03f * r), 0.9f * r, r, SHADOW);
    _draw_band(canvas, center, 0.96f * r, r, RIM_OUTER);
    _draw_band(canvas, center, 0.9f * r, 0.965f * r, RIM_MID);
    _draw_band(canvas, center, (DISC_RATIO - 0.01f) * r, 0.905f * r, RIM_INNER);
    for (int i = 0; i < STUDS; i++)
        canvas.disc(center + _direction(360.f * float(i) / STUDS) * 0.935f * r, std::max(1.5f, 0.02f * r), STUD);
}

/// Draws the same parts of all slices together, so that the GPU needs few draw calls each time the disc has turned.
void WheelView::_draw_disc(Canvas& canvas)
{
    // Taken from the layer, whose size resize() has set, so all coordinates here are the disc's
    // own and start at its corner.
    const float r = _disc.size().x / 2;
    const Vec2 center(r);
    if (r <= 1 || _sweeps.empty())
        return;
    for (std::size_t i = 0; i < _sweeps.size(); i++)
        _fill_slice(canvas, i, r);
    const float edge = std::max(1.f, 0.02f * r) / 2;
    _draw_band(canvas, center, r - 1 - edge, r - 1 + edge, SHADOW);
    for (const float start : _starts)
        canvas.line(center, center + _direction(start) * r, std::max(1.f, 0.012f * r), Color().with_alpha(0.55f));
    for (const auto draw : {&WheelView::_draw_icon, &WheelView::_draw_label})
        for (std::size_t i = 0; i < _sweeps.size(); i++) {
            // Turn the slice's middle to the top.
            canvas.push(Transform2D::make(center, glm::radians(_starts[i] + _sweeps[i] / 2), Vec2(1)));
            (this->*draw)(canvas, _visuals[i], r, glm::radians(_sweeps[i]));
            // Undoes the rotation, or the next slice would be turned on top of this one.
            canvas.pop();
        }
}

void WheelView::_fill_slice(Canvas& canvas, std::size_t i, float r) const
{
    const auto fill = [&](float radius, Color color) {
        constexpr float ARC_STEP_DEG = 3;
        // Steps of at most 3 degrees make the arc look round: a slice of 45 degrees has 15. Very
        // narrow slices still get 2.
        const int steps = std::max(2, int(std::ceil(_sweeps[i] / ARC_STEP_DEG)));
        std::vector<Vec2> points{Vec2(r)};
        // Includes both ends, so that neighbouring slices share an edge. The first point is the
        // center, which closes the wedge.
        for (int k = 0; k <= steps; k++)
            points.push_back(Vec2(r) + _direction(_starts[i] + _sweeps[i] * float(k) / float(steps)) * radius);
        canvas.polygon(points, color);
    };
    fill(r, _visuals[i].color);
    fill(r / 2, {0, 0, 0, 0.12f});
    // The focused slice is brightened and the others are darkened, each with its own strength. A
    // negative index means no focus, and then nothing is darkened.
    if (int(i) == _highlight_index && _highlight_alpha > 0)
        fill(r, Color().with_alpha(0.45f * _highlight_alpha));
    else if (int(i) != _highlight_index && _highlight_index >= 0 && _dim_alpha > 0)
        fill(r, {0, 0, 0, 0.55f * _dim_alpha});
}

void WheelView::_draw_icon(Canvas& canvas, const Visual& visual, float radius, float sweep) const
{
    const float away = radius * ICON_RADIUS_RATIO, most = 0.24f * radius;
    // The side follows the length of the arc at the icon's distance, up to 0.24 of the radius.
    // With radius 200, a slice of 20 degrees gives about 39, and one of 45 degrees is limited to
    // 48. On a tiny wheel that limit falls below 8, and the lower bound has to follow it, as clamp
    // needs its bounds in order.
    const float side = std::clamp(sweep * away * 0.82f, std::min(8.f, most), most);
    const Vec2 center(0, -away);
    if (!visual.icon) {
        _draw_star(canvas, center, 0.55f * side, 0.55f * 0.45f * side, {});
        _draw_star(canvas, center, 0.3f * side, 0.3f * 0.45f * side, JACKPOT_COLOR.darkened(0.15f));
        return;
    }
    // The longer side gets the full length and the other keeps the proportion: 40 by 20 becomes 48
    // by 24 for a side of 48.
    const Vec2 room = visual.icon.size * (side / std::max(visual.icon.size.x, visual.icon.size.y));
    const Rect place{center - room / 2.f, room};
    // Icons of a single color get a dark copy beneath them, to stand out from the slice.
    if (visual.monochrome)
        visual.icon.draw(canvas, {place.position + Vec2(1, 1.5f), place.size}, {0, 0, 0, 0.45f});
    visual.icon.draw(canvas, place, {});
}

/// As large as the slice allows.
void WheelView::_draw_label(Canvas& canvas, const Visual& visual, float radius, float sweep) const
{
    constexpr float LEAST = 8;
    const Font& font = theme_font("text", "DisplayL");
    const float away = radius * LABEL_RADIUS_RATIO, room = sweep * away * 0.9f;
    float size = std::clamp(std::floor(radius * 0.1f), 9.f, 26.f);
    float width = text_size(visual.label, font, size).x;
    // Shrinks in proportion, but not below 8: a text 60 wide at size 20, with room for 41.5, gets
    // size 13. It is then measured again, as widths needn't scale exactly.
    if (width > room) {
        size = std::max(LEAST, std::floor(size * room / width));
        width = text_size(visual.label, font, size).x;
    }
    // A text that is too wide even at the smallest size is left out rather than drawn across the
    // neighbours.
    if (!visual.label.empty() && width <= room)
        canvas.text(visual.label, {-width / 2, -away + 0.35f * size}, font, size, {},
            std::max(2.f, std::floor(size / 5)), {0, 0, 0, 0.6f});
}

void WheelView::_draw_hub(Canvas& canvas) const
{
    const float r = radius() * HUB_RATIO;
    const Vec2 center = size() / 2.f;
    if (radius() <= 1)
        return;
    // Each disc covers the middle of the one before and leaves a ring of it visible, so the order
    // runs from large to small.
    canvas.disc(center + Vec2(0, 0.08f * r), 1.08f * r, SHADOW);
    canvas.disc(center, 1.05f * r, RIM_OUTER);
    canvas.disc(center, r, RIM_MID);
    canvas.disc(center, 0.78f * r, RIM_INNER);
    canvas.disc(center, 0.66f * r, LIGHT_GOLD);
    _draw_star(canvas, center, 0.48f * r, 0.2f * r, {});
}

void WheelView::_draw_pointer(Canvas& canvas) const
{
    const Vec2 room = _pointer.size(), head{room.x / 2, HEAD * room.y};
    if (room.x <= 1)
        return;
    // The larger shape is drawn first and shows around the smaller one as an edge.
    for (const float grow : {1.12f, 1.f}) {
        std::vector<Vec2> body;
        // A half circle from the left over the top to the right; the tip added afterwards
        // completes the drop. At normal size the tip lies on the layer's lower edge.
        for (int k = 0; k <= 16; k++)
            body.push_back(head + _direction(-90 + 180 * float(k) / 16) * (room.x / 2 * grow));
        body.push_back(head + Vec2(0, (1 - HEAD) * room.y * grow));
        canvas.polygon(body, grow > 1 ? POINTER_EDGE : POINTER_FILL);
    }
    canvas.disc(head, 0.21f * room.x, LIGHT_GOLD);
    canvas.disc(head, 0.11f * room.x, RIM_INNER);
}
