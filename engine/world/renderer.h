#pragma once
#include "engine/gpu/render_target.h"
#include "engine/world/world_view.h"

/// Draws one world into its picture.
class WorldRenderer {
public:
    struct Picture {
        Vec2 size{0}; ///< in pixels
        ViewQuality quality;
        bool is_transparent = false;
        bool operator==(const Picture&) const = default;
    };

    /// True when something had changed and the picture is a new one.
    bool draw(const WorldView& world, const Camera& eye, const Picture& picture);
    std::shared_ptr<Texture> texture() const { return _result ? _result->texture() : nullptr; }
    Image read() { return _result ? _result->read() : Image(); }

private:
    std::unique_ptr<RenderTarget> _result;
};
