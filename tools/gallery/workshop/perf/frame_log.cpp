/*
 * Turns three signals of the tree into one record per frame. `frame_started` and `drawing` only
 * note the time, and `drawn` combines both notes into a record, so the signals must come in that
 * order.
 */
#include "tools/gallery/workshop/perf/frame_log.h"
#include "engine/scene/tree.h"
#include <chrono>

using Steady = std::chrono::steady_clock;
static const Steady::time_point BEGINNING = Steady::now();

std::int64_t wall_time()
{
    return std::chrono::duration_cast<std::chrono::microseconds>(Steady::now() - BEGINNING).count();
}

FrameLog::FrameLog(Tree& tree) : _tree(tree)
{
    // Asking for a draw in each frame keeps records coming while nothing on the screen changes.
    tree.frame_started.connect(this, [this] {
        _begun = wall_time();
        if (_records)
            _tree.request_draw();
    });
    tree.drawing.connect(this, [this] { _drawing = wall_time(); });
    tree.drawn.connect(this, [this] {
        _last_drawn = wall_time();
        if (_records)
            _frames.push_back({_last_drawn, double(_drawing - _begun) / 1000, double(_last_drawn - _drawing) / 1000});
    });
}

void FrameLog::record(bool records)
{
    _records = records;
    _tree.request_draw();
}

double FrameLog::interval_ms(std::size_t frame, std::int64_t start) const
{
    // With a start of 1000, frames drawn at 5000 and 21000 give 4 ms and 16 ms.
    return double(_frames[frame].at - (frame == 0 ? start : _frames[frame - 1].at)) / 1000;
}

double FrameLog::longest_ms(std::int64_t start) const
{
    double longest = 0;
    for (std::size_t i = 0; i < _frames.size(); i++)
        longest = std::max(longest, interval_ms(i, start));
    return longest;
}

int FrameLog::hitches(std::int64_t start) const
{
    int count = 0;
    for (std::size_t i = 0; i < _frames.size(); i++)
        count += interval_ms(i, start) >= HITCH_MS;
    return count;
}
