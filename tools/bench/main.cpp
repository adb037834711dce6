/*
 * Collects the benchmarks, runs those named on the command line, or all of them, and prints the
 * figures as a table or as JSON. Each `Measurement` adds a copy of itself to a shared list when it
 * is constructed, and `main` works through that list. The timing functions that benchmarks call
 * are here too.
 */
#include "engine/base/json.h"
#include "engine/files/folder.h"
#include "tools/bench/bench.h"
#include <algorithm>
#include <chrono>
#include <fmt/core.h>
#include <vector>

using Steady = std::chrono::steady_clock;

// A local static is created at the first call. The list is therefore ready for a `Measurement`
// that is constructed before `main`, whatever the order of the source files.
static std::vector<Measurement>& _measurements()
{
    static std::vector<Measurement> all;
    return all;
}

Measurement::Measurement(const char* name, const char* description, double (*run)())
    : name(name),
      description(description),
      run(run)
{
    _measurements().push_back(*this);
}

// Returns the median time of one call. The number of calls in a round doubles until the round
// lasts 5 ms, so that reading the clock hardly counts. Work of 3 µs ends at 2,048 calls, as 1,024
// take only some 3.1 ms. `work` must bear being repeated that often.
double nanoseconds_of(const std::function<void()>& work)
{
    constexpr double ROUND_NANOSECONDS = 5e6; // at least
    constexpr int ROUNDS = 9;
    const auto time = [&](long calls) {
        const auto start = Steady::now();
        for (long i = 0; i < calls; i++)
            work();
        return std::chrono::duration<double, std::nano>(Steady::now() - start).count();
    };
    long calls = 1;
    while (time(calls) < ROUND_NANOSECONDS)
        calls *= 2;
    std::vector<double> rounds(ROUNDS);
    for (double& round : rounds)
        round = time(calls) / double(calls);
    std::ranges::nth_element(rounds, rounds.begin() + ROUNDS / 2);
    return rounds[ROUNDS / 2];
}

// For work that has to be undone before it can be done again. Each of the nine rounds calls `work`
// once, and `reset` runs after the clock has been read, so its time isn't counted.
double milliseconds_of(const std::function<void()>& work, const std::function<void()>& reset)
{
    std::vector<double> rounds(9);
    for (double& round : rounds) {
        const auto start = Steady::now();
        work();
        round = std::chrono::duration<double, std::milli>(Steady::now() - start).count();
        reset();
    }
    std::ranges::nth_element(rounds, rounds.begin() + 4);
    return rounds[4];
}

// The first 60 frames aren't timed, so that one-time preparations don't count. The result is a
// mean: 240 frames in two seconds give 120.
double frames_per_second(const std::function<void()>& frame)
{
    constexpr int WARM_UP = 60, FRAMES = 240;
    for (int i = 0; i < WARM_UP; i++)
        frame();
    const auto start = Steady::now();
    for (int i = 0; i < FRAMES; i++)
        frame();
    return FRAMES / std::chrono::duration<double>(Steady::now() - start).count();
}

/// ludo-bench [--json] [NAME…]
int main(int count, char** arguments)
{
    std::vector<std::string> wanted(arguments + 1, arguments + count);
    // Also takes the flag out of the list, or it would be looked up as a benchmark below.
    const bool as_json = std::erase(wanted, "--json") > 0;
    auto all = _measurements();
    // By name, except for the memory of the whole process: it is read before other measurements have used any.
    std::ranges::sort(all, {}, [](const auto& entry) {
        const std::string_view name = entry.name;
        // `false` comes before `true`, so the one name that equals the text is first.
        return std::pair(name != "match_rss_mb", name);
    });
    // All names are checked before anything runs, so a wrong one ends the program without a wait.
    for (const auto& name : wanted)
        if (std::ranges::none_of(all, [&](const auto& entry) { return name == entry.name; })) {
            fmt::print(stderr,
                "ludo-bench: there is no benchmark {}. Use: ludo-bench [--json] [NAME…]; without a name, it runs "
                "all.\n",
                name);
            return 1;
        }
    Json figures = Json::object();
    for (const auto& entry : all) {
        if (!wanted.empty() && std::ranges::find(wanted, entry.name) == wanted.end())
            continue;
        const FreshUserFolder folder; // settings that one measurement changes must not affect the next
        const double figure = entry.run();
        figures[entry.name] = figure;
        if (!as_json)
            fmt::print("{:28} {:>14.2f}  {}\n", entry.name, figure, entry.description);
    }
    if (as_json)
        fmt::print("{}\n", figures.dump());
}
