/*
 * Provides the GLSL for rectangles, meshes and custom shaders. The vertex shaders take pixels,
 * flip y for the GPU and pass on the position relative to the clip; the fragment shaders multiply
 * by the resulting coverage, which is 0.5 for a pixel centred on the clip's edge. All of them
 * write premultiplied colours. `WITH_PICTURE` and `IS_GROUND`, which PaintBatch puts in front of a
 * source, select its variants. Attribute locations and the factors that restore packed integers
 * must agree with the vertex layouts and structures of PaintBatch.
 */
#include "engine/ui/draw/paint_shaders.h"

// Positions are in pixels from the upper left corner of the target. A clip fades over its last pixel, so that it may be
// rotated.
#define PLACING                                                                                                        \
    R"(
uniform vec2 target;
uniform vec4 clip_place; // the centre of the clip, then the direction of its x axis
out vec2 v_clip;
void place(vec2 pixel)
{
    vec2 away = pixel - clip_place.xy;
    v_clip = vec2(dot(away, clip_place.zw), dot(away, vec2(-clip_place.w, clip_place.z)));
    gl_Position = to_target(vec4(pixel.x / target.x * 2.0 - 1.0, 1.0 - pixel.y / target.y * 2.0, 0.0, 1.0));
}
)"
#define CLIPPING                                                                                                       \
    R"(
in vec2 v_clip;
uniform vec2 clip_half;
float clip()
{
    vec2 inside = clamp(clip_half - abs(v_clip) + 0.5, 0.0, 1.0);
    return inside.x * inside.y;
}
)"

const char* const paint_shaders::QUAD_VERTEX = PLACING R"(
layout(location = 0) in vec2 corner; // -1 or 1
layout(location = 1) in vec4 place_and_half;
layout(location = 2) in vec4 axes;
layout(location = 3) in vec4 source;
layout(location = 4) in vec4 top;
layout(location = 5) in vec4 bottom;
layout(location = 6) in vec4 border_color;
layout(location = 7) in vec4 radii;
layout(location = 8) in vec4 border;
layout(location = 9) in vec4 traits;
uniform sampler2D picture;

out vec2 v_at; // relative to the centre
out vec2 v_uv;
out vec4 v_fill;
flat out vec4 v_border_color;
flat out vec4 v_radii;
flat out vec4 v_inner; // centre and half size of the area within the border
flat out vec4 v_border;
flat out vec4 v_half;
flat out vec4 v_traits; // fade, texture, shine
flat out vec4 v_source; // the picture's part of the texture, so that its neighbours there don't show

vec4 premultiplied(vec4 c) { return vec4(c.rgb * c.a, c.a); }

void main()
{
    // The integers of QuadRow arrive as 0 to 1 or -1 to 1. The factors restore them: 65535 / 8 for eighths of a pixel,
    // 32767 / 8 if they can be negative, and 65535 / 16384 for `stretch`.
    vec2 half_size = place_and_half.zw;
    float fade = traits.x * 8191.875;
    float stretch = traits.w * 3.99993896484375;
    v_at = corner * (half_size + max(fade, 1.0) * max(stretch, 1.0 / stretch));
    v_uv = mix(source.xy, source.zw, v_at / half_size * 0.5 + 0.5);
    vec2 half_texel = 0.5 / vec2(textureSize(picture, 0));
    v_source = vec4(source.xy + half_texel, source.zw - half_texel);
    v_fill = premultiplied(mix(top, bottom, clamp(v_at.y / half_size.y * 0.5 + 0.5, 0.0, 1.0)) * 4.0);
    v_border_color = premultiplied(border_color * 4.0);
    v_radii = radii * 8191.875;
    v_border = border * 4095.875;
    v_inner = vec4((v_border.xy - v_border.zw) * 0.5, half_size - (v_border.xy + v_border.zw) * 0.5);
    v_half = vec4(half_size, 0.0, 0.0);
    v_traits = vec4(fade, traits.yz, 0.0);
    place(place_and_half.xy + axes.xy * (v_at.x * stretch) + axes.zw * (v_at.y / stretch));
}
)";

// Software rendering executes every line for every pixel: it skips no branches, and each operation counts.
const char* const paint_shaders::QUAD_FRAGMENT = CLIPPING R"(
in vec2 v_at;
in vec2 v_uv;
in vec4 v_fill;
flat in vec4 v_border_color;
flat in vec4 v_radii;
flat in vec4 v_inner;
flat in vec4 v_border;
flat in vec4 v_half;
flat in vec4 v_traits;
flat in vec4 v_source;
uniform sampler2D picture;
out vec4 color;

// Returns the distance from a rectangle with round corners, negative inside.
float distance_to(vec2 at, vec2 half_size, float radius)
{
    vec2 q = abs(at) - half_size + radius;
    vec2 beyond = max(q, 0.0);
    return sqrt(dot(beyond, beyond)) + min(max(q.x, q.y), 0.0) - radius;
}

