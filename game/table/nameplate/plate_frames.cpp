/*
 * Paints decorative frames around a plate with plain canvas shapes. plate_frame looks up an id and
 * returns a StyleBox that carries the matching draw function and the margins it needs; the drawing
 * happens when that function is called with a canvas and the plate's area. Many of the functions
 * lay down _draw_band first and then repeat a motif along a PlateEdge, which turns a distance
 * along the border into a position and direction. Later shapes cover earlier ones, so the order of
 * the calls within a function matters.
 */
#include "game/table/nameplate/plate_frames.h"
#include "engine/ui/draw/canvas.h"
#include <glm/gtc/constants.hpp>

// A frame is a band of 8 units, of which 3 lie outside the plate.

static constexpr float WIDTH = 8, OUTSIDE = 3, RADIUS = 12;
static constexpr float STAGE = 5; ///< additional height of the stage in `_draw_shadows`

static const Color INK = Color::hex("#1A1638");
static const Color IVORY = Color::hex("#FFF6E3");
static const Color STRAW = Color::hex("#F2D08A");
static const Color BRASS = Color::hex("#E9B23C");
static const Color BRONZE = Color::hex("#A0602A");
static const Color WALNUT = Color::hex("#8A4B22");
static const Color AMBER = Color::hex("#FFB347");
static const Color TERRACOTTA = Color::hex("#D9643A");
static const Color RASPBERRY = Color::hex("#D63A68");
static const Color INDIGO = Color::hex("#3A50C0");
static const Color SEA = Color::hex("#2AA7A0");
static const Color TIN = Color::hex("#4C4A74");

namespace {

/// The edge of a plate, as a path that runs clockwise from the upper left. What is drawn at a point of the path has x
/// along the edge and y towards the plate.
class PlateEdge {
public:
    /// `inset` is the distance from the outer edge of a frame.
    PlateEdge(Canvas& canvas, const Rect& plate, float inset)
        : _canvas(canvas),
          _rect(plate.grown(OUTSIDE - inset)),
          _radius(std::min({RADIUS - inset, _rect.size.x / 2, _rect.size.y / 2})),
          _across(_rect.size.x - 2 * _radius),
          _along(_rect.size.y - 2 * _radius),
          _bend(_radius * glm::half_pi<float>())
    {
    }
    // Four straight sides and four quarter circles. A plate of 100 x 40 with inset 0 has sides of
    // 82 and 22 and bends of 18.85, so about 283.4 in all.
    float length() const { return 2 * (_across + _along) + 4 * _bend; }

    // Returns the place at `distance` from the left end of the upper side, with axes turned to
    // follow the edge. A distance beyond length() simply goes round again.
    Transform2D at(float distance) const
    {
        const float sides[] = {_across, _along, _across, _along};
        // Centres of the corner circles, each at the end of the side with the same index: upper
        // right, lower right, lower left, upper left. Radius and rectangle shrink together with
        // the inset, so these centres stay the same for every inset unless a small plate limits
        // the radius.
        const Vec2 end = _rect.end(),
                   corners[] = {{end.x - _radius, _rect.position.y + _radius}, end - _radius,
                       {_rect.position.x + _radius, end.y - _radius}, _rect.position + _radius};
        for (int side = 0;; side = (side + 1) % 4) {
            const float angle = float(side) * glm::half_pi<float>();
            // `straight` is negative on the side itself and counts from 0 in the bend after it.
            // With the sides of 82 and 22 above, distance 90 gives 8, which is 8 / 12 = 0.67
            // radians into the first corner. The division needs a radius above 0, so an inset has
            // to stay below RADIUS.
            const float straight = distance - sides[side], bent = std::max(straight, 0.f) / _radius;
            if (straight < _bend) {
                const Vec2 along(std::cos(angle + bent), std::sin(angle + bent)), inwards(-along.y, along.x);
                // On a side, the turn is 0 and the last term steps back from the corner; in a
                // bend, that term is 0 and the turn alone moves the point around the centre.
                return {along, inwards, corners[side] - inwards * _radius + along * std::min(straight, 0.f)};
            }
            // Past this side and its bend: the rest is measured from the start of the next side.
            // At 110, for example, 110 - 82 - 18.85 leaves 9.15 on the right side.
            distance = straight - _bend;
        }
    }

