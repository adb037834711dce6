/*
 * Registers a scene that shows what the canvas can draw, with a layer of drifting particles as its
 * only widget. The sheet fills its background, then calls four tile functions in turn, each under
 * a translation of its own, so that they all draw from a local origin. They share the colours and
 * the canvas, whose stack each must leave as it found it: a push without its pop would shift the
 * tiles after it.
 */
#include "engine/scene/scenes.h"
#include "engine/ui/control.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/particles2d.h"
#include "tools/gallery/workshop/toolkit/open.h"

static constexpr Color WHITE;
static const Color INK = Color::hex("#0b0d18");
static const Color NIGHT = Color::hex("#1b2340");
static const Color GOLD = Color::hex("#ffd21f");
static const Color BLUE = Color::hex("#2f8cff");
static const Color RED = Color::hex("#ff3d4f");
static const Color GREEN = Color::hex("#2fcf5a");
// Nothing clips a tile to this size. Its drawings have to keep within it, as the next tile starts
// only 16 further right or 24 further down.
static constexpr Vec2 TILE{340, 170};

static void _draw_surfaces(Canvas& canvas)
{
    StyleBox card = StyleBox::flat(GOLD, 16);
    card.shadow_color = {0, 0, 0, 0.5f};
    card.shadow_size = 12;
    card.shadow_offset = {0, 4};
    canvas.box(card, {{0, 0}, {100, 48}});
    // The shadow keeps its default size and is only moved down by 5, in a darker green, which
    // gives the key a visible side.
    StyleBox key = StyleBox::flat(GREEN, 14);
    key.shadow_color = GREEN.darkened(0.4f);
    key.shadow_offset = {0, 5};
    canvas.box(key, {{116, 0}, {100, 44}});
    StyleBox glass = StyleBox::flat(WHITE.with_alpha(0.12f), 12);
    glass.border = Sides::all(2);
    glass.border_color = WHITE.with_alpha(0.5f);
    glass.shadow_color = {0, 0, 0, 0.5f};
    glass.shadow_size = 10;
    canvas.box(glass, {{232, 0}, {100, 48}});
    StyleBox accent = StyleBox::flat(BLUE, 10);
    accent.border.left = 5;
    accent.border_color = GOLD;
    canvas.box(accent, {{0, 76}, {100, 40}});
    StyleBox leaf = StyleBox::flat(BLUE);
    leaf.has_gradient = true;
    leaf.fill_below = RED;
    // A radius of 999 can't fit into a box of 60 by 40, so this sample depends on radii being
    // limited when the box is drawn.
    leaf.radii = {999, 0, 999, 0};
    canvas.box(leaf, {{116, 76}, {60, 40}});
    StyleBox halo;
    halo.shadow_color = GOLD;
    halo.shadow_size = 14;
    canvas.box(halo.round(12), {{194, 80}, {50, 32}});
    StyleBox pill = StyleBox::flat(WHITE, 999);
    pill.border = Sides::all(3);
    pill.border_color = RED;
    canvas.box(pill, {{262, 76}, {70, 40}});
}

static void _draw_shapes(Canvas& canvas)
{
    canvas.disc({18, 18}, 18, RED);
    canvas.ring({62, 18}, 16, 4, GOLD);
    canvas.arc({106, 18}, 16, -1.57f, 2.5f, 5, GREEN);
    canvas.line({134, 4}, {172, 32}, 3, WHITE);
    canvas.line({134, 32}, {172, 4}, 1, WHITE);
    // Ten points, a tenth of a turn apart, alternate between radius 20 and 8. Point 0 is the upper
    // tip at (200, -2), and point 5 the notch straight below the centre at (200, 26).
    std::vector<Vec2> star;
    for (int i = 0; i < 10; i++)
        star.push_back(Vec2(200, 18) + float(i % 2 ? 8 : 20) * Vec2(std::sin(0.6283f * i), -std::cos(0.6283f * i)));
    canvas.polygon(star, GOLD);
    const Vec2 tick[] = {{232, 18}, {242, 28}, {262, 6}};
    canvas.polyline(tick, 5, GREEN);
    const Vec2 zigzag[] = {{280, 32}, {290, 4}, {300, 32}, {310, 4}, {320, 32}, {332, 4}};
    canvas.polyline(zigzag, 3, BLUE);
    canvas.dashed_line({0, 50}, {332, 50}, 2, 8, WHITE.with_alpha(0.6f));

    canvas.push(Transform2D::make({60, 100}, 0.3f, {1, 1}));
    canvas.rounded({{-50, -22}, {100, 44}}, 10, WHITE);
    canvas.text("Tourné 🎲", {-42, 5}, {.bold = true}, 16, INK);
    // The clip covers the left 30 units of the card, so only that part of the red band, which is
    // 100 wide, shows. It is given in the turned coordinates.
    canvas.push_clip({{-50, -22}, {30, 44}});
    canvas.rect({{-50, -22}, {100, 10}}, RED);
    // Clips and transforms share one stack: the first pop ends the clip, the second one the
    // rotation.
    canvas.pop();
    canvas.pop();
    // Unequal scales show how round shapes are stretched: the disc of radius 16 comes out 44.8
    // wide and 22.4 high.
    canvas.push(Transform2D::make({150, 80}, 0, {1.4f, 0.7f}));
    canvas.disc({16, 28}, 16, RED);
    canvas.rounded({{40, 14}, {40, 28}}, 8, BLUE);
    canvas.pop();
    // Lies inside the frame, with its points in the opposite order. The span below passes it as a
    // list of one hole.
    const std::vector<Vec2> hole{{296, 84}, {296, 108}, {318, 108}, {318, 84}};
    const Vec2 frame[] = {{284, 74}, {332, 78}, {328, 118}, {288, 116}};
    canvas.polygon(frame, RED, std::span(&hole, 1));
}

