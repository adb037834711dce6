/*
 * Draws two centred lines of outlined, glossy letters with a small tag beside the lower one.
 * Outline, depth, gap and tag all scale with `_font_size`, so the static width functions can
 * measure a size before it is used. `fit` relies on that to try sizes, and `set_font_size` then
 * asks for a new layout and drawing.
 */
#include "game/home/menus/home/street_title.h"
#include "engine/gpu/shader.h"
#include "engine/ui/draw/canvas.h"
#include <glm/trigonometric.hpp>

static const Font BRUSH{.family = "title"};
static const Color INK = Color::hex("#0B0D18");
static const Color TOP_COLOR = Color::hex("#FFFFFF");
static const Color TAG_COLOR = Color::hex("#FFD21F");
const std::array<Color, 4> StreetTitle::CAMP_COLORS{
    Color::hex("#2F8CFF"), Color::hex("#2FCF5A"), Color::hex("#FF3D4F"), Color::hex("#FFCF1F")};
static constexpr float WORD_GAP = 0.12f; ///< a share of the font size, like LINE
static constexpr float LINE = 0.98f; ///< the two words nearly touch

static float _width_of(std::string_view text, float size)
{
    return text_size(text, BRUSH, size).x;
}

/// A shader that makes letters brighter at the top and darker at the bottom.
static std::shared_ptr<Shader> _gloss()
{
    // The shader is built on first use and then shared. `t` runs from 0 at 20% of the height to 1
    // at 82%: the light part ends by 0.42, the plain colour lasts until 0.55, and below it the
    // letter darkens to 78%.
    static const auto shader = make_canvas_shader("title_gloss", R"(
#define FILLS_LETTERS
uniform vec4 color;
vec4 paint()
{
    float t = clamp((uv.y - 0.2) / 0.62, 0.0, 1.0);
    vec3 lit = mix(color.rgb, vec3(1.0), 0.45);
    vec3 shade = color.rgb * 0.78;
    vec3 upper = mix(lit, color.rgb, smoothstep(0.30, 0.42, t));
    return vec4(mix(upper, shade, smoothstep(0.55, 1.0, t)), 1.0);
}
)");
    return shader;
}

static void _paint_word(Canvas& canvas, std::string_view word, Vec2 baseline, float size, std::span<const Color> colors)
{
    const float outline = std::round(StreetTitle::outline_px(size));
    // The outline is thick enough that a few copies look like an even depth.
    constexpr int STEPS = 3;
    // Paints from the farthest copy to the nearest, which lies on the baseline itself. At size 52
    // the depth is 9.36 pixels, so the copies are 3.12 pixels apart vertically.
    for (int i = STEPS; i >= 0; i--)
        canvas.text(word, baseline + Vec2(0.55f, 1) * (StreetTitle::depth_px(size) * float(i) / STEPS), BRUSH, size,
            INK, outline, INK);
    const float top = baseline.y - text_ascent(BRUSH, size);
    // Takes one byte as one letter, so words must be plain ASCII. The colours repeat when the word
    // is longer than their list.
    for (std::size_t i = 0; i < word.size(); i++) {
        const TextLayout letter(word.substr(i, 1), {.font = BRUSH, .size = size});
        _gloss()->set("color", colors[i % colors.size()]);
        // The width of all letters before this one gives its place, which keeps the fill over the
        // outline of the whole word.
        canvas.shaded_layout(_gloss(), letter, {baseline.x + _width_of(word.substr(0, i), size), top});
    }
}

StreetTitle::StreetTitle(float font_size) : _font_size(font_size)
{
    set_pointer_mode(PointerMode::IGNORE);
    set_rotation(glm::radians(TILT_DEG));
}

void StreetTitle::set_font_size(float font_size)
{
    if (std::exchange(_font_size, font_size) == font_size)
        return;
    content_changed();
    queue_redraw();
}

void StreetTitle::fit(float most_width, float largest)
{
    float size = largest;
    // Stops at the first size that fits. At the minimum it stops even if the title is still too
    // wide, and a `largest` below the minimum is used as it is.
    while (size > MIN_FONT_SIZE && line_width(size) > most_width)
        size -= 2;
    set_font_size(size);
}

float StreetTitle::line_width(float font_size)
{
    const float tag_size = std::floor(font_size * TAG_SCALE);
    const float bottom = _width_of("LUDO ", font_size) + _width_of(TAG, tag_size);
    return std::max(_width_of(TOP_WORD, font_size), bottom) + 2 * outline_px(font_size) + depth_px(font_size);
}

float StreetTitle::upper_width(float font_size)
{
    return _width_of(TOP_WORD, font_size) + 2 * outline_px(font_size);
}

float StreetTitle::content_height(float) const
{
    // At size 52 this is 101.92 for the lines and 20.8 for the outline, rounded up to 123.
    return std::ceil(2 * LINE * _font_size + 2 * outline_px(_font_size));
}

void StreetTitle::draw(Canvas& canvas)
{
    const float size = _font_size;
    const float tag_size = std::floor(size * TAG_SCALE);
    const float ascent = text_ascent(BRUSH, size);
    const float line = LINE * size;
    // Baseline of the upper word. The two lines lie around the middle of the control, one line
    // height each.
    const float first = this->size().y / 2 - line + ascent * 0.9f;
    const float middle = this->size().x / 2;
    _paint_word(canvas, TOP_WORD, {middle - _width_of(TOP_WORD, size) / 2, first}, size, std::array{TOP_COLOR});

    const float word = _width_of(BOTTOM_WORD, size);
    const float gap = size * WORD_GAP;
    // The lower word, the gap and the tag are centred as one group.
    const float left = middle - (word + gap + _width_of(TAG, tag_size)) / 2;
    _paint_word(canvas, BOTTOM_WORD, {left, first + line}, size, CAMP_COLORS);
    // The transform already carries the tag's place, so the tag is painted at the origin and turns
    // about the start of its baseline.
    canvas.push(Transform2D::make({left + word + gap, first + line - 0.42f * ascent}, glm::radians(-10.f), Vec2(1)));
    _paint_word(canvas, TAG, {}, tag_size, std::array{TAG_COLOR});
    canvas.pop();
}
