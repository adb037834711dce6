#pragma once
#include "engine/base/geometry.h"
#include <optional>

/// The visible area in pixels: a rectangle that may be rotated, and an upright one as well if clips of different angles
/// meet.
struct ClipArea {
    Vec2 center{0};
    Vec2 along{1, 0};
    Vec2 half{1e8f};
    std::optional<Rect> scissor;
    Rect bounds; ///< the upright rectangle around the whole area

    static ClipArea all_of(Vec2 target);
    /// Returns the part of `inner` that lies within this area.
    ClipArea with(const Transform2D& to_pixels, const Rect& inner) const;
    /// True if `bounds` lies completely inside.
    bool holds(const Rect& bounds) const;
    bool operator==(const ClipArea&) const = default;
};
