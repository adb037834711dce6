#pragma once
#include <algorithm>
#include <vector>

/// What one of several items needs of a length that they share.
struct Claim {
    float least = 0;
    float natural = 0; ///< what it takes if there is enough room
    float share = 0; ///< its part of the space left over, relative to the other shares

    /// Makes this claim large enough for both, as for two cells of a column.
    void join(const Claim& other)
    {
        least = std::max(least, other.least);
        natural = std::max(natural, other.natural);
        share = std::max(share, other.share);
    }
};

/// Returns the length that each item gets of `room`. Items without a share get their natural length as far as there is
/// room. The others divide the rest by their shares, but never get less than they need.
std::vector<float> share_out(const std::vector<Claim>& claims, float room);
