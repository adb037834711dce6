/*
 * Holds the GLSL of a world's shaders: the frame's values with the colour conversions, the film
 * curve, and a vertex and a fragment shader for surfaces, which preprocessor flags cut to shape.
 * LIGHT_FUNCTIONS must come first, since the other texts use its values and functions. The vertex
 * shader places each copy of a mesh and hands on position, normal and squared colour; the fragment
 * shader fills a `Surface`, adds up its light and turns that into a screen colour. In the block,
 * `to_clip` must stay first, because `ShadowMaps::draw` copies just that matrix to the start of
 * each map's block.
 */
#include "engine/world/render/surface_lines.h"

/// Light is the square of the screen's colour: this is close to what screens do, and fast to convert in both
/// directions.
const char* const LIGHT_FUNCTIONS = R"(
layout(std140) uniform Frame {
    mat4 to_clip;
    mat4 to_sun;
    vec4 eye;
    vec4 to_sun_direction;
    vec4 sun_color;
    vec4 ambient[3];
    vec4 splits[4];
    vec4 lamps[16];
    float exposure, split_count, shadow_samples, shadow_step;
    float shadow_lift, shadow_tilt, split_reach, map_width;
    float map_height, dither, time, glow_from;
    float split_fading;
};
vec3 to_light(vec3 color) { return color * color; }
vec3 to_screen(vec3 light) { return sqrt(max(light, 0.0)); }
vec3 light_from(vec3 direction, float softness)
{
    float up = direction.y / (softness + abs(direction.y));
    return up > 0.0 ? mix(ambient[1].rgb, ambient[0].rgb, up) : mix(ambient[1].rgb, ambient[2].rgb, -up);
}
)";

// `film` works on light, before `to_screen`, while `grained` works on the finished screen colour.
// An exposed value of 1 becomes 2.54 / 3.16, about 0.80, and `to_screen` makes that 0.90. The
// curve itself rises slightly above 1 from about 7.2 on, so the clamp is needed. The grain lies
// between -0.5 and 0.5 before it is scaled, so a `dither` of 0.004 shifts a colour by at most
// 0.002 either way. It depends on nothing but the pixel's position: when only a part of the
// picture is drawn again, its noise continues that of the part that was kept.
const char* const FILM_FUNCTIONS = R"(
/// Limits light to 1, with a soft transition as on film. Red, green and blue are limited separately, so that amber
/// turns to a clear yellow in the sun.
vec3 film(vec3 light)
{
    vec3 x = light * exposure;
    return clamp(x * (2.51 * x + 0.03) / (x * (2.43 * x + 0.59) + 0.14), 0.0, 1.0);
}
/// Adds noise that is too fine to see, and hides the steps between similar colours.
vec3 grained(vec3 color)
{
    float grain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    return color + (grain - 0.5) * dither;
}
)";

// Each copy takes four vectors: three rows of its matrix, then its tint. The array therefore holds
// 256 copies per draw call, and copy 3 reads vectors 12 to 15. `vertex` runs before the copy is
// placed, and under DEPTH too, so that a shadow follows the moved shape. The cofactors leave the
// normal's length arbitrary: a mesh stretched to twice its width along x turns the normal (1, 1,
// 0) into (1, 2, 0), and the fragment shader normalizes it. Colours are multiplied first and
// squared once, which equals multiplying their light; alpha is not squared.
const char* const SURFACE_VERTEX = R"(
layout(location = 0) in vec3 in_position;
layout(location = 1) in vec4 in_normal;
layout(location = 2) in vec2 in_uv;
layout(location = 3) in vec4 in_color;
layout(location = 4) in vec4 in_smooth_normal;
layout(std140) uniform Copies { vec4 copies[1024]; };
#ifndef DEPTH
out vec3 position;
out vec3 normal;
out vec4 shade;
#endif
#ifdef TEXTURED
out vec2 uv;
#endif
void main()
{
    int copy = gl_InstanceID * 4;
    vec4 x = copies[copy];
    vec4 y = copies[copy + 1];
    vec4 z = copies[copy + 2];
    vec3 own = in_position;
#ifdef MOVED
    vertex(own, in_normal.xyz, in_smooth_normal.xyz);
#endif
    vec4 point = vec4(own, 1.0);
    point = vec4(dot(x, point), dot(y, point), dot(z, point), 1.0);
#ifdef TEXTURED
    uv = in_uv;
#endif
#ifdef DEPTH
    gl_Position = to_clip * point;
#else
    // The matrix's cofactors keep the normals perpendicular to the surface, even if the mesh is scaled unevenly.
    normal = vec3(dot(cross(y.xyz, z.xyz), in_normal.xyz), dot(cross(z.xyz, x.xyz), in_normal.xyz),
        dot(cross(x.xyz, y.xyz), in_normal.xyz));
    position = point.xyz;
    vec4 tint = copies[copy + 3];
    shade = vec4(to_light(in_color.rgb * tint.rgb), in_color.a * tint.a);
    gl_Position = to_target(to_clip * point);
#endif
}
)";

