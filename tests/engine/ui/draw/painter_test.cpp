/*
 * Records canvas calls into a drawing, paints it off screen into a target of 200 x 100 pixels and
 * compares single pixels or covered areas with calculated values. A test calls record() first,
 * then paint(), which also reads the picture back, and only then expect() or coverage(). The
 * drawing stays recorded, so that it can be painted again with another transform, tint or density.
 */
#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/gpu/texture.h"
#include "engine/ui/draw/drawing.h"
#include "engine/ui/draw/painter.h"
#include <epoxy/gl.h>
#include <gtest/gtest.h>

static constexpr Color RED{1, 0, 0, 1}, GREEN{0, 1, 0, 1}, BLUE{0, 0, 1, 1}, WHITE{1, 1, 1, 1}, CLEAR{0, 0, 0, 0};

namespace {

/// Draws into a picture and checks single pixels of it.
class PainterTest : public testing::Test {
protected:
    // A skip in SetUp() also keeps the test body from running, so no test draws without a context.
    void SetUp() override
    {
        if (!gpu::start_off_screen())
            GTEST_SKIP() << "no OpenGL here";
    }
    template <class Draw> void record(Draw draw)
    {
        _list.clear();
        Canvas canvas(_list);
        draw(canvas);
    }
    // The target is cleared to full transparency, so the alpha of a pixel later tells how much of
    // it was covered. The picture is read only after end(), and it replaces the one of the
    // previous call.
    void paint(const Transform2D& place = {}, Color tint = {}, float density = 1)
    {
        gpu::draw_to(&_target);
        gpu::clear(CLEAR);
        painter.begin(density);
        painter.paint(_list, place, tint);
        painter.end();
        _image = _target.read();
    }
    // For a transparent colour only alpha is compared, since the other parts of an empty pixel
    // mean nothing. Colours are expected without being multiplied by alpha: half transparent red
    // is 1, 0, 0, 0.5.
    void expect(int x, int y, Color color, int tolerance = 2) const
    {
        const std::uint8_t* pixel = _image.at(x, y);
        const float expected[] = {color.r, color.g, color.b, color.a};
        for (int c = 0; c < 4; c++)
            if (color.a > 0 || c == 3)
                EXPECT_NEAR(pixel[c], expected[c] * 255, tolerance) << "part " << c << " at " << x << ", " << y;
    }
    /// Returns how much of a rectangle is covered, from 0 to 1.
    double coverage(const Rect& area) const
    {
        double sum = 0;
        for (int y = int(area.position.y); y < int(area.end().y); y++)
            for (int x = int(area.position.x); x < int(area.end().x); x++)
                sum += _image.at(x, y)[3] / 255.;
        return sum / double(area.size.x * area.size.y);
    }

    const Image& image() const { return _image; }
    Painter painter;

private:
    Drawing _list;
    RenderTarget _target{{200, 100}};
    Image _image;
};

}

TEST_F(PainterTest, DrawsBoxesWithSharpEdgesAndRoundCorners)
{
    record([](Canvas& canvas) {
        StyleBox box = StyleBox::flat(RED, 16);
        box.border = {0, 0, 0, 4};
        box.border_color = GREEN;
        box.shadow_color = BLUE;
        box.shadow_offset = {0, 6};
        // The box covers y from 10 to 49, with the border in its last four rows, 46 to 49. The
        // shadow lies 6 lower, so it shows from 50 to 55.
        canvas.box(box, {{10, 10}, {80, 40}});
        // The right edge at 140.4 is expected to snap to 140: pixel 139 is full and 140 is empty.
        canvas.rect({{120, 10}, {20.4f, 20}}, WHITE);
    });
    paint();
    expect(50, 30, RED);
    expect(50, 10, RED);
    expect(50, 9, CLEAR);
    expect(50, 45, RED);
    expect(50, 46, GREEN);
    expect(50, 49, GREEN);
    expect(50, 50, BLUE);
    expect(50, 56, CLEAR);
    expect(11, 11, CLEAR);
    expect(10, 30, RED);
    expect(139, 20, WHITE);
    expect(140, 20, CLEAR);
    expect(119, 20, CLEAR);
    EXPECT_EQ(painter.counts().draw_calls, 1);
}

TEST_F(PainterTest, ReusesAListWhileItMovesRotatesAndFades)
{
    record([](Canvas& canvas) { canvas.rect({{-20, -10}, {40, 20}}, {0.5f, 0.5f, 0.5f, 1}); });
    // The rectangle is scaled to 80 x 20 before a quarter turn, so it covers x from 90 to 110 and
    // y from 10 to 90. The tint multiplies: 0.5 grey times 2, 1, 0 gives 1, 0.5, 0.
    paint(Transform2D::make({100, 50}, 1.5707963f, {2, 1}), {2, 1, 0, 0.5f});
    expect(100, 50, {1, 0.5f, 0, 0.5f});
    expect(100, 15, {1, 0.5f, 0, 0.5f}); // the rectangle is now upright
    expect(115, 50, CLEAR);
    // At density 2 one unit is two pixels: the centre moves to 100, 50 and the size becomes 80 x
    // 40, so x runs from 60 to 139 and y from 30 to 69.
    paint(Transform2D::make({50, 25}, 0, {1, 1}), {}, 2);
    expect(61, 31, {0.5f, 0.5f, 0.5f, 1});
    expect(139, 69, {0.5f, 0.5f, 0.5f, 1});
    expect(140, 69, CLEAR);
}

