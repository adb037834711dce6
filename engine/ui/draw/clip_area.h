#pragma once
#include "engine/base/geometry.h"
#include <optional>

/// The visible area in pixels: a rectangle that may be rotated. If clips of different angles meet, an upright rectangle
/// limits it further.
struct ClipArea {
    Vec2 center{0};
    Vec2 along{1, 0}; ///< the direction of the rectangle's x axis
    Vec2 half{1e8f}; ///< half of its size; initially without limits
    std::optional<Rect> scissor; ///< the upright rectangle
    Rect bounds; ///< the upright rectangle around the visible area

    static ClipArea all_of(Vec2 target);
    /// Returns the part of `inner` that lies within this area.
    ClipArea with(const Transform2D& to_pixels, const Rect& inner) const;
    /// Returns true if `inner` lies completely inside. Always false for a rotated area and for one with a scissor.
    bool holds(const Rect& inner) const;
    bool operator==(const ClipArea&) const = default;
};
