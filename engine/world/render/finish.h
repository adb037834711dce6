#pragma once
#include "engine/gpu/render_target.h"

/// Effects on a picture after everything has been drawn.
class Finish {
public:
    /// Blends the pixels along hard edges. `changed` is the part of the picture that has been drawn again.
    static void smooth_edges(const std::shared_ptr<Texture>& picture, RenderTarget& result, const Rect& changed);
    /// Makes bright things shine over their surroundings. A pixel glows by as much as its opacity is below 1. The
    /// result is opaque. Returns the part of it that has changed.
    Rect add_glow(const std::shared_ptr<Texture>& picture, RenderTarget& result, const Rect& changed, float strength,
        float dither);

private:
    /// Two sizes with two targets each, to blur from one into the other and back.
    std::array<std::unique_ptr<RenderTarget>, 4> _glows;
};