TEST_F(PainterTest, ClipsAtEveryAngle)
{
    record([](Canvas& canvas) {
        // The first clip is a square turned by 45 degrees, a rhombus that reaches 28.3 from its
        // centre. The second transform turns the axes back, and its clip keeps the upper half.
        // Pixel 118, 35 is within that half, but 18.5 + 14.5 = 33 is beyond the rhombus.
        canvas.push(Transform2D::make({100, 50}, 0.785398f, {1, 1}));
        canvas.push_clip({{-20, -20}, {40, 40}});
        canvas.push(Transform2D::make({0, 0}, -0.785398f, {1, 1}));
        canvas.push_clip({{-100, -50}, {200, 50}});
        canvas.rect({{-100, -50}, {200, 100}}, RED);
        canvas.pop();
        canvas.pop();
        canvas.pop();
        canvas.pop();
        // Four pops match two transforms and two clips. If one were left, this square would be
        // moved or cut away.
        canvas.rect({{0, 90}, {10, 10}}, GREEN);
    });
    paint();
    expect(100, 25, RED); // within the upper half of a rhombus
    expect(124, 48, RED);
    expect(118, 35, CLEAR);
    expect(100, 55, CLEAR);
    expect(5, 95, GREEN);
}

TEST_F(PainterTest, SoftShapesKeepTheirSize)
{
    record([](Canvas& canvas) {
        canvas.disc({25, 25}, 20, RED);
        // The width is centred on the radius: 18 with a width of 4 reaches from 16 to 20, hence
        // 400 - 256 below.
        canvas.ring({75, 25}, 18, 4, RED);
        // A square of 40 x 40 with a notch of 40 x 30 / 2 = 600 cut in from below; 130, 30 lies in
        // the notch.
        const Vec2 concave[] = {{110, 5}, {150, 5}, {150, 45}, {130, 15}, {110, 45}};
        canvas.polygon(concave, RED);
        const Vec2 corner[] = {{10, 60}, {40, 60}, {40, 90}};
        canvas.polyline(corner, 4, RED.with_alpha(0.5f));
        canvas.arc({80, 75}, 15, 0, 3.14159f, 6, RED);
    });
    paint();
    EXPECT_NEAR(coverage({{0, 0}, {50, 50}}), 3.14159 * 400 / 2500, 0.004);
    EXPECT_NEAR(coverage({{50, 0}, {50, 50}}), 3.14159 * (400 - 256) / 2500, 0.004);
    EXPECT_NEAR(coverage({{100, 0}, {60, 50}}), (1600. - 600) / 3000, 0.006);
    expect(130, 30, CLEAR);
    expect(40, 60, RED.with_alpha(0.5f)); // no pixel is covered twice where the line bends
    EXPECT_NEAR(coverage({{60, 50}, {40, 50}}), 3.14159 * 15 * 6 / 2000, 0.004);
}

TEST_F(PainterTest, DrawsTextWhereTheLayoutMeasuredIt)
{
    const TextLayout word("Hi", {.size = 40});
    record([&](Canvas& canvas) {
        canvas.layout(word, {20, 10}, WHITE);
        canvas.text("😀", {120, 50}, {}, 30, WHITE.with_alpha(0.5f));
    });
    paint();
    const Rect box{{20, 10}, glm::ceil(word.size())};
    EXPECT_GT(coverage(box), 0.1);
    // Both sides are numbers of covered pixels, in the measured box and in the whole left part of
    // the picture. They differ if a letter extends beyond its box. The part ends at 110 to leave
    // out the emoji.
    EXPECT_NEAR(coverage(box) * box.size.x * box.size.y, coverage({{0, 0}, {110, 100}}) * 11000, 1);
    expect(int(20 + text_size("H", {}, 40).x / 2), int(10 + word.ascent()) - 1, CLEAR); // between the legs of the H
    expect(137, 42, {1, 0.8f, 0.2f, 0.5f}, 60); // an emoji keeps its colours
}

TEST_F(PainterTest, DrawsEachRunInItsColor)
{
    // Marks start at byte offsets, so 3, 6 and 9 are the second, third and fourth character. The
    // last mark has no colour and returns to that of the layout call, while caret() counts
    // characters.
    const TextMark marks[] = {{.start = 3, .color = RED}, {.start = 6, .color = GREEN}, {.start = 9}};
    const TextLayout blocks("███████", {.size = 20}, 0, std::span(marks)); // each character has three bytes
    record([&](Canvas& canvas) { canvas.layout(blocks, {10, 10}, BLUE); });
    paint();
    const Color colors[] = {BLUE, RED, GREEN, BLUE};
    for (int i = 0; i < 4; i++)
        expect(int(10 + (blocks.caret(i).position.x + blocks.caret(i + 1).position.x) / 2), 22, colors[i]);
}

