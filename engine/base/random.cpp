/*
 * Chooses the seeds of new generators and computes gradient noise. After `repeat_chance`, seeds
 * are drawn from one seeded generator instead of the system, so they also depend on the order of
 * the calls.
 */
#include "engine/base/random.h"
#include "engine/base/repeatable.h"
#include <cmath>
#include <optional>
#include <random>

static std::optional<Random> repeated;

void repeat_chance(std::uint64_t seed)
{
    repeated.emplace(seed);
}

Random Random::from_entropy()
{
    if (repeated)
        return Random(repeated->next());
    std::random_device source;
    return Random((std::uint64_t(source()) << 32) ^ source());
}

Random& chance()
{
    static Random shared = Random::from_entropy();
    return shared;
}

// Hashes the grid point to an angle and returns the dot product of that unit direction with the
// offset (dx, dy), which is 0 at the grid point itself.
static double _slope(int x, int y, double dx, double dy, std::uint32_t seed)
{
    std::uint32_t hash = std::uint32_t(x) * 0x8DA6B343u ^ std::uint32_t(y) * 0xD8163841u ^ seed * 0xCB1AB31Fu;
    hash = (hash ^ (hash >> 15)) * 0x2C1B3C6Du;
    hash = (hash ^ (hash >> 12)) * 0x297A2D39u;
    const double angle = (hash ^ (hash >> 15)) * (6.283185307179586 / 4294967296.0);
    return dx * std::cos(angle) + dy * std::sin(angle);
}

double noise(double x, double y, std::uint32_t seed)
{
    const double left = std::floor(x);
    const double top = std::floor(y);
    const double dx = x - left;
    const double dy = y - top;
    // Runs from 0 to 1 and is flat at both ends, so neighbouring cells meet without a crease.
    const auto fade = [](double t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    const int ix = int(left);
    const int iy = int(top);
    const double upper = std::lerp(_slope(ix, iy, dx, dy, seed), _slope(ix + 1, iy, dx - 1, dy, seed), fade(dx));
    const double lower =
        std::lerp(_slope(ix, iy + 1, dx, dy - 1, seed), _slope(ix + 1, iy + 1, dx - 1, dy - 1, seed), fade(dx));
    // In a cell's centre, each slope reaches at most about 0.707; the factor stretches that to 1.
    return std::lerp(upper, lower, fade(dy)) * 1.414;
}
