/*
 * Applies full-screen effects by drawing one picture into another through small shaders. Edge
 * smoothing is a single pass. Glow shrinks the shining pixels to a quarter and then a sixteenth of
 * the size, blurs both sizes in two directions, and lays them over the picture. The final passes
 * touch only the changed part, enlarged by the distance over which the effect can spread. All
 * passes go through `_fill`, which draws into whatever target was selected before.
 */
#include "engine/world/render/finish.h"
#include "engine/gpu/device.h"
#include "engine/gpu/shader.h"
#include "engine/world/render/whole_picture.h"

// Flips y, so that the corner (-1, 1) gets uv (0, 0): the first row of a texture is the top of the
// picture.
static constexpr const char* VERTEX = R"(
layout(location = 0) in vec2 corner;
out vec2 uv;
void main()
{
    uv = vec2(corner.x, -corner.y) * 0.5 + 0.5;
    gl_Position = to_target(vec4(corner, 0.0, 1.0));
}
)";

/// Collects the glow of sixteen pixels in one.
static constexpr const char* SHINE = R"(
in vec2 uv;
uniform sampler2D picture;
uniform vec2 grain;
out vec4 result;
vec3 shine(vec2 away)
{
    vec4 pixel = texture(picture, uv + away * grain);
    return pixel.rgb * (1.0 - pixel.a);
}
void main()
{
    result = vec4(0.25 * (shine(vec2(-1.0)) + shine(vec2(1.0, -1.0)) + shine(vec2(-1.0, 1.0)) + shine(vec2(1.0))), 1.0);
}
)";

// Blurs along `grain` only, so two passes make a full blur with 5 reads each instead of 25. The
// weights add up to about 1 (0.227 + 2 * 0.316 + 2 * 0.0703), which keeps the brightness. The
// offsets lie between pixels, where linear filtering mixes two of them in one read.
static constexpr const char* BLUR = R"(
in vec2 uv;
uniform sampler2D picture;
uniform vec2 grain;
out vec4 result;
void main()
{
    vec3 sum = texture(picture, uv).rgb * 0.227;
    sum += (texture(picture, uv + grain * 1.385).rgb + texture(picture, uv - grain * 1.385).rgb) * 0.316;
    sum += (texture(picture, uv + grain * 3.231).rgb + texture(picture, uv - grain * 3.231).rgb) * 0.0703;
    result = vec4(sum, 1.0);
}
)";

// Compares brightness at the four corners of a pixel and blurs along the edge, at right angles to
// the change. With 0 above and 1 below, `along` is (2, 0), which is divided by 0.08 and limited to
// 6 pixels; the reads then lie up to 3 pixels to each side. If the wide blur is darker or brighter
// than all corners, it has crossed another edge and the narrow one is used. Pixels with little
// contrast stay as they are.
static constexpr const char* SMOOTH = R"(
in vec2 uv;
uniform sampler2D picture;
uniform vec2 grain;
out vec4 result;

float brightness(vec2 away) { return dot(texture(picture, uv + away * grain).rgb, vec3(0.3, 0.59, 0.11)); }

void main()
{
    vec4 own = texture(picture, uv);
    float a = brightness(vec2(-0.5, -0.5));
    float b = brightness(vec2(0.5, -0.5));
    float c = brightness(vec2(-0.5, 0.5));
    float d = brightness(vec2(0.5, 0.5));
    float least = min(min(a, b), min(c, d));
    float most = max(max(a, b), max(c, d));
    vec2 along = vec2(c + d - a - b, a + c - b - d);
    along = along / (min(abs(along.x), abs(along.y)) + 0.02 + 0.03 * (a + b + c + d));
    along = clamp(along, -6.0, 6.0) * grain;
    vec4 near = 0.5 * (texture(picture, uv - along / 6.0) + texture(picture, uv + along / 6.0));
    vec4 far = 0.5 * near + 0.25 * (texture(picture, uv - along * 0.5) + texture(picture, uv + along * 0.5));
    float level = dot(far.rgb, vec3(0.3, 0.59, 0.11));
    vec4 mixed = level < least || level > most ? near : far;
    result = most - least < max(0.03, most * 0.1) ? own : mixed;
}
)";

