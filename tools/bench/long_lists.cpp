/*
 * Measures long lists in a scroll view: the time from nothing to the first frame, and the frame
 * rate while they scroll. Two functions supply the rows, one for players and one for chat
 * messages. `open_ms` and the local `frames_per_second` work with either, and both give NAN if
 * nothing can be drawn.
 */
#include "engine/gpu/texture.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/picture.h"
#include "engine/ui/widgets/scroll_view.h"
#include "tools/bench/bench.h"
#include "tools/bench/off_screen.h"
#include <chrono>

namespace {

using MakeRow = std::unique_ptr<Control> (*)(int row);

/// Creates a row for a player, with a picture and buttons.
std::unique_ptr<Control> make_player(int row)
{
    auto made = std::make_unique<PanelBox>();
    auto& line = made->add<Row>();
    Image photo(64, 64);
    // Each row has a texture of its own, filled with the lowest byte of its number: row 300 gets
    // 44.
    std::ranges::fill(photo.pixels, std::uint8_t(row));
    line.add<Picture>(std::make_shared<Texture>(photo)).set_minimum_size({48, 48});
    line.add<Label>("Joueuse numéro " + std::to_string(row)).set_horizontal(Align::FILL, 1);
    line.add<Label>("En ligne");
    line.add<Button>("Inviter");
    line.add<Button>("…");
    return made;
}

/// Creates a message of one to seven lines.
std::unique_ptr<Control> make_message(int row)
{
    auto made = std::make_unique<PanelBox>();
    auto& lines = made->add<Column>(2);
    lines.add<Label>("Joueuse " + std::to_string(row % 50)).set_translated(false);
    std::string text = std::to_string(row);
    // The length follows from the row number alone, so every run lays out the same texts: row 7
    // repeats the words 49 times, row 8 six times, and row 50 not at all.
    for (int i = 0; i < row * 7 % 50; i++)
        text += " et encore un mot";
    auto& label = lines.add<Label>(text);
    label.set_translated(false);
    label.set_wrap(true);
    lines.add<Label>("12:04");
    return made;
}

// `view` points to the list that was opened last. The tree owns it, so after `queue_free` and a
// frame the pointer must not be used until `open` has set it again.
struct BenchList : OffScreen {
    ScrollView* view = nullptr;

    void open(int count, MakeRow make_row, bool is_chat)
    {
        view = &tree.root().add<ScrollView>();
        view->place(anchors::FULL);
        view->set_follows_end(is_chat);
        view->add<LongList>(make_row).reset(count);
        frame();
    }
};

// Opens the list 15 times in the same tree and returns the median in milliseconds. The clock is
// read before the list is removed, and the extra frame lets that removal happen before the next
// round begins.
double open_ms(int count, MakeRow make_row, bool is_chat)
{
    BenchList bench;
    if (!bench.can_draw)
        return NAN;
    std::vector<double> rounds;
    for (int i = 0; i < 15; i++) {
        const auto start = std::chrono::steady_clock::now();
        bench.open(count, make_row, is_chat);
        rounds.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        bench.view->queue_free();
        bench.frame();
    }
    // Puts the median in its place without sorting the rest: of 15 rounds, seven are no slower and
    // seven no faster than number 7.
    std::ranges::nth_element(rounds, rounds.begin() + 7);
    return rounds[7];
}

/// Measures while the list is flung from one end towards the other, at some 2,200 units a second.
double frames_per_second(int count, MakeRow make_row, bool is_chat)
{
    BenchList bench;
    if (!bench.can_draw)
        return NAN;
    bench.open(count, make_row, is_chat);
    // A chat follows its end, so it has to be moved up from there, while the other list moves down
    // from its top. At 60 frames a second, 37 units a frame make 2,220 a second.
    const Vec2 step(0, is_chat ? -37 : 37);
    // The rate comes from the median time of a frame: 4,000,000 nanoseconds would give 250 frames
    // a second.
    return 1e9 / nanoseconds_of([&] {
        bench.view->set_offset(bench.view->offset() + step);
        bench.frame();
    });
}

}

MEASURE(long_list_open_ms, "10,000 rows with pictures, from nothing to their first picture, drawn by software")
{
    return open_ms(10'000, make_player, false);
}
MEASURE(long_list_fps, "frames a second while a list of 10,000 rows with pictures scrolls, drawn by software")
{
    return frames_per_second(10'000, make_player, false);
}
MEASURE(long_chat_open_ms, "a chat of 100,000 messages, from nothing to its first picture, drawn by software")
{
    return open_ms(100'000, make_message, true);
}
MEASURE(long_chat_fps, "frames a second while a chat of 100,000 messages scrolls, drawn by software")
{
    return frames_per_second(100'000, make_message, true);
}
