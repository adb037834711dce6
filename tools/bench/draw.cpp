/*
 * Times drawing in its separate stages, so that a slow one can be told apart. ButtonPage records a
 * box and a text into one list for each button, and paints these lists at their places in a grid.
 * Recording needs no device, whereas painting needs recorded lists and a target off screen.
 */
#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/ui/draw/drawing.h"
#include "engine/ui/draw/painter.h"
#include "tools/bench/bench.h"

namespace {

/// A page of a thousand buttons, drawn as a tree of controls would draw it.
struct ButtonPage {
    static constexpr int COUNT = 1000;

    ButtonPage()
    {
        box.radii.fill(12);
        box.fill = Color::hex("#2F8CFF");
        box.border = Sides::all(2);
        box.border_color = Color::hex("#FFFFFF40");
        box.shadow_color = {0, 0, 0, 0.3f};
        box.shadow_size = 4;
        for (int i = 0; i < COUNT; i++)
            texts.emplace_back("Joueur " + std::to_string(i), TextStyle{.size = 14});
        lists.resize(COUNT);
    }
    void record()
    {
        for (std::size_t i = 0; i < COUNT; i++) {
            // The lists are reused, so without this each run would add to the last one.
            lists[i].clear();
            Canvas canvas(lists[i]);
            canvas.box(box, {{0, 0}, {100, 30}});
            canvas.layout(texts[i], {10, 6}, {});
        }
    }
    void paint(Painter& painter, float shift) const
    {
        painter.begin();
        for (int i = 0; i < COUNT; i++)
            painter.paint(lists[std::size_t(i)], {{1, 0}, {0, 1}, {float(i % 12) * 105, float(i / 12) * 33 + shift}});
        painter.end();
    }

    StyleBox box;
    std::vector<TextLayout> texts;
    std::vector<Drawing> lists;
};

}

MEASURE(record_1000_lists_ms, "recording the boxes and texts of 1,000 controls")
{
    ButtonPage page;
    return nanoseconds_of([&] { page.record(); }) / 1e6;
}

MEASURE(paint_1000_lists_ms, "painting 1,000 recorded lists that all move, by software if there is no GPU")
{
    ButtonPage page;
    page.record();
    gpu::start_off_screen();
    RenderTarget target({1280, 2800});
    Painter painter;
    float shift = 0;
    return nanoseconds_of([&] {
        gpu::draw_to(&target);
        // Runs through 1 to 9 and then 0, so every list has moved since the previous frame.
        page.paint(painter, shift = shift < 9 ? shift + 1 : 0);
    }) / 1e6;
}

MEASURE(shape_text_us, "measuring a line that was never seen before")
{
    int count = 0;
    return nanoseconds_of([&] { text_size("Joueur " + std::to_string(count++), {}, 18); }) / 1e3;
}