// Combines the two so that the sum never exceeds 1: a picture of 0.8 and a glow of 0.5 give 1 -
// 0.2 * 0.5 = 0.9. The noise varies by pixel between -0.5 and 0.5 steps of `dither`, which breaks
// up visible bands in soft gradients.
static constexpr const char* GLOW = R"(
in vec2 uv;
uniform sampler2D picture, near_glow, far_glow;
uniform float strength, dither;
out vec4 result;
void main()
{
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5;
    vec3 glow = (texture(near_glow, uv).rgb + texture(far_glow, uv).rgb) * strength + noise * dither;
    result = vec4(1.0 - (1.0 - texture(picture, uv).rgb) * (1.0 - clamp(glow, 0.0, 1.0)), 1.0);
}
)";

namespace {

/// Shared by all worlds.
struct FinishShaders {
    Shader shine{"shine", VERTEX, SHINE};
    Shader blur{"blur", VERTEX, BLUR};
    Shader smooth{"smooth edges", VERTEX, SMOOTH};
    Shader glow{"glow", VERTEX, GLOW};
};

}

static FinishShaders& _shaders()
{
    // Created at the first call, not at program start, and then kept.
    static FinishShaders shaders;
    return shaders;
}

/// Fills the current target, or a part of it.
static void _fill(
    Shader& shader, const std::shared_ptr<Texture>& from, Vec2 step = Vec2(1), const std::optional<Rect>& part = {})
{
    gpu::apply({.blend = Blend::NONE, .scissor = part});
    shader.set("picture", from);
    // One pixel of the source in uv units, times the step. A step of (1, 0) makes the blur
    // horizontal.
    shader.set("grain", step / from->size());
    shader.use();
    fill_picture();
}

void Finish::smooth_edges(const std::shared_ptr<Texture>& picture, RenderTarget& result, const Rect& changed)
{
    // The shader reads up to 3 pixels away, so pixels just outside the changed part may look
    // different, too.
    constexpr float REACH = 5;
    gpu::draw_to(&result);
    _fill(_shaders().smooth, picture, Vec2(1), changed.grown(REACH));
    result.finish();
}

Rect Finish::add_glow(
    const std::shared_ptr<Texture>& picture, RenderTarget& result, const Rect& changed, float strength, float dither)
{
    // The outermost read of the far blur is 3.231 pixels of a sixteenth size, about 52 pixels of
    // the picture, and the earlier passes add to that.
    constexpr float REACH = 96;
    auto& shaders = _shaders();
    auto from = picture;
    for (std::size_t i = 0; i < _glows.size(); i += 2) {
        // A result of 1600 x 900 gives 400 x 225 and 100 x 56. The minimum of 1 keeps tiny
        // pictures from getting empty targets.
        const glm::ivec2 size = glm::max(result.size() / (i ? 16 : 4), glm::ivec2(1));
        for (std::size_t k = i; k < i + 2; k++) {
            if (!_glows[k])
                _glows[k] = std::make_unique<RenderTarget>(size);
            _glows[k]->resize(size);
        }
        gpu::draw_to(_glows[i].get());
        _fill(i ? shaders.blur : shaders.shine, from);
        gpu::draw_to(_glows[i + 1].get());
        // A target can't be read while it is drawn to, so the horizontal blur goes into the second
        // one and the vertical blur back into the first.
        _fill(shaders.blur, _glows[i]->texture(), {1, 0});
        gpu::draw_to(_glows[i].get());
        _fill(shaders.blur, _glows[i + 1]->texture(), {0, 1});
        // The second round starts from the blurred quarter size, and afterwards `from` is the far
        // glow.
        from = _glows[i]->texture();
    }
    gpu::draw_to(&result);
    shaders.glow.set("near_glow", _glows[0]->texture());
    shaders.glow.set("far_glow", from);
    shaders.glow.set("strength", strength);
    shaders.glow.set("dither", dither);
    const Rect reached = changed.grown(REACH);
    _fill(shaders.glow, picture, Vec2(1), reached);
    result.finish();
    // Later steps must work on this larger part, as the glow has changed pixels outside `changed`.
    return reached;
}
