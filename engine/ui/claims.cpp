/*
 * Divides a length in two rounds. Items without a share grow from their least towards their
 * natural length, all by the same fraction; the others then divide the rest.
 */
#include "engine/ui/claims.h"

std::vector<float> share_out(const std::vector<Claim>& claims, float room)
{
    std::vector<float> lengths(claims.size());
    float free = room, demand = 0, shares = 0;
    for (const Claim& claim : claims) {
        free -= claim.least;
        shares += claim.share;
        demand += claim.share > 0 ? 0 : claim.natural - claim.least;
    }
    const float part = demand > 0 && free > 0 ? std::min(1.0f, free / demand) : 0;
    for (std::size_t i = 0; i < claims.size(); i++) {
        lengths[i] = claims[i].least;
        if (claims[i].share <= 0) {
            lengths[i] += (claims[i].natural - claims[i].least) * part;
            room -= lengths[i];
        }
    }
    // An item that needs more than its share gets what it needs and drops out; the others then share what remains.
    std::vector<bool> has_left(claims.size());
    const auto needs_more = [&](std::size_t i) {
        return claims[i].share > 0 && !has_left[i] && claims[i].least * shares > room * claims[i].share + 1e-3f;
    };
    // With 300 for two equal shares that need 200 and 50, the first drops out with 200 and the
    // second gets 100. Each time the search starts over, because less room per share can make an
    // earlier item drop out too.
    for (std::size_t i = 0; i < claims.size();) {
        if (!needs_more(i)) {
            i++;
            continue;
        }
        has_left[i] = true;
        room -= claims[i].least;
        shares -= claims[i].share;
        i = 0;
    }
    for (std::size_t i = 0; i < claims.size(); i++)
        if (claims[i].share > 0 && !has_left[i])
            lengths[i] = room * claims[i].share / shares;
    return lengths;
}
