/*
 * Looks up a value on a curve or colour ramp at a given share, blending linearly between the two
 * points around it.
 */
#include "engine/base/particle.h"

float on_curve(const std::vector<Vec2>& curve, float share)
{
    if (curve.empty())
        return 1;
    std::size_t next = 0;
    while (next < curve.size() && curve[next].x < share)
        next++;
    // Before the first point or past the last, that end's value holds.
    if (next == 0 || next == curve.size())
        return curve[next ? next - 1 : 0].y;
    const Vec2 from = curve[next - 1];
    const Vec2 to = curve[next];
    // Points (0, 2) and (0.5, 4) at share 0.25 give 3. The divisor is above 0, as from.x < share
    // <= to.x.
    return std::lerp(from.y, to.y, (share - from.x) / (to.x - from.x));
}

Color on_ramp(const std::vector<std::pair<float, Color>>& ramp, float share)
{
    if (ramp.empty())
        return {};
    std::size_t next = 0;
    while (next < ramp.size() && ramp[next].first < share)
        next++;
    if (next == 0 || next == ramp.size())
        return ramp[next ? next - 1 : 0].second;
    const auto& [from, start] = ramp[next - 1];
    const auto& [to, end] = ramp[next];
    return start.mixed(end, (share - from) / (to - from));
}
