#pragma once
#include <cstdint>

/// Seedable random numbers: the same seed gives the same sequence on every machine.
class Random {
public:
    explicit Random(std::uint64_t seed = 1) { set_seed(seed); }
    /// Returns a generator with another seed in every run.
    static Random from_entropy();

    void set_seed(std::uint64_t seed)
    {
        for (auto& part : _state) {
            seed += 0x9E3779B97F4A7C15u;
            std::uint64_t z = (seed ^ (seed >> 30)) * 0xBF58476D1CE4E5B9u;
            z = (z ^ (z >> 27)) * 0x94D049BB133111EBu;
            part = std::uint32_t((z ^ (z >> 31)) >> 32);
        }
        _state[3] |= 1;
    }

    std::uint32_t next()
    {
        const std::uint32_t result = _turn(_state[0] + _state[3], 7) + _state[0];
        const std::uint32_t shifted = _state[1] << 9;
        _state[2] ^= _state[0];
        _state[3] ^= _state[1];
        _state[1] ^= _state[2];
        _state[0] ^= _state[3];
        _state[2] ^= shifted;
        _state[3] = _turn(_state[3], 11);
        return result;
    }
    /// Returns 0 to `count` - 1, or 0 if `count` is 0.
    std::uint32_t below(std::uint32_t count) { return std::uint32_t((std::uint64_t(next()) * count) >> 32); }
    /// Both ends included.
    int between(int lowest, int highest) { return lowest + int(below(std::uint32_t(highest - lowest) + 1)); }
    /// 0 included, 1 excluded.
    double unit() { return next() * (1.0 / 4294967296.0); }
    double between(double lowest, double highest) { return lowest + unit() * (highest - lowest); }

private:
    static std::uint32_t _turn(std::uint32_t value, int bits) { return (value << bits) | (value >> (32 - bits)); }

    std::uint32_t _state[4];
};

/// The shared generator, for random numbers that nobody needs to reproduce.
Random& chance();

/// Smooth 2D noise, from about -1 to 1. The same seed always gives the same pattern.
double noise(double x, double y, std::uint32_t seed = 0);
