#include "engine/platform/main_loop.h"
#include <chrono>
#include <thread>

using Steady = std::chrono::steady_clock;

namespace {

/// Turns the device's clocks into frames of bearable length.
class FrameClock {
public:
    explicit FrameClock(Clock& clock) : _clock(clock) { }

    double since_last() const { return std::chrono::duration<double>(Steady::now() - _last).count(); }

    /// Begins the next frame and gives the length of the one before, `most` at most. After a stall the game goes on
    /// where it was, and only the readings of its clock jump.
    double next(double most)
    {
        const double passed = since_last();
        _last = Steady::now();
        _follow_calendar();
        if (passed > most)
            _clock.advance(passed - most);
        return std::min(passed, most);
    }

private:
    /// The device slept, or its clock was set: the calendar moves along.
    void _follow_calendar()
    {
        const double jump = _calendar_lead() - _lead;
        if (std::abs(jump) < 1)
            return;
        _lead += jump;
        _clock.set_unix_milliseconds(_clock.unix_milliseconds() + std::int64_t(jump * 1000));
    }
    static double _calendar_lead()
    {
        return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count()
            - std::chrono::duration<double>(Steady::now().time_since_epoch()).count();
    }

    Clock& _clock;
    Steady::time_point _last = Steady::now();
    double _lead = _calendar_lead();
};

}

void run(Tree& tree, Device& device)
{
    constexpr double LONGEST_FRAME = 0.1;
    constexpr double UNSEEN_FRAME = 0.2; // a match goes on behind other windows, but nobody needs it to be smooth
    bool has_picture = false;
    Connection drawn = tree.drawn.connect([&] { has_picture = true; });
    Connection exposed = device.exposed.connect([&] { tree.request_draw(); });
    FrameClock clock(tree.clock());
    while (!device.wants_quit()) {
        if (const double rest = tree.idle_time(); rest > 0) {
            device.rest(rest);
            // What was slept belongs to the stillness, not to what an event now sets in motion.
            tree.step(clock.next(std::max(rest, LONGEST_FRAME)));
        }
        const bool is_hidden = device.facts().is_hidden;
        if (is_hidden)
            device.rest(UNSEEN_FRAME);
        device.collect_events(tree.input());
        tree.step(clock.next(is_hidden ? 2 * UNSEEN_FRAME : LONGEST_FRAME));
        if (std::exchange(has_picture, false) && !device.facts().is_hidden)
            device.present();
        // Showing a picture waits for the screen; a little less than a frame leaves it that.
        const double left = 0.9 / device.facts().refresh_rate - clock.since_last();
        if (left > 0)
            std::this_thread::sleep_for(std::chrono::duration<double>(left));
    }
    drawn.disconnect();
    exposed.disconnect();
}
