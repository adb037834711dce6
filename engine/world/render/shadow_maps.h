#pragma once
#include "engine/gpu/render_target.h"
#include "engine/world/render/batches.h"

/// Depth maps from the sun's point of view: up to four, the finer ones near the camera. A map is only drawn again when
/// something that casts a shadow in it has moved, or when the camera has left the area that it covers.
class ShadowMaps {
public:
    /// Decides what each map covers and which maps must be drawn, adds their items to `batches`, and stores the rest in
    /// `frame`. Returns true if a map covers another area than before, as all shadows may look a little different then.
    bool plan(const DrawList& list, float units_per_pixel, Batches& batches, FrameBlock& frame);
    /// Draws the maps that have changed.
    void draw(Batches& batches);
    /// Makes the maps available to a program.
    void bind(const SurfaceProgram& program) const;

private:
    struct Caster {
        const DrawItem* item;
        Bounds bounds; ///< as seen from the sun
    };
    struct Map {
        Vec2 center{0};
        float size = 0; ///< 0: never drawn
        std::vector<DrawItem> drawn;
        /// The part of the batches to draw into this map; the next part is for its coarse copy. -1: the map is still
        /// valid.
        int part = -1;
    };

    void _invalidate();
    void _turn_to_sun(const DrawList& list);
    std::vector<Caster> _find_casters(const DrawList& list) const;
    std::vector<Rect> _split(const DrawList& list, const std::vector<Caster>& casters, float units_per_pixel) const;
    void _fit_depths(const std::vector<Caster>& casters);
    bool _cover(Map& map, const Rect& needed) const;
    bool _plan_map(Map& map, const Rect& needed, const std::vector<Caster>& casters, Batches& batches) const;
    void _describe(FrameBlock& frame, const Sun::Light& light) const;

    std::unique_ptr<RenderTarget> _target;
    UniformBuffer _frames;
    std::array<Map, 4> _maps;
    int _count = 0;
    int _context = 0; ///< the OpenGL context in which the maps were drawn
    int _side = 0; ///< of each map, in pixels
    Mat4 _to_sun{1}; ///< only a rotation, in world units
    Vec3 _sun{0}; ///< the direction to the sun
    float _nearest = 0, _farthest = 1; ///< the depths between which all casters are, larger towards the sun
};