// With `shadow_samples` at 10, round 0 reads the coarse copy, whose left edge is at 1536 / 1920 =
// 0.8, and rounds 1 to 9 walk a grid of three by three. The early exit multiplies by 9 to cancel
// the final division. If the first map has a share of 0.25, later maps get the other 0.75, and any
// remainder counts as lit. A lamp's `w` is one over its reach: at 0.1, its light ends after 10
// units. An `eye.w` of 0 makes `eye.xyz` a fixed direction. Colour leaves multiplied by opacity,
// and glow lowers the alpha.
const char* const SURFACE_FRAGMENT = R"(
#ifdef DEPTH
void main() { }
#else
in vec3 position;
in vec3 normal;
in vec4 shade;
#ifdef TEXTURED
in vec2 uv;
uniform sampler2D look_texture;
#endif
uniform vec4 look_color;
uniform float look_roughness, look_metallic, look_dark_lift;
uniform vec3 look_emission;
out vec4 result;

struct Surface {
    vec3 color;
    float opacity;
    float roughness;
    float metallic;
    vec3 emission;
    vec3 normal;
    vec2 uv;
    vec4 shade;
    vec3 position;
    vec3 to_eye;
};
#ifdef OWN
OWN_LINES
#endif

#ifdef SHADED
uniform sampler2DShadow shadow_map;

/// Returns the weight of a map at a point: 1 inside, less near the map's border, 0 outside.
float share_of(vec4 split, vec2 seen)
{
    vec2 from_middle = abs(seen * split.xy + split.zw - 0.5);
    return clamp((split_reach - max(from_middle.x, from_middle.y)) * split_fading, 0.0, 1.0);
}

/// Returns how much of the sunlight reaches a point, 0 to 1, according to one map. `height` is the sine of the sun's
/// angle above the surface.
///
/// The first sample is from the coarse copy of the map. It is enough for most points, which are fully lit or fully in
/// shadow. Only at the edge of a shadow, nine samples of the fine map follow, whose average makes the edge soft.
///
/// Each round of the loop takes a single sample, as software rendering executes both branches of an `if`. The number of
/// samples is a uniform, since compilers would unroll a loop of constant length.
float sun_in_map(vec4 split, vec2 corner, vec3 seen, vec3 facing, float height, bool is_beyond)
{
    vec2 share = vec2(map_width, map_height);
    vec2 place = (seen.xy * split.xy + split.zw + corner) * share;
    float steepness = 1.0 / max(height, 0.15);
    float lift = shadow_lift / split.x;
    vec2 tilt = (mat3(to_sun) * facing).xy * (steepness * shadow_tilt / split.x);
    vec3 look = vec3(place * 0.25 + vec2(0.8, 0.0), seen.z - lift * steepness * steepness);
    float sun = 0.0;
    vec2 away = vec2(-shadow_step);
    for (int i = 0; i < int(shadow_samples); i++) {
        float part = texture(shadow_map, look);
        // Where the sun only grazes a surface, the coarse map may show a shadow that isn't there.
        if (i == 0 && (part == 1.0 || is_beyond || height <= 0.0 || (part == 0.0 && height > 0.5))) {
            sun = part * 9.0;
            break;
        }
        sun += i == 0 ? 0.0 : part;
        look = vec3(place + away * share, seen.z - lift + dot(away, tilt));
        away = away.x > 0.0 ? vec2(-shadow_step, away.y + shadow_step) : vec2(away.x + shadow_step, away.y);
    }
    return sun / 9.0;
}

