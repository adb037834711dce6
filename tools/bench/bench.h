#pragma once
#include <functional>
#include <string>

/// A figure that ludo-bench prints. Its name is the key that stays; its body measures and returns the figure, or NAN
/// when that was not possible.
///
///     MEASURE(signal_10_ns, "one signal, ten handlers") { return nanoseconds_of([&] { signal.emit(1); }); }
struct Measurement {
    Measurement(const char* name, const char* what, double (*run)());
    const char* name;
    const char* what;
    double (*run)();
};

#define MEASURE(key, what)                                                                                             \
    static double measure_##key();                                                                                     \
    static const Measurement key##_entry(#key, what, measure_##key);                                                   \
    static double measure_##key()

/// What one call of `work` costs: the median of several rounds, each long enough to be exact.
double nanoseconds_of(const std::function<void()>& work);

/// How often a second `frame` can be drawn, once it has got going.
double frames_per_second(const std::function<void()>& frame);
