#pragma once
#include "engine/gpu/device.h"
#include "engine/gpu/shader.h"
#include "engine/world/meshes/material.h"
#include "engine/world/space.h"

/// What the shaders know about the whole picture.
struct FrameBlock {
    Mat4 to_clip{1};
    Mat4 to_sun{1}; ///< the world as the sun sees it
    Vec4 eye{0}; ///< w is 0 for a direction
    Vec4 to_sun_direction{0};
    Vec4 sun_color{0};
    Vec4 ambient[3]{}; ///< from above, from the side, from below
    Vec4 splits[4]{}; ///< from the sun's view to each map: scale and offset
    Vec4 lamps[16]{}; ///< position and 1 / range, colour
    float exposure = 1;
    float split_count = 0;
    float shadow_looks = 10; ///< one at the coarse map, nine at the fine one
    float shadow_step = 0; ///< between two looks at a map, in shares of it
    float shadow_lift = 0; ///< how much nearer to the sun a point claims to be, for a map as wide as the world's unit
    float shadow_tilt = 0; ///< from a surface's slope to depths
    float split_reach = 0; ///< how far from its middle a map is good, in shares of it
    float map_width = 1, map_height = 1; ///< in shares of the texture
    float dither = 0;
    float time = 0;
    float glow_from = 0; ///< light above this is taken off the opacity; 0: none is
};
/// One copy of a mesh: the rows of its place, then its tint.
struct CopyBlock {
    Vec4 rows[3];
    Vec4 tint;
};
inline constexpr int MOST_COPIES = 256;
inline constexpr unsigned FRAME_POINT = 0;
inline constexpr unsigned COPIES_POINT = 1;

/// A compiled way to draw surfaces.
struct SurfaceProgram {
    enum Variant : unsigned {
        DEPTH = 1,
        TEXTURED = 2,
        CUT_OUT = 4,
        SHADED = 8,
        TOON = 16,
        UNSHADED = 32,
        SPLIT = 64,
        MANY_LAMPS = 128
    };

    SurfaceProgram(const SurfaceShader* own, unsigned variant);
    Shader shader;
    int color, roughness, metallic, emission, dark_lift, covers, glows;
    int texture_unit, shadow_unit;
    int context = gpu::generation(); ///< what is known of its uniforms holds only there

    /// Draws go through it from now on, looking like that material.
    void use(const Material& material);

    /// Made when first asked for, and kept.
    static SurfaceProgram& of(const Material& material, unsigned variant);
};
