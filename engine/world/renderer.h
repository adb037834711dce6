#pragma once
#include "engine/gpu/render_target.h"
#include "engine/world/shadow_maps.h"
#include "engine/world/sky.h"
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
    std::shared_ptr<Texture> texture() const { return _scene ? _scene->texture() : nullptr; }
    Image read() { return _scene ? _scene->read() : Image(); }

private:
    void _plan();
    void _describe_frame();
    void _draw_items(int part);

    DrawList _list;
    Picture _picture;
    std::uint64_t _materials = 0;
    std::unique_ptr<RenderTarget> _scene;
    Batches _batches;
    ShadowMaps _shadows;
    Sky _sky;
    FrameBlock _frame;
    UniformBuffer _frame_buffer;
    int _solid_part = 0;
    int _clear_part = 0;
};