static void _draw_letters(Canvas& canvas)
{
    const Font display{.family = "display"};
    canvas.text("VICTOIRE", {0, 40}, display, 40, WHITE, 8, BLUE);
    canvas.text("Ludo", {236, 40}, {.family = "title"}, 40, RED, 8, INK);
    const TextLayout word("Brillant", {.font = display, .size = 36});
    const auto gloss = make_canvas_shader("brillant", R"(
#define FILLS_LETTERS
vec4 paint() { return mix(vec4(1.0, 1.0, 0.6, 1.0), vec4(1.0, 0.3, 0.1, 1.0), smoothstep(0.3, 0.8, uv.y)); }
)");
    // The ink and its outline go first, as the shaded letters are drawn over them at the same
    // place. In the other order, the ink would hide the gradient.
    canvas.layout(word, {0, 56}, INK, 6, INK);
    canvas.shaded_layout(gloss, word, {0, 56});
    const TextLayout lines(
        "Un texte qui se replie, centré, et finit par des points de suspension parce qu’il est trop long.",
        {.size = 13, .align = HorizontalAlign::CENTER, .wrap = TextWrap::WORDS, .most_lines = 3}, 170);
    canvas.layout(lines, {162, 56}, WHITE);
    float x = 0;
    for (const float size : {9.f, 11.f, 13.f, 16.f, 20.f, 26.f}) {
        canvas.text("Âgé", {x, 142}, {}, size, WHITE);
        x += text_size("Âgé", {}, size).x + 12;
    }
}

static void _draw_scripts(Canvas& canvas)
{
    const char* const lines[] = {"Le cœur a ses raisons. « 0123456789 » × → − …", "Привет · Γειά · Բարև · გამარჯობა",
        "你好世界 · こんにちは · 안녕하세요", "مرحبا بك · שלום", "नमस्ते · สวัสดี · வணக்கம் · ሰላም",
        "👍🏽 👩‍🚀 🇫🇷🇧🇪 1️⃣ ❤️ 😀🎲🏆 ♟ ★"};
    // Six lines, 26 apart, put the last one at 146, still inside the tile's height of 170.
    float y = 16;
    for (const char* line : lines) {
        canvas.text(line, {0, y}, {}, 15, WHITE);
        y += 26;
    }
}

namespace {

/// Shows tiles in as many columns as fit.
class DrawingSheet : public Control {
public:
    DrawingSheet()
    {
        place(anchors::FULL);
        // The colour ramp starts and ends with an alpha of 0, so specks fade in and out instead of
        // popping up.
        auto& specks = add<Particles2D>(Particles2D::Recipe{.count = 40,
            .lifetime = 7,
            .explosiveness = 0,
            .is_endless = true,
            .spread = 15,
            .speed = {6, 16},
            .size = {4, 12},
            .color_ramp = {{0, {1, 0.9f, 0.6f, 0}}, {0.2f, {1, 0.9f, 0.6f, 0.5f}}, {1, {1, 0.9f, 0.6f, 0}}},
            .own = {.from_everywhere = true, .texture = Particles2D::soft_disc(), .shines = true}});
        specks.place(anchors::FULL);
        specks.start(7);
    }

private:
    void draw(Canvas& canvas) override
    {
        canvas.rect({{}, size()}, NIGHT);
        // A width of 800 gives int(780 / 340) = 2 columns. The minimum of 1 keeps the modulo and
        // the division below from dividing by zero on a narrow sheet.
        const int columns = std::max(1, int((size().x - 20) / TILE.x));
        int number = 0;
        for (const auto& draw_tile : {_draw_surfaces, _draw_shapes, _draw_letters, _draw_scripts}) {
            // With 2 columns, tile 3 is in column 1 and row 1, so its corner is at (24 + 356, 24 +
            // 194) = (380, 218).
            const Vec2 corner = Vec2(24) + Vec2(number % columns, number / columns) * (TILE + Vec2(16, 24));
            canvas.push({{1, 0}, {0, 1}, corner});
            draw_tile(canvas);
            canvas.pop();
            number++;
        }
    }
};

}

void add_drawing_gallery()
{
    scenes::add<DrawingSheet>("scenes/test/drawing");
}
