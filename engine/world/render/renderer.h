#pragma once
#include "engine/gpu/render_target.h"
#include "engine/world/render/finish.h"
#include "engine/world/render/shadow_maps.h"
#include "engine/world/render/sky.h"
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

    /// Returns true if something had changed, so that there is a new picture.
    bool draw(const WorldView& world, const Camera& eye, const Picture& picture);
    std::shared_ptr<Texture> texture() const { return _result ? _result->texture() : nullptr; }
    Image read() { return _result ? _result->read() : Image(); }

private:
    RenderTarget& _next_step(std::unique_ptr<RenderTarget>& target) const;
    void _plan();
    void _describe_frame();
    void _draw_scene();
    void _draw_items(int part);

    DrawList _list;
    Picture _picture;
    std::uint64_t _materials = 0;
    int _context = 0;
    std::unique_ptr<RenderTarget> _scene; ///< the target of all items
    std::unique_ptr<RenderTarget> _glowing, _smooth; ///< the same after these effects, if they are switched on
    RenderTarget* _result = nullptr; ///< one of the three targets
    Rect _changed; ///< the part that is drawn again; the rest is from the previous picture
    Finish _finish;
    Batches _batches;
    ShadowMaps _shadows;
    FrameBlock _frame;
    UniformBuffer _frame_buffer;
    int _solid_part = 0;
    int _transparent_part = 0;
};
