#pragma once
#include <cstdint>

/// Makes `Random::from_entropy` return the same generators in every run: for tools whose pictures are compared. Call it
/// before the first use of `chance`, so that it applies to the shared generator too.
void repeat_chance(std::uint64_t seed);
