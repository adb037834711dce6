#include "server/tournaments/pairing.h"
#include <algorithm>
#include <numeric>

namespace {

constexpr int FREE = -2, ALONE = -1;

/// Tries what comes first, and takes it back when it leads nowhere.
class PairSearch {
public:
    explicit PairSearch(const std::function<bool(int, int)>& are_apart) : _are_apart(are_apart) { }

    bool find(int count, int alone, int exceptions)
    {
        opponents.assign(std::size_t(count), FREE);
        if (alone >= 0)
            _of(alone) = ALONE;
        return _pair_from(0, exceptions);
    }
    /// Many players always find others soon; the rest would take for ever.
    bool is_tired() const { return _steps > 1'000'000; }

    std::vector<int> opponents;

private:
    int& _of(int player) { return opponents[std::size_t(player)]; }

    bool _pair_from(int first, int exceptions)
    {
        const int count = int(opponents.size());
        while (first < count && _of(first) != FREE)
            first++;
        if (first == count)
            return true;
        for (int other = first + 1; other < count && !is_tired(); other++) {
            if (_of(other) != FREE)
                continue;
            _steps++;
            const bool is_exception = _are_apart(first, other);
            if (is_exception && exceptions == 0)
                continue;
            _of(first) = other;
            _of(other) = first;
            if (_pair_from(first + 1, exceptions - is_exception))
                return true;
            _of(first) = _of(other) = FREE;
        }
        return false;
    }

    const std::function<bool(int, int)>& _are_apart;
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
        std::ranges::sort(
            alone, {}, [&](int player) { return std::pair(times_without[std::size_t(player)], -player); });
    }
    PairSearch search(are_apart);
    for (int exceptions = 0; !search.is_tired(); exceptions++)
        for (const int player : alone)
            if (search.find(count, player, exceptions))
                return search.opponents;
    const std::function<bool(int, int)> never = [](int, int) { return false; };
    PairSearch anybody(never);
    anybody.find(count, alone[0], 0);
    return anybody.opponents;
}
