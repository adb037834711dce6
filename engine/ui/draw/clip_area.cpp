/*
 * Narrows a visible area clip by clip. `with` returns a new area and leaves the old one as it was,
 * so a caller can keep both and go back. Rectangles that are parallel or at right angles are
 * intersected exactly in the axes of the outer one; other angles need the scissor as a second
 * limit. The bounds shrink with every clip.
 */
#include "engine/ui/draw/clip_area.h"
#include <glm/geometric.hpp>

ClipArea ClipArea::all_of(Vec2 target)
{
    // `half` keeps its huge default, by which `with` recognises that there is no rectangle yet.
    return {.bounds = {{}, target}};
}

bool ClipArea::holds(const Rect& inner) const
{
    // An exact comparison works because `with` stores (1, 0) for upright clips.
    if (scissor || along.x != 1)
        return false;
    const Vec2 away = glm::abs(inner.center() - center) + inner.size * 0.5f;
    return away.x <= half.x && away.y <= half.y;
}

static bool _is_upright(Vec2 along)
{
    return std::abs(along.x) < 1e-4f || std::abs(along.y) < 1e-4f;
}

/// The intersection of two rectangles with the same angle.
static ClipArea _shared(const ClipArea& outer, Vec2 center, Vec2 half)
{
    const Vec2 across{-outer.along.y, outer.along.x};
    const Vec2 away = center - outer.center;
    const Vec2 offset{glm::dot(away, outer.along), glm::dot(away, across)};
    const Vec2 from = glm::max(offset - half, -outer.half);
    // Without an overlap the size becomes zero, not negative: if `from` is 15 and the outer half
    // 10, `to` is 15 as well.
    const Vec2 to = glm::max(glm::min(offset + half, outer.half), from);
    ClipArea shared = outer;
    const Vec2 middle = (from + to) * 0.5f;
    shared.center = outer.center + outer.along * middle.x + across * middle.y;
    shared.half = (to - from) * 0.5f;
    return shared;
}

ClipArea ClipArea::with(const Transform2D& place, const Rect& inner) const
{
    Rect covered = around(place, inner);
    // The lower limit avoids a division by zero if the transform shrinks everything to nothing.
    Vec2 new_along = place.right / std::max(glm::length(place.right), 1e-6f);
    Vec2 new_half = inner.size * 0.5f * Vec2(glm::length(place.right), glm::length(place.down));
    if (_is_upright(new_along)) { // align the clip to pixels
        const Vec2 from = glm::round(covered.position);
        covered = {from, glm::round(covered.end()) - from};
        new_half = covered.size * 0.5f;
        new_along = {1, 0};
    }
    ClipArea result = *this;
    // At right angles, width and height are swapped below, because _shared measures along the
    // outer rectangle's axes.
    const float cosine = std::abs(glm::dot(along, new_along)); // of the angle between both rectangles
    if (half.x >= 1e8f) {
        result.center = covered.center();
        result.along = new_along;
        result.half = new_half;
    } else if (cosine > 0.9999f)
        result = _shared(*this, covered.center(), new_half);
    else if (cosine < 0.0001f)
        result = _shared(*this, covered.center(), {new_half.y, new_half.x});
    else if (_is_upright(new_along))
        result.scissor = scissor ? scissor->intersection(covered) : covered;
    else // the former area is replaced by its bounds
        result = {covered.center(), new_along, new_half, bounds, bounds};
    result.bounds = bounds.intersection(covered);
    return result;
}