    /// Draws something about every `step` units, an even number of times.
    template <class Draw> void each(float step, Draw draw) const
    {
        // At least 4, and even so that motifs that alternate also alternate where the end meets
        // the start. The real spacing is adapted to fit: a length of 258.3 with step 6 gives 44
        // motifs, 5.87 apart.
        const int count = 2 * std::max(2, int(std::round(length() / step / 2)));
        for (int i = 0; i < count; i++) {
            // Half a step in, so that no motif sits exactly on the seam of the path.
            _canvas.push(at(length() * (float(i) + 0.5f) / float(count)));
            draw(i);
            _canvas.pop();
        }
    }
    std::vector<Vec2> line(float from, float to) const
    {
        constexpr float STEP = 2;
        std::vector<Vec2> points;
        for (float distance = from; distance < to; distance += STEP)
            points.push_back(at(distance).origin);
        // The steps stop short of `to`, so the exact end is added separately. Corners become short
        // chords of about 2 units.
        points.push_back(at(to).origin);
        return points;
    }

private:
    // Held by reference, so an edge must not outlive the canvas it draws on.
    Canvas& _canvas;
    Rect _rect;
    // The constructor computes each of these from the ones before it and from _rect, so their
    // order here must stay.
    float _radius, _across, _along, _bend;
};

}

/// A band of one colour between two dark lines.
static void _draw_band(Canvas& canvas, const Rect& plate, Color paint)
{
    const Rect outer = plate.grown(OUTSIDE);
    canvas.rounded_outline(outer, RADIUS, WIDTH, INK);
    // Starts 1 unit further in and is 2 narrower, which leaves 1 unit of ink on both sides.
    canvas.rounded_outline(outer.grown(-1), RADIUS - 1, WIDTH - 2, paint);
}

static void _draw_walnut(Canvas& canvas, const Rect& plate)
{
    _draw_band(canvas, plate, WALNUT);
    // Covers 3.2 to 4.8 of the 8 units, the middle of the band.
    canvas.rounded_outline(plate.grown(OUTSIDE - 3.2f), RADIUS - 3.2f, 1.6f, BRASS);
}

/// Looks as if drawn by hand: the strokes differ, and the last corner is open.
static void _draw_chalk(Canvas& canvas, const Rect& plate)
{
    const PlateEdge edge(canvas, plate, 4);
    // The bend of the last corner is about 12.6 long here, so stopping 18 early leaves the whole
    // upper left corner free.
    const float end = edge.length() - 18;
    int stroke = 0;
    for (float from = 6; from < end; stroke++) {
        // The remainders vary length, thickness and gap without random numbers, so each repaint
        // looks the same. The first lengths are 9, 13.8, 18.6, 11.4 and 16.2; since the remainders
        // repeat after 5, 3 and 4 strokes, the combination repeats only after 60. The last stroke
        // is cut at `end`.
        const float to = std::min(from + 9 + float(stroke * 7 % 5) * 2.4f, end);
        const auto points = edge.line(from, to);
        canvas.polyline(points, 2.8f + float(stroke * 5 % 3) * 0.5f, IVORY.with_alpha(0.92f));
        from = to + 2.6f + float(stroke * 3 % 4) * 0.7f;
    }
}

static void _draw_wicker(Canvas& canvas, const Rect& plate)
{
    _draw_band(canvas, plate, BRONZE.darkened(0.3f));
    PlateEdge(canvas, plate, WIDTH / 2).each(4.6f, [&](int i) {
        // Negative y is the outer side. Long strands on one side are two steps, about 9.2, apart
        // and 7.2 long; the short piece of the motif between them, 1.6 wide, fills the gap of 2,
        // which gives the over and under of a weave.
        const float side = i % 2 == 0 ? -1.f : 1.f;
        canvas.rounded({{-3.6f, side * 1.55f - 1.35f}, {7.2f, 2.7f}}, 1.3f, STRAW);
        canvas.rounded({{-0.8f, -side * 1.55f - 1.35f}, {1.6f, 2.7f}}, 0.7f, BRASS.darkened(0.1f));
    });
}

