/*
 * Pairs players so that as few pairs as practical break the wish to keep certain players apart
 * from each other's company, using a search that steps back from dead ends. The caller's rule,
 * `are_apart`, says which two may meet freely; pair_up() allows more exceptions to it each time
 * the search fails. The result holds each player's opponent by index, or -1 for the one left
 * alone.
 */
#include "server/tournaments/pairing.h"
#include <algorithm>
#include <numeric>

namespace {

// Both are negative, so they can't be mistaken for the index of an opponent.
constexpr int FREE = -2, ALONE = -1;

/// Tries the first possibility, and takes it back if it leads nowhere.
class PairSearch {
public:
    PairSearch(int count, const std::function<bool(int, int)>& are_apart)
        : _count(count),
          _are_apart(are_apart),
          _known(std::size_t(count) * std::size_t(count))
    {
    }

    /// Returns false if there is no solution, or if finding it takes too long.
    bool find(const std::vector<int>& alone, int exceptions)
    {
        // The steps are counted for the whole call, across all candidates for being alone.
        _steps = 0;
        return std::ranges::any_of(alone, [&](int player) {
            opponents.assign(std::size_t(_count), FREE);
            if (player >= 0)
                _of(player) = ALONE;
            return _pair_from(0, exceptions);
        });
    }

    std::vector<int> opponents;

private:
    int& _of(int player) { return opponents[std::size_t(player)]; }

    /// Calls `are_apart` only once for each pair.
    bool _is_apart(int one, int other)
    {
        // UNKNOWN must stay first: `_known` is filled with zeros at the start.
        enum : char { UNKNOWN, TOGETHER, APART };
        char& relation = _known[std::size_t(one) * std::size_t(_count) + std::size_t(other)];
        if (relation == UNKNOWN)
            relation = _are_apart(one, other) ? APART : TOGETHER;
        return relation == APART;
    }
    bool _pair_from(int first, int exceptions)
    {
        // Everyone before `first` is settled, so the next free player only needs to look at later
        // ones.
        while (first < _count && _of(first) != FREE)
            first++;
        return first == _count || _pair(first, exceptions, false)
            || (exceptions > 0 && _pair(first, exceptions - 1, true));
    }
    bool _pair(int first, int exceptions, bool is_exception)
    {
        constexpr int MOST_STEPS = 20'000;
        for (int other = first + 1; other < _count && _steps < MOST_STEPS; other++) {
            if (_of(other) != FREE)
                continue;
            _steps++;
            // An ordinary pair must be apart, an exception must not be, so the two passes never
            // try the same pair.
            if (_is_apart(first, other) != is_exception)
                continue;
            _of(first) = other;
            _of(other) = first;
            if (_pair_from(first + 1, exceptions))
                return true;
            // Both must be free again before the next candidate is tried.
            _of(first) = _of(other) = FREE;
        }
        return false;
    }

    const int _count;
    const std::function<bool(int, int)>& _are_apart;
    std::vector<char> _known;
    int _steps = 0;
};

}

std::vector<int> pair_up(
    const std::vector<int>& times_without, const std::function<bool(int one, int other)>& are_apart)
{
    const int count = int(times_without.size());
    std::vector<int> alone{-1};
    if (count % 2 == 1) {
        alone.resize(std::size_t(count));
        std::iota(alone.begin(), alone.end(), 0);
        // The lowest count is tried first, and among equals the highest index: {1, 0, 0} gives the
        // order 2, 1, 0.
        std::ranges::sort(
            alone, {}, [&](int player) { return std::pair(times_without[std::size_t(player)], -player); });
    }
    PairSearch search(count, are_apart);
    // The allowance grows as 0, 1, 3, 7, so few searches are needed even when many exceptions are.
    for (int exceptions = 0; !search.find(alone, exceptions);)
        exceptions = 2 * exceptions + 1; // once all may be exceptions, the first try succeeds
    return search.opponents;
}
