/*
 * Draws a die's side as large as its control allows, or as an icon. Both ways end in `_draw_face`,
 * which prefers a frame from DiceFaceFrames, and otherwise paints a tile with pips, or with a
 * number for values above 6.
 */
#include "game/interface/widgets/dice/die_face.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/text/text_layout.h"
#include "game/interface/widgets/dice/dice_face_frames.h"

static const Color IVORY = Color::hex("#FFF8E8");
static const Color SHADE = Color::hex("#E4D6BC");
static const Color PIP = Color::hex("#2A1D2E");
static constexpr Color BOOSTED{1, 0.86f, 0.35f}, BOOSTED_EDGE{0.62f, 0.38f, 0.05f}, BOOSTED_TEXT{0.25f, 0.14f, 0};

DieFace::DieFace(int value, float size) : _value(value)
{
    set_minimum_size(Vec2(size));
    set_pointer_mode(PointerMode::IGNORE);
}

void DieFace::set_value(int value, int frames_left)
{
    if (value == _value && frames_left == _frames_left)
        return;
    _value = value;
    _frames_left = frames_left;
    queue_redraw();
}

/// Returns the places of the pips in a grid of 3 × 3, numbered row by row.
static std::span<const int> _pips(int value)
{
    static constexpr int PIPS[][6] = {{4}, {2, 6}, {0, 4, 8}, {0, 2, 6, 8}, {0, 2, 4, 6, 8}, {0, 2, 3, 5, 6, 8}};
    // A value outside 1 to 6 has no pips, which leaves the tile blank.
    return value >= 1 && value <= 6 ? std::span(PIPS[value - 1], std::size_t(value)) : std::span<const int>();
}

static void _draw_face(Canvas& canvas, const Rect& tile, int value, int frames_left = 0)
{
    const float side = tile.size.x;
    const bool is_boosted = value > 6;
    // With 20 frames, 0 left picks the last one, index 19, and 3 left picks index 16.
    // `frames_left` must be below the number of frames. Boosted values have no frames and skip the
    // lookup.
    if (!is_boosted)
        if (const auto& frames = DiceFaceFrames::get_frames(value); !frames.empty())
            return frames[frames.size() - 1 - std::size_t(frames_left)].draw(canvas, tile, Color());
    StyleBox face = StyleBox::flat(is_boosted ? BOOSTED : IVORY, side * 0.24f);
    face.border = {0, 0, 0, side * 0.07f};
    face.border_color = is_boosted ? BOOSTED_EDGE : SHADE;
    canvas.box(face, tile);
    if (is_boosted) {
        const TextLayout number(std::to_string(value), {.font = {.family = "display"}, .size = side * 0.56f});
        canvas.layout(number, tile.center() - number.size() * 0.5f, BOOSTED_TEXT);
        return;
    }
    for (const int place : _pips(value)) {
        // Place 5 is in column 2 of row 1, which gives the offset (1, 0). On a tile of 100, that
        // pip is 25 to the right of the center and 2 above it.
        const Vec2 offset(float(place % 3 - 1), float(place / 3 - 1));
        canvas.disc(tile.center() + (offset * 0.25f - Vec2(0, 0.02f)) * side, side * 0.098f, PIP);
    }
}

void DieFace::draw(Canvas& canvas)
{
    // The largest square that fits, in the middle of the control.
    const float side = std::min(size().x, size().y);
    _draw_face(canvas, {(size() - side) * 0.5f, Vec2(side)}, _value, _frames_left);
}

Icon DieFace::icon(int value)
{
    return {.paint = [value](Canvas& canvas, const Rect& tile, Color) { _draw_face(canvas, tile, value); }};
}