static void _draw_stamp(Canvas& canvas, const Rect& plate)
{
    constexpr float TOOTH = 6, BITE = 1.9f;
    const PlateEdge edge(canvas, plate, 0);
    const int count = std::max(8, int(std::round(edge.length() / TOOTH)));
    std::vector<Vec2> outline;
    for (int i = 0; i < count; i++)
        for (int step = 0; step <= 6; step++) {
            // Seven points make a half circle that dips from the outer edge towards the plate.
            // Bites are about 6 apart and 3.8 wide, so about 2.2 units of straight edge stay
            // between them.
            const float angle = glm::pi<float>() * float(step) / 6;
            const Transform2D place = edge.at(edge.length() * (float(i) + 0.5f) / float(count));
            outline.push_back(place * Vec2(-std::cos(angle) * BITE, std::sin(angle) * BITE));
        }
    const PlateEdge inner(canvas, plate, WIDTH);
    // Stops 1 unit early so that the last point doesn't repeat the first; the polygon closes the
    // rest.
    const std::vector<Vec2> hole[] = {inner.line(0, inner.length() - 1)};
    canvas.polygon(outline, IVORY, hole);
    canvas.rounded_outline(plate.grown(OUTSIDE - 4.6f), RADIUS - 4.6f, 1.5f, SEA);
}

static void _draw_gingham(Canvas& canvas, const Rect& plate)
{
    _draw_band(canvas, plate, IVORY);
    PlateEdge(canvas, plate, WIDTH / 2).each(6, [&](int i) {
        // Each square covers the full 6 units of paint. The count is even, so the last place is
        // empty and no two red squares meet at the seam.
        if (i % 2 == 0)
            canvas.rect({{-3, -3}, {6, 6}}, RASPBERRY);
    });
}

static void _draw_biscuit(Canvas& canvas, const Rect& plate)
{
    const Color golden = Color::hex("#E3A04E"), crust = Color::hex("#A8662A");
    const PlateEdge edge(canvas, plate, 2.5f);
    // All dark shapes come before all golden ones. Drawn one bump at a time, the ink of each would
    // cut into its neighbour; this way the bumps and the band merge into one shape with a rim of 1
    // unit. Each pass uses the same step, so the discs share their centres.
    edge.each(8, [&](int) { canvas.disc({}, 5.2f, INK); });
    canvas.rounded_outline(plate.grown(OUTSIDE - 2), RADIUS - 2, WIDTH - 2, INK);
    edge.each(8, [&](int) { canvas.disc({}, 4.2f, golden); });
    canvas.rounded_outline(plate.grown(OUTSIDE - 2), RADIUS - 2, WIDTH - 3, golden);
    edge.each(8, [&](int) { canvas.disc({0, -1.8f}, 1.1f, golden.lightened(0.45f)); });
    for (const Vec2 corner : {Vec2(0, 0), {1, 0}, {0, 1}, {1, 1}})
        for (const Vec2 dot : {Vec2(-1, -1), {1, -1}, {-1, 1}, {1, 1}})
            canvas.disc(plate.position + 1.6f + (plate.size - 3.2f) * corner + dot * 1.5f, 0.75f, crust);
}

/// The pattern changes after every three strips, with a dark line between them.
static void _draw_woven_strips(Canvas& canvas, const Rect& plate)
{
    _draw_band(canvas, plate, INDIGO);
    PlateEdge(canvas, plate, WIDTH / 2).each(5, [&](int i) {
        // Motifs 0 to 2 are broad, 3 to 5 narrow, 6 to 8 broad again; the dark line lies at the
        // start of each group of three.
        if (i / 3 % 2 == 0) {
            canvas.rect({{-2.7f, -3}, {5.4f, 6}}, TERRACOTTA);
            canvas.rect({{-2.7f, -1}, {5.4f, 2}}, IVORY);
        } else
            canvas.rect({{-1.1f, -3}, {2.2f, 6}}, IVORY);
        if (i % 3 == 0)
            canvas.rect({{-3.1f, -3}, {1, 6}}, INK);
    });
}

