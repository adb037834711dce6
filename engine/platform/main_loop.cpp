#include "engine/platform/main_loop.h"
#include <chrono>
#include <thread>

using Steady = std::chrono::steady_clock;

namespace {

/// Measures the length of the frames, and limits it.
class FrameClock {
public:
    explicit FrameClock(Clock& clock) : _clock(clock) { }

    double since_last() const { return std::chrono::duration<double>(Steady::now() - _last).count(); }

    /// Begins the next frame and returns the length of the previous one, but not more than `most`. After a stall, the
    /// game continues where it was, and only its clock jumps ahead.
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
    /// Corrects the calendar time if the device has slept or its clock was set.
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
    constexpr double UNSEEN_FRAME = 0.2; // a match continues in a hidden window, but need not be smooth
    bool has_picture = false;
    Connection drawn = tree.drawn.connect([&] { has_picture = true; });
    Connection exposed = device.exposed.connect([&] { tree.request_draw(); });
    FrameClock clock(tree.clock());
    while (!device.wants_quit()) {
        if (const double rest = tree.idle_time(); rest > 0) {
            device.rest(rest);
            // Use up the time slept before the events, so that it doesn't count for what they start.
            tree.step(clock.next(std::max(rest, LONGEST_FRAME)));
        }
        const bool is_hidden = device.facts().is_hidden;
        if (is_hidden)
            device.rest(UNSEEN_FRAME);
        device.collect_events(tree.input());
        tree.step(clock.next(is_hidden ? 2 * UNSEEN_FRAME : LONGEST_FRAME));
        if (std::exchange(has_picture, false) && !device.facts().is_hidden)
            device.present();
        // `present` waits for the screen. Sleeping a little less than a frame leaves time for that.
        const double left = 0.9 / device.facts().refresh_rate - clock.since_last();
        if (left > 0)
            std::this_thread::sleep_for(std::chrono::duration<double>(left));
    }
    drawn.disconnect();
    exposed.disconnect();
}
