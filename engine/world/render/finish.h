#pragma once
#include "engine/gpu/render_target.h"

/// What happens to a picture after everything has been drawn.
class Finish {
public:
    /// Mixes the pixels along hard edges.
    static void smooth_edges(const std::shared_ptr<Texture>& picture, RenderTarget& result);
    /// Bright things shine over their surroundings: what is missing of a pixel's opacity is how much it does. Leaves an
    /// opaque picture.
    void add_glow(RenderTarget& picture, float strength, float dither);

private:
    /// Two sizes, each twice, for blurring to and fro.
    std::array<std::unique_ptr<RenderTarget>, 4> _glows;
};