static void _draw_pennants(Canvas& canvas, const Rect& plate)
{
    constexpr int COUNT = 11;
    static const Color PAINTS[] = {RASPBERRY, STRAW, SEA, IVORY};
    const Rect outer = plate.grown(OUTSIDE - 2);
    canvas.rounded_outline(outer, RADIUS - 2, 2.4f, INK);
    canvas.rounded_outline(outer.grown(-0.6f), RADIUS - 2.6f, 1.2f, BRASS);
    // The number is fixed, so the pennants widen with the plate: at a width of 100, each gets (102
    // - 10) / 11 = 8.36 units.
    const float from = outer.position.x + 5, width = (outer.size.x - 10) / COUNT;
    for (int i = 0; i < COUNT; i++) {
        const float x = from + width * float(i), top = outer.position.y - 1.5f;
        // The tips reach 8 units below the plate's upper edge, as deep as the margin in
        // plate_frame.
        const Vec2 ink[] = {{x, top}, {x + width, top}, {x + width / 2, top + 10.5f}};
        canvas.polygon(ink, INK);
        const Vec2 cloth[] = {{x + 1.2f, top + 1}, {x + width - 1.2f, top + 1}, {x + width / 2, top + 8.4f}};
        canvas.polygon(cloth, PAINTS[i % 4]);
    }
    // Drawn last, so that the cord covers the upper edges of the pennants.
    canvas.line({from - 3, outer.position.y - 1.5f}, {from + width * COUNT + 3, outer.position.y - 1.5f}, 2, BRASS);
}

static void _draw_clipboard(Canvas& canvas, const Rect& plate)
{
    _draw_band(canvas, plate, WALNUT);
    const float middle = plate.center().x, top = plate.position.y - OUTSIDE;
    canvas.rounded({{middle - 17, top - 3.5f}, {34, 11}}, 4, INK);
    canvas.rounded({{middle - 16, top - 2.5f}, {32, 9}}, 3, BRASS);
    canvas.rounded({{middle - 16, top + 3.2f}, {32, 3.3f}}, 1.6f, BRASS.darkened(0.22f));
    canvas.disc({middle, top + 0.8f}, 2.2f, INK);
    // The pencil stands on the middle of the right band, which runs from 3 units outside to 5
    // inside. A plate 40 high gives half = 12 and an amber body of 2 * 12 - 9 = 15; the body needs
    // half above 4.5, thus a plate more than 15 high.
    const float x = plate.end().x - 1, y = plate.center().y, half = std::min(15.f, plate.size.y * 0.3f);
    canvas.rounded({{x - 3.6f, y - half - 1}, {7.2f, 2 * half - 3}}, 1.5f, INK);
    const Vec2 point[] = {{x - 3.6f, y + half - 5}, {x + 3.6f, y + half - 5}, {x, y + half + 3}};
    canvas.polygon(point, INK);
    canvas.rect({{x - 2.4f, y - half}, {4.8f, 4}}, RASPBERRY);
    canvas.rect({{x - 2.4f, y - half + 4}, {4.8f, 2 * half - 9}}, AMBER);
    const Vec2 wood[] = {{x - 2.4f, y + half - 5}, {x + 2.4f, y + half - 5}, {x, y + half}};
    canvas.polygon(wood, IVORY);
}

static void _draw_star(Canvas& canvas, float radius, Color color)
{
    std::array<Vec2, 8> points;
    for (int i = 0; i < 8; i++) {
        // Long and short reaches alternate, so eight points make a star with four tips, which
        // point along and across the edge.
        const float angle = float(i) * glm::quarter_pi<float>(), reach = i % 2 == 0 ? radius : radius * 0.42f;
        points[std::size_t(i)] = Vec2(std::cos(angle), std::sin(angle)) * reach;
    }
    canvas.polygon(points, color);
}

