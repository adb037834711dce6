#pragma once
#include <algorithm>
#include <vector>

/// What one of several neighbours asks of the length that they share.
struct Claim {
    float least = 0;
    float natural = 0;
    float share = 0; ///< of what is left over

    void join(const Claim& other)
    {
        least = std::max(least, other.least);
        natural = std::max(natural, other.natural);
        share = std::max(share, other.share);
    }
};

/// The length that each gets of `room`. Whoever claims no share gets its natural length as far as there is room; the
/// rest goes to the others by their shares, though never less than they need.
std::vector<float> share_out(const std::vector<Claim>& claims, float room);
