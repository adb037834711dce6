#pragma once
#include "engine/gpu/device.h"
#include "engine/gpu/shader.h"
#include "engine/world/meshes/material.h"
#include "engine/world/space.h"

/// The values of a frame that all shaders can read. Its size is a multiple of 16 bytes, as in the shaders.
struct alignas(16) FrameBlock {
    Mat4 to_clip{1};
    Mat4 to_sun{1}; ///< the world as seen from the sun
    Vec4 eye{0}; ///< a position, or a direction if w is 0
    Vec4 to_sun_direction{0};
    Vec4 sun_color{0};
    Vec4 ambient[3]{}; ///< from above, from the side, from below
    Vec4 splits[4]{}; ///< from the sun's view to each map: scale and offset
    Vec4 lamps[16]{}; ///< position and 1 / range, colour
    float exposure = 1;
    float split_count = 0;
    float shadow_samples = 10; ///< one of the coarse map, nine of the fine one
    float shadow_step = 0; ///< between two samples, as a share of the map
    float shadow_lift = 0; ///< how much a point is moved towards the sun, for a map that is one world unit wide
    float shadow_tilt = 0; ///< converts a surface's slope to depth
    float split_reach = 0; ///< how far from its centre a map is valid, as a share of the map
    float map_width = 1, map_height = 1; ///< as shares of the texture
    float dither = 0;
    float time = 0;
    float glow_from = 0; ///< light above this lowers the opacity, which makes it glow; 0: nothing glows
    float split_fading = 1; ///< 1 / the width of the band along a map's border in which the next map is mixed in
};
/// One copy of a mesh: the rows of its matrix, then its tint.
struct CopyBlock {
    Vec4 rows[3];
    Vec4 tint;
};
inline constexpr int MOST_COPIES = 256;
inline constexpr unsigned FRAME_POINT = 0;
inline constexpr unsigned COPIES_POINT = 1;

/// A compiled shader for surfaces.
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
    int context = gpu::generation(); ///< the places of its uniforms are only valid in this OpenGL context

    /// Uses the program for the following draw calls, with that material.
    void use(const Material& material);

    /// Returns the program for that material and variant, which is created on first use.
    static SurfaceProgram& of(const Material& material, unsigned variant);
};
