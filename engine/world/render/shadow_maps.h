#pragma once
#include "engine/gpu/render_target.h"
#include "engine/world/render/batches.h"

/// What the sun sees: up to four maps, the finer ones near the camera. A map is drawn anew only when something that
/// casts a shadow in it has moved, or when the camera has left what it covers.
class ShadowMaps {
public:
    /// Chooses what each map covers and which must be drawn, adds their things to `batches`, tells `frame` the rest.
    /// True when a map covers something else than before: all shadows may look a little different then.
    bool plan(const DrawList& list, float units_per_pixel, Batches& batches, FrameBlock& frame);
    /// Draws those that must be.
    void draw(Batches& batches);
    /// Lets a program read them.
    void bind(const SurfaceProgram& program) const;

private:
    struct Caster {
        const DrawItem* item;
        Bounds seen; ///< as the sun sees it
    };
    struct Map {
        Vec2 center{0};
        float size = 0; ///< 0: never drawn
        std::vector<DrawItem> drawn;
        int part = -1; ///< of the batches, the next being for the coarse map; -1: still good
    };

    void _forget();
    void _aim(const DrawList& list);
    std::vector<Caster> _find_casters(const DrawList& list) const;
    std::vector<Rect> _split(const DrawList& list, const std::vector<Caster>& casters, float units_per_pixel) const;
    void _reach(const std::vector<Caster>& casters);
    bool _cover(Map& map, const Rect& needed) const;
    bool _plan_map(Map& map, const Rect& needed, const std::vector<Caster>& casters, Batches& batches) const;
    void _describe(FrameBlock& frame, float softness) const;

    std::unique_ptr<RenderTarget> _target;
    UniformBuffer _frames;
    std::array<Map, 4> _maps;
    int _count = 0;
    int _context = 0; ///< in which the maps were drawn
    int _side = 0; ///< of each map, in pixels
    Mat4 _to_sun{1}; ///< turned only, in the world's units
    Vec3 _sun{0};
    float _nearest = 0, _farthest = 1;
};
