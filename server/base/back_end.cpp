/*
 * Keeps the back end's time and ends its parts in order. Alarms wait in a set sorted by due time,
 * and `step` moves the clock from one to the next.
 */
#include "server/base/back_end.h"
#include "engine/base/log.h"

BackEnd::BackEnd(ServerSettings settings, Background* background)
    : settings(std::move(settings)),
      database(this->settings.folder.empty() ? std::filesystem::path() : this->settings.folder / "ludo.db"),
      _own_background(background ? nullptr : std::make_unique<Background>()),
      _background(background ? background : _own_background.get())
{
}

BackEnd::~BackEnd()
{
    cut_ties();
    calls.end_running(); // they use the parts
    // One by one from the end, as a part may use those started before it.
    while (!_owned.empty())
        _owned.pop_back();
}

void BackEnd::attempt(const std::function<void()>& work)
{
    try {
        work();
    } catch (const std::exception& mistake) {
        log_error("BackEnd: unhandled exception: {}", mistake.what());
    }
}

void BackEnd::step(double seconds)
{
    const std::int64_t end = clock.microseconds() + std::int64_t(seconds * 1e6);
    while (!_alarms.empty() && _alarms.begin()->first <= end) {
        const auto [due, alarm] = *_alarms.begin();
        clock.advance(std::max(0.0, double(due - clock.microseconds()) / 1e6));
        // Stopped first, so that its function can set it again. With step(25), an alarm that keeps
        // setting itself to 10 seconds rings at 10 and 20.
        alarm->stop();
        attempt(alarm->_ring);
    }
    clock.advance(std::max(0.0, double(end - clock.microseconds()) / 1e6));
}

double BackEnd::idle_time() const
{
    constexpr double DAY = 86'400;
    return _alarms.empty() ? DAY : std::max(0.0, double(_alarms.begin()->first - clock.microseconds()) / 1e6);
}

double BackEnd::seconds_in_doubt()
{
    constexpr std::int64_t LEAP = 10 * 60;
    const std::int64_t passed = clock.milliseconds() / 1000, began_at = clock.unix_seconds() - passed;
    // The computed beginning only moves if the machine's clock is set. If it moves by 3600 seconds
    // when 100 have passed, the doubt lasts until 700, and 600 is returned.
    const std::int64_t former = std::exchange(_began_at, began_at);
    if (former > 0 && std::abs(began_at - former) > LEAP)
        _in_doubt_until = passed + LEAP;
    return double(_in_doubt_until - passed);
}

void Alarm::set(double seconds)
{
    stop();
    _due = _back_end.clock.microseconds() + std::int64_t(std::max(0.0, seconds) * 1e6);
    _back_end._alarms.emplace(_due, this);
}

void Alarm::stop()
{
    // The old due time is part of the key in the set, so it is needed for erasing while _due
    // becomes -1.
    if (is_set())
        _back_end._alarms.erase({std::exchange(_due, -1), this});
}

double Alarm::seconds_left() const
{
    return is_set() ? std::max(0.0, double(_due - _back_end.clock.microseconds()) / 1e6) : 0;
}
