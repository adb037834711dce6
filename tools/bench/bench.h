#pragma once
#include <functional>
#include <string>

/// A figure that ludo-bench prints. Its name is the key in the output, and stays the same. Its body measures and
/// returns the figure, or NAN if that wasn't possible.
///
///     MEASURE(signal_10_ns, "one signal, ten handlers") { return nanoseconds_of([&] { signal.emit(1); }); }
struct Measurement {
    Measurement(const char* name, const char* description, double (*run)());
    const char* name;
    const char* description;
    double (*run)();
};

#define MEASURE(key, description)                                                                                      \
    static double measure_##key();                                                                                     \
    static const Measurement key##_entry(#key, description, measure_##key);                                            \
    static double measure_##key()

/// Returns how long one call of `work` takes: the median of several rounds, each long enough to be exact.
double nanoseconds_of(const std::function<void()>& work);

/// Returns the median duration of nine calls of `work`. `reset` runs after each, and isn't measured.
double milliseconds_of(const std::function<void()>& work, const std::function<void()>& reset);

/// Returns how many times per second `frame` can be drawn, after a warm-up.
double frames_per_second(const std::function<void()>& frame);
