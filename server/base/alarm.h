#pragma once
#include <cstdint>
#include <functional>

class BackEnd;

/// A timer that calls a function once. It may be set again, even from within that function.
///
///     Alarm _turn_ends{back_end, [this] { _play_for_the_seat(); }};
///     _turn_ends.set(20);
class Alarm {
public:
    Alarm(BackEnd& back_end, std::function<void()> ring) : _back_end(back_end), _ring(std::move(ring)) { }
    ~Alarm() { stop(); }
    Alarm(const Alarm&) = delete;

    void set(double seconds);
    void stop();
    bool is_set() const { return _due >= 0; }
    double seconds_left() const; ///< 0 if not set

private:
    friend class BackEnd;

    BackEnd& _back_end;
    const std::function<void()> _ring;
    std::int64_t _due = -1; ///< in microseconds of the back end's clock; -1: not set
};