TEST_F(PainterTest, IsAsSharpUpsideDown)
{
    record([&](Canvas& canvas) {
        canvas.rounded_outline({{10.3f, 10.3f}, {120, 40}}, 8, 1, GREEN);
        canvas.layout(TextLayout("À toi, Éloïse !", {.size = 15}), {20, 20}, WHITE);
    });
    paint();
    // A copy, because the next paint() overwrites the picture that image() refers to.
    const Image upright = image();
    // Half a turn followed by the shift maps x, y to 200 - x, 100 - y, so pixel x ends up at 199 -
    // x. Edges at 10.3 have to be softened alike in both directions.
    paint(Transform2D::make({200, 100}, 3.14159265f, {1, 1}));
    for (int y = 0; y < 100; y++)
        for (int x = 0; x < 200; x++)
            ASSERT_NEAR(upright.at(x, y)[3], image().at(199 - x, 99 - y)[3], 2) << x << ", " << y;
}

TEST_F(PainterTest, DashesContinueAroundCorners)
{
    record([&](Canvas& canvas) {
        // The path is 20 + 80 = 100 long and holds four dashes of 15 with gaps of 10. The corner
        // at 20 falls into the gap from 15 to 25. Dashes that started anew there would add up to
        // 65 instead of 60.
        const Vec2 path[] = {{10, 10}, {30, 10}, {30, 90}};
        canvas.dashed_polyline(path, 2, 15, 10, RED);
    });
    paint();
    expect(20, 10, RED);
    expect(28, 10, CLEAR);
    expect(30, 20, RED);
    expect(30, 34, CLEAR);
    expect(30, 45, RED);
    EXPECT_NEAR(coverage({{0, 0}, {50, 100}}) * 5000, 2 * (15 * 4), 2);
}

TEST_F(PainterTest, PlacesATextureAndAnOutline)
{
    Image image(2, 1);
    const std::uint8_t pixels[] = {255, 0, 0, 255, 0, 0, 255, 255};
    std::copy(std::begin(pixels), std::end(pixels), image.pixels.begin());
    const auto texture = std::make_shared<Texture>(image);
    record([&](Canvas& canvas) {
        // The last rectangle selects the right pixel of the texture, so the whole square is blue.
        // Shine adds colours: red over blue gives 1, 0, 1.
        canvas.picture(texture, {{0, 0}, {50, 50}}, {}, {{1, 0}, {1, 1}});
        canvas.push_shine();
        canvas.rect({{0, 0}, {25, 50}}, RED);
        canvas.pop();
        canvas.text("l", {100, 80}, {.bold = true}, 80, WHITE, 16, GREEN);
    });
    paint();
    expect(40, 25, BLUE);
    expect(10, 25, {1, 0, 1, 1});
    const float stem = 100 + text_size("l", {.bold = true}, 80).x / 2;
    expect(int(stem), 50, WHITE);
    expect(int(stem) + 10, 50, GREEN);
    expect(int(stem) + 17, 50, CLEAR);
}

TEST_F(PainterTest, TexturesKeepTheirUnits)
{
    const Texture picture(Image(2, 2)), letters(Image(2, 2), {.has_mipmaps = true});
    picture.bind(0);
    letters.bind(1);
    int bound = 0;
    // glGetIntegerv reports the binding of the active unit, so unit 0 is selected first.
    glActiveTexture(GL_TEXTURE0);
    glGetIntegerv(GL_TEXTURE_BINDING_2D, &bound);
    EXPECT_EQ(unsigned(bound), picture.handle());
}

TEST_F(PainterTest, FillsWithCustomShaders)
{
    const auto halves = make_canvas_shader("moitiés",
        "#define FILLS_LETTERS\nuniform vec4 ink; vec4 paint() { return uv.y < 0.5 ? ink : "
        "vec4(0.0, 1.0, 0.0, 1.0); }");
    record([&](Canvas& canvas) {
        halves->set("ink", RED);
        canvas.shaded(halves, {{0, 0}, {50, 50}});
        // Nothing has been painted yet at this point, so each recorded shape must keep the value
        // that "ink" had when it was added.
        halves->set("ink", BLUE);
        canvas.shaded(halves, {{60, 0}, {50, 50}});
        canvas.shaded_layout(halves, TextLayout("I", {.font = {.bold = true}, .size = 80}), {150, 0});
    });
    paint();
    expect(25, 10, RED);
    expect(25, 40, GREEN);
    expect(85, 10, BLUE);
    const int stem = int(150 + text_size("I", {.bold = true}, 80).x / 2);
    expect(stem, 40, BLUE);
    expect(stem, 70, GREEN);
    expect(stem + 15, 70, CLEAR);
}
