#pragma once
#include <cstdint>

/// From now on, what `Random::from_entropy` gives is the same in each run: for tools whose pictures are compared.
void repeat_chance(std::uint64_t seed);
