#pragma once
#include "engine/gpu/render_target.h"

/// What happens to a picture after everything has been drawn.
class Finish {
public:
    /// Mixes the pixels along hard edges. `changed` is the part of the picture that is a new one.
    static void smooth_edges(const std::shared_ptr<Texture>& picture, RenderTarget& result, const Rect& changed);
    /// Bright things shine over their surroundings: what is missing of a pixel's opacity is how much it does. Gives an
    /// opaque picture, and the part of it that is a new one.
    Rect add_glow(const std::shared_ptr<Texture>& picture, RenderTarget& result, const Rect& changed, float strength,
        float dither);

private:
    /// Two sizes, each twice, for blurring to and fro.
    std::array<std::unique_ptr<RenderTarget>, 4> _glows;
};