#ifdef IS_GROUND
void main()
{
    vec2 outside = abs(v_at) - v_half.xy;
    vec4 mixed = v_fill * (clamp(0.5 - max(outside.x, outside.y), 0.0, 1.0) * clip());
#else
void main()
{
    bvec2 side = greaterThan(v_at, vec2(0.0));
    vec2 upper_lower = side.x ? v_radii.yz : v_radii.xw;
    float radius = side.y ? upper_lower.y : upper_lower.x;
    float outside = distance_to(v_at, v_half.xy, radius);

    float fade = v_traits.x;
    // A shadow begins to fade a little inside its edge, as real ones do.
    float near = clamp((fade - outside) / max(fade * 1.3, 1.0), 0.0, 1.0);
    float cover = fade > 0.0 ? near * near : clamp(0.5 - outside, 0.0, 1.0);

    float border = max(side.x ? v_border.z : v_border.x, side.y ? v_border.w : v_border.y);
    float inner_radius = fade > 0.0 ? radius : max(radius - border, 0.0);
    float inside = clamp(0.5 - distance_to(v_at - v_inner.xy, v_inner.zw, inner_radius), 0.0, 1.0);

    vec4 fill = v_fill;
#ifdef WITH_PICTURE
    fill *= mix(vec4(1.0), texture(picture, clamp(v_uv, v_source.xy, v_source.zw)), v_traits.y);
#endif
    vec4 mixed = mix(v_border_color, fill, inside) * (cover * clip());
#endif
#ifndef WITH_PICTURE
    // Noise of less than one level of brightness prevents bands in dark gradients, and is invisible on plain colours.
    float grain = fract(dot(gl_FragCoord.xy, vec2(0.754878, 0.569840)));
    mixed.rgb += (grain * 0.0038 - 0.0019) * mixed.a;
#endif
    color = vec4(min(mixed.rgb, mixed.a), mixed.a * (1.0 - v_traits.z));
}
)";

// Location 0 reads `position` and `uv` of a MeshPoint as one vector, so these members must stay
// adjacent and first. The 16-bit colour arrives as 0 to 1, and the factor 4 restores its range:
// 16384 / 65535 * 4 is about 1. Positions are already in pixels.
const char* const paint_shaders::MESH_VERTEX = PLACING R"(
layout(location = 0) in vec4 place_and_uv;
layout(location = 1) in vec4 tint;
out vec2 v_uv;
out vec4 v_tint;

void main()
{
    v_uv = place_and_uv.zw;
    v_tint = tint * 4.0;
    place(place_and_uv.xy);
}
)";

// The tint is premultiplied here and not per vertex. The picture multiplies all four components
// afterwards, so its colours have to be premultiplied too. `min` limits bright tints: red 2 at an
// alpha of 0.5 gives 1, which is cut to 0.5. With a `shine` of 1 the alpha becomes 0 while the
// colour stays, so premultiplied blending only adds light.
const char* const paint_shaders::MESH_FRAGMENT = CLIPPING R"(
in vec2 v_uv;
in vec4 v_tint;
uniform sampler2D picture;
uniform float shine;
out vec4 color;

void main()
{
    vec4 mixed = vec4(v_tint.rgb * v_tint.a, v_tint.a) * clip();
#ifdef WITH_PICTURE
    mixed *= texture(picture, v_uv);
#endif
    color = vec4(min(mixed.rgb, mixed.a), mixed.a * (1.0 - shine));
}
)";

// Reads a ShadedPoint: `position` and `uv` together, then `letter`, then the colour. CANVAS_HEAD
// declares the outputs again under the same names, and custom code sees them there, so renaming
// `uv` would break each `paint()` that uses it.
const char* const paint_shaders::CANVAS_VERTEX = PLACING R"(
layout(location = 0) in vec4 place_and_uv;
layout(location = 1) in vec2 letter;
layout(location = 2) in vec4 tint;
out vec2 uv;
out vec2 v_letter;
out vec4 v_tint;

void main()
{
    uv = place_and_uv.zw;
    v_letter = letter;
    v_tint = tint * 4.0;
    place(place_and_uv.xy);
}
)";

const char* const paint_shaders::CANVAS_HEAD = CLIPPING R"(
in vec2 uv;
in vec2 v_letter;
in vec4 v_tint;
uniform vec2 size;
uniform sampler2D picture;
uniform sampler2D letters;
uniform float has_letters;
out vec4 v_color;

vec4 picture_at(vec2 place)
{
    vec4 found = texture(picture, place);
    return vec4(found.rgb / max(found.a, 0.001), found.a);
}
#line 1
)";

// `paint()` returns a colour that isn't premultiplied. Clip and letters therefore change only its
// alpha, and the last line premultiplies. If `has_letters` is 0, `mix` yields 1 and the mask has
// no effect, although the texture is still read. Without `FILLS_LETTERS` the mask isn't read at
// all.
const char* const paint_shaders::CANVAS_TAIL = R"(
void main()
{
    vec4 mixed = paint() * v_tint;
    mixed.a *= clip();
#ifdef FILLS_LETTERS
    mixed.a *= mix(1.0, texture(letters, v_letter).a, has_letters);
#endif
    v_color = vec4(min(mixed.rgb, 1.0) * mixed.a, mixed.a);
}
)";
