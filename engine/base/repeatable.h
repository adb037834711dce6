#pragma once
#include <cstdint>

/// Makes `Random::from_entropy` return the same generators in every run: for tools whose pictures are compared.
void repeat_chance(std::uint64_t seed);
