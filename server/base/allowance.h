#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <unordered_map>

/// A rate limit: `at_once` actions in one go, and `a_second` more with each second.
struct Rate {
    double a_second = 1;
    double at_once = 1;
};

/// Counts how much of a Rate has been used.
class Allowance {
public:
    /// Counts `actions` more. Returns false, and counts none, if that exceeds the limit. `now` is in milliseconds.
    bool take(const Rate& rate, std::int64_t now, int actions = 1)
    {
        _used = std::max(0.0, _used - double(now - _since) / 1000 * rate.a_second);
        _since = now;
        if (_used + actions > rate.at_once)
            return false;
        _used += actions;
        return true;
    }
    /// Undoes a `take` of one action.
    void give_back() { _used = std::max(0.0, _used - 1); }
    /// True if nothing of the limit is used any more.
    bool is_whole(const Rate& rate, std::int64_t now) const
    {
        return _used <= double(now - _since) / 1000 * rate.a_second;
    }

private:
    double _used = 0;
    std::int64_t _since = 0;
};

/// An Allowance for each player, IP address or other key.
class Allowances {
public:
    explicit Allowances(Rate rate) : _rate(rate) { }

    bool take(const std::string& who, std::int64_t now, int actions = 1)
    {
        if (_all.size() >= _next_clearance) {
            std::erase_if(_all, [&](const auto& entry) { return entry.second.is_whole(_rate, now); });
            _next_clearance = std::max<std::size_t>(1000, 2 * _all.size());
        }
        return _all[who].take(_rate, now, actions);
    }
    void give_back(const std::string& who) { _all[who].give_back(); }

private:
    Rate _rate;
    std::unordered_map<std::string, Allowance> _all;
    std::size_t _next_clearance = 1000;
};