static void _draw_punched_tin(Canvas& canvas, const Rect& plate)
{
    const Color light = Color::hex("#FFD48A");
    _draw_band(canvas, plate, TIN);
    PlateEdge(canvas, plate, WIDTH / 2).each(6.5f, [&](int i) {
        // A star at 1, 5, 9 and so on, with three round holes between two stars.
        if (i % 4 == 1)
            _draw_star(canvas, 2.9f, light);
        else
            canvas.disc({}, 1.15f, light);
    });
}

/// A tube around the plate, with three valves and a bell at its end.
static void _draw_horn(Canvas& canvas, const Rect& plate)
{
    const Color shade = BRASS.darkened(0.28f);
    const Rect tube = plate.grown(OUTSIDE - 1);
    canvas.rounded_outline(tube, RADIUS, 6, INK);
    canvas.rounded_outline(tube.grown(-1), RADIUS - 1, 4, BRASS);
    canvas.rounded_outline(tube.grown(-3.6f), RADIUS - 3.6f, 1.4f, shade);
    canvas.rounded_outline(tube.grown(-1.6f), RADIUS - 1.6f, 1, IVORY.with_alpha(0.75f));
    for (int i = 0; i < 3; i++) {
        const float x = plate.position.x + 17 + 10 * float(i), y = plate.position.y - OUTSIDE;
        canvas.rounded({{x - 3.6f, y - 2.5f}, {7.2f, 11}}, 2, INK);
        canvas.rounded({{x - 2.6f, y - 1.5f}, {5.2f, 9}}, 1.4f, BRASS);
        canvas.rounded({{x - 3.2f, y - 4.8f}, {6.4f, 3.6f}}, 1.6f, INK);
        canvas.rounded({{x - 2.2f, y - 4}, {4.4f, 2}}, 1, IVORY);
    }
    // The bell comes after the tube and covers it near the lower right corner; it widens to the
    // right from 3.6 to 9 units on either side of its axis.
    const Vec2 end(plate.end().x - 14, plate.end().y);
    const Vec2 ink[] = {end + Vec2(-15, -3.6f), end + Vec2(-4, -5), end + Vec2(4, -9), end + Vec2(6, -9),
        end + Vec2(6, 9), end + Vec2(4, 9), end + Vec2(-4, 5), end + Vec2(-15, 3.6f)};
    canvas.polygon(ink, INK);
    const Vec2 bell[] = {end + Vec2(-15, -2.4f), end + Vec2(-4, -3.6f), end + Vec2(3.6f, -7), end + Vec2(3.6f, 7),
        end + Vec2(-4, 3.6f), end + Vec2(-15, 2.4f)};
    canvas.polygon(bell, BRASS);
    canvas.rounded({end + Vec2(3.2f, -8), {2, 16}}, 1, IVORY);
}

// The animals are about 12 units wide, with their feet at the origin.

static void _draw_hare(Canvas& canvas)
{
    // Up is negative y. The notch at -1.8 between the two feet separates the legs.
    const Vec2 body[] = {{-5, -2}, {-4, -5}, {0, -5.6f}, {3, -5}, {4, -2}, {5.5f, 0}, {3.6f, 0}, {1.6f, -1.8f},
        {-1.6f, -1.8f}, {-4.4f, 0}, {-6, 0}};
    canvas.polygon(body, INK);
    canvas.disc({4.4f, -6.2f}, 2.1f, INK);
    canvas.line({3.9f, -7}, {1.4f, -11.4f}, 1.7f, INK);
    canvas.line({4.9f, -7.4f}, {4.1f, -12}, 1.7f, INK);
    canvas.disc({-5.2f, -4.2f}, 1.2f, INK);
}

static void _draw_tortoise(Canvas& canvas)
{
    const Vec2 shell[] = {{-5.4f, -1.6f}, {-4.6f, -4.4f}, {-2.2f, -6.4f}, {1, -6.4f}, {3.4f, -4.4f}, {4.2f, -1.6f}};
    canvas.polygon(shell, INK);
    canvas.rect({{-4.4f, -2}, {2, 2}}, INK);
    canvas.rect({{1.2f, -2}, {2, 2}}, INK);
    canvas.line({3.6f, -2.4f}, {6, -4.6f}, 1.6f, INK);
    canvas.disc({6.4f, -4.8f}, 1.6f, INK);
}

