#pragma once
#include "engine/gpu/render_target.h"
#include "engine/gpu/shader.h"
#include "engine/gpu/vertex_array.h"

/// What happens to a picture after everything has been drawn: bright things glow, edges are smoothed.
class Finish {
public:
    struct Wishes {
        bool smooths_edges = false;
        float glow = 0; ///< how strong; what is missing of a pixel's opacity is its share
        float dither = 0;
        bool operator==(const Wishes&) const = default;
        bool is_needed() const { return smooths_edges || glow > 0; }
    };
    void draw(const std::shared_ptr<Texture>& picture, RenderTarget& result, const Wishes& wishes);

private:
    void _spread_glow(const std::shared_ptr<Texture>& picture);
    void _pass(RenderTarget& target, Shader& shader, const std::shared_ptr<Texture>& from, Vec2 step);

    /// Each size twice, for blurring to and fro.
    std::array<std::unique_ptr<RenderTarget>, 4> _glows;
};