/// Returns how much of the sunlight reaches a point, 0 to 1, using the finest map that contains the point. Near the
/// border of that map, the next one is mixed in. Beyond all maps there is only light.
float sun_at(vec3 point, vec3 facing, float height)
{
    vec3 seen = (to_sun * vec4(point, 1.0)).xyz;
#ifdef SPLIT
    float sun = 0.0;
    float rest = 1.0; // the weight of the maps that are still to come
    int map = 0;
    for (int i = 0; i < int(split_count); i++) {
        float share = share_of(splits[map], seen.xy);
        while (share == 0.0 && map < 3)
            share = share_of(splits[++map], seen.xy);
        vec2 corner = vec2(float(map & 1), float(map >> 1));
        sun += rest * share * sun_in_map(splits[map], corner, seen, facing, height, share == 0.0);
        rest *= 1.0 - share;
        if (rest == 0.0 || ++map == 4)
            break;
    }
    return sun + rest;
#else
    float share = share_of(splits[0], seen.xy);
    return 1.0 - share + share * sun_in_map(splits[0], vec2(0.0), seen, facing, height, share == 0.0);
#endif
}
#endif

#if !defined(UNSHADED)
/// Returns the part of `light` that the surface reflects to the eye. The light comes from the direction `to_source`.
vec3 reflected(Surface s, vec3 to_source, vec3 light)
{
    float facing = max(dot(s.normal, to_source), 0.0);
#ifdef TOON
    return light * s.color * smoothstep(0.28, 0.34, facing);
#else
    vec3 half_way = normalize(to_source + s.to_eye);
    float wide = s.roughness * s.roughness + 0.002;
    float near = dot(s.normal, half_way);
    float spread = near * near * (wide * wide - 1.0) + 1.0;
    float shine = wide * wide / (4.0 * spread * spread * (0.25 + 0.75 * wide));
    vec3 mirrored = mix(vec3(0.04), s.color, s.metallic);
    return light * facing * (s.color * (1.0 - s.metallic) + mirrored * min(shine, 30.0));
#endif
}

vec3 lamp_light(Surface s, vec4 lamp, vec3 color)
{
    vec3 to_lamp = lamp.xyz - s.position;
    float distance = length(to_lamp) + 0.0001;
    float nearness = max(0.0, 1.0 - distance * lamp.w);
    return color * s.color * (max(dot(s.normal, to_lamp), 0.0) / distance * nearness * nearness);
}

vec3 lit(Surface s)
{
    float sun = 1.0;
#ifdef SHADED
    sun = sun_at(s.position, s.normal, dot(s.normal, to_sun_direction.xyz));
#endif
    vec3 light = reflected(s, to_sun_direction.xyz, sun_color.rgb * sun);
    // Not a loop, as software rendering is slow to read an array at a computed index.
    light += lamp_light(s, lamps[0], lamps[1].rgb) + lamp_light(s, lamps[2], lamps[3].rgb);
#ifdef MANY_LAMPS
    for (int i = 4; i < 16; i += 2)
        light += lamp_light(s, lamps[i], lamps[i + 1].rgb);
#endif
#ifdef TOON
    light += s.color * light_from(s.normal, 1.0) * look_dark_lift;
#else
    float sight = max(dot(s.normal, s.to_eye), 0.0);
    float rim = 1.0 - sight;
    rim *= rim * rim * (1.0 - 0.8 * s.roughness);
    vec3 mirrored = mix(vec3(0.04), s.color, s.metallic) + (1.0 - 0.7 * s.metallic) * rim * 0.5;
    light += s.color * (1.0 - s.metallic) * light_from(s.normal, 1.0);
    light += mirrored * light_from(reflect(-s.to_eye, s.normal), 0.05 + s.roughness);
#endif
    return light;
}
#endif

void main()
{
    Surface s;
    s.shade = shade;
    s.color = look_color.rgb * shade.rgb;
    s.opacity = look_color.a * shade.a;
    s.roughness = look_roughness;
    s.metallic = look_metallic;
    s.emission = look_emission;
    s.normal = normalize(gl_FrontFacing ? normal : -normal);
    s.position = position;
    s.to_eye = normalize(eye.xyz - position * eye.w);
#ifdef TEXTURED
    s.uv = uv;
#ifndef OWN
    vec4 texel = texture(look_texture, uv);
    s.color *= to_light(texel.rgb / max(texel.a, 0.004));
    s.opacity *= texel.a;
#endif
#endif
#ifdef OWN
    surface(s);
#endif
#ifdef CUT_OUT
    if (s.opacity < 0.5)
        discard;
    s.opacity = 1.0;
#endif
#ifdef UNSHADED
    vec3 light = s.emission;
    vec3 color = to_screen(s.color + s.emission);
#else
    vec3 light = lit(s) + s.emission;
    vec3 color = to_screen(film(light));
#endif
    float glow = clamp((max(max(light.r, light.g), light.b) - glow_from) * 0.3, 0.0, 1.0);
    result = vec4(grained(color) * s.opacity, s.opacity * look_covers - glow * look_glows);
}
#endif
)";