static void _draw_owl(Canvas& canvas)
{
    canvas.rounded({{-3.4f, -9}, {6.8f, 8.6f}}, 3.2f, INK);
    const Vec2 ears[] = {{-3.4f, -6.6f}, {-3.8f, -11}, {-0.6f, -8.8f}, {0.6f, -8.8f}, {3.8f, -11}, {3.4f, -6.6f}};
    canvas.polygon(ears, INK);
    for (const float x : {-1.6f, 1.6f}) {
        // The eyes come after the body, since they would vanish under its ink.
        canvas.disc({x, -6.4f}, 1.25f, AMBER);
        canvas.rect({{x - 0.6f, -1}, {1.2f, 1}}, INK);
    }
}

static void _draw_shadows(Canvas& canvas, const Rect& plate)
{
    const Color paper = Color::hex("#FFCF85");
    _draw_band(canvas, plate, paper);
    canvas.rounded_outline(plate.grown(OUTSIDE - 5), RADIUS - 5, 2, AMBER);
    // The stage at the bottom is higher than the rest of the frame.
    const float side = WIDTH - OUTSIDE - 1, width = plate.size.x - 2 * side;
    // The ground is 1 unit below the plate's lower edge, just above the dark outer line of the
    // band.
    const Vec2 ground(plate.position.x + side, plate.end().y + OUTSIDE - 2);
    canvas.rect({ground - Vec2(0, WIDTH + STAGE - 2), {width, STAGE + 2}}, INK);
    // One unit lower than the ink at its top, so only a dark line remains there. It also paints
    // over the band's inner line and the amber one at the bottom, which joins stage and band into
    // one surface.
    canvas.rect({ground - Vec2(0, WIDTH + STAGE - 3), {width, STAGE + 3}}, paper);
    void (*const cast[])(Canvas&) = {_draw_owl, _draw_tortoise, _draw_hare};
    for (int i = 0; i < 3; i++) {
        // Moves the origin without turning it, because the animals stand on the ground and don't
        // follow the edge. They stand at 0.2, 0.5 and 0.8 of the stage's width: owl, tortoise,
        // hare.
        canvas.push({{1, 0}, {0, 1}, ground + Vec2(width * (0.2f + 0.3f * float(i)), 0)});
        cast[i](canvas);
        canvas.pop();
    }
}

// Returns an empty optional for an id that isn't in the table, so callers must handle a plate
// without a frame. The match is exact, and a new frame needs its entry here to be found.
std::optional<StyleBox> plate_frame(std::string_view id)
{
    static constexpr std::pair<std::string_view, void (*)(Canvas&, const Rect&)> FRAMES[] = {
        {"id_frame_noyer", _draw_walnut},
        {"id_frame_craie", _draw_chalk},
        {"id_frame_vannerie", _draw_wicker},
        {"id_frame_timbre", _draw_stamp},
        {"id_frame_nappe", _draw_gingham},
        {"id_frame_biscuit", _draw_biscuit},
        {"id_frame_tissage", _draw_woven_strips},
        {"id_frame_fanions", _draw_pennants},
        {"id_frame_organizer", _draw_clipboard},
        {"id_frame_ferblanc", _draw_punched_tin},
        {"id_frame_cuivres", _draw_horn},
        {"id_frame_ombres", _draw_shadows},
    };
    const auto* found = std::ranges::find(FRAMES, id, [](const auto& frame) { return frame.first; });
    if (found == std::end(FRAMES))
        return {};
    StyleBox frame;
    frame.margin = Sides::all(WIDTH);
    // The stage makes the lower band 8 + 5 = 13 units high, so the content has to end that much
    // earlier.
    if (found->second == _draw_shadows)
        frame.margin.bottom += STAGE;
    frame.paint = found->second;
    return frame;
}
