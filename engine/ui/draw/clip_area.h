#pragma once
#include "engine/base/geometry.h"
#include <optional>

/// What can be seen, in pixels: within a rectangle that may lie askew, and within an upright one where two clips meet
/// at an angle.
struct ClipArea {
    Vec2 center{0};
    Vec2 along{1, 0};
    Vec2 half{1e8f};
    std::optional<Rect> scissor;
    Rect bounds; ///< the upright rectangle around it all

    static ClipArea all_of(Vec2 target);
    /// `inner` within this one.
    ClipArea with(const Transform2D& to_pixels, const Rect& inner) const;
    /// True when it cuts nothing off `bounds`.
    bool holds(const Rect& bounds) const;
    bool operator==(const ClipArea&) const = default;
};
