#pragma once
#include <cstdint>
#include <functional>

class BackEnd;

/// Rings once when its time has come. It may be set again, also while it rings.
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
    double seconds_left() const;

private:
    friend class BackEnd;

    BackEnd& _back_end;
    const std::function<void()> _ring;
    std::int64_t _due = -1; ///< by the back end's clock, in microseconds
};
