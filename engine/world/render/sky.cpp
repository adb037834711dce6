/*
 * Fills the background of a picture with a vertical gradient of three colours. The vertex shader
 * turns each corner at the far depth into a direction in the world, and the fragment shader picks
 * a colour by that direction's height. `draw` needs the frame's block bound at FRAME_POINT, as
 * exposure and dither come from there.
 */
#include "engine/world/render/sky.h"
#include "engine/gpu/device.h"
#include "engine/world/render/surface_lines.h"
#include "engine/world/render/whole_picture.h"
#include <glm/gtc/matrix_transform.hpp>

static constexpr const char* VERTEX = R"(
layout(location = 0) in vec2 corner;
uniform mat4 to_sky;
out vec3 direction;
void main()
{
    direction = (to_sky * vec4(corner, 1.0, 1.0)).xyz;
    gl_Position = to_target(vec4(corner, 1.0, 1.0));
}
)";

// `up` changes fastest near the horizon: a height of 0.25 already gives 0.625, and 1 gives 1.
// Downwards, the ground's colour is reached at a height of about -0.17.
static constexpr const char* FRAGMENT = R"(
in vec3 direction;
uniform vec3 top, horizon, ground;
out vec4 result;
void main()
{
    float height = normalize(direction).y;
    float up = height / (0.25 + abs(height)) * 1.25;
    vec3 light = up > 0.0 ? mix(horizon, top, up) : mix(horizon, ground, min(1.0, -up * 2.0));
    result = vec4(grained(to_screen(film(light))), 1.0);
}
)";

Sky::Sky() : _shader("sky", VERTEX, std::string(LIGHT_FUNCTIONS) + FILM_FUNCTIONS + FRAGMENT) { }

Sky& Sky::shared()
{
    static Sky sky;
    return sky;
}

void Sky::draw(const DrawList& list, const Rect& part)
{
    const auto& settings = list.environment;
    Mat4 lens = list.projection;
    if (!list.is_perspective()) { // all of its rays are parallel and would meet the sky at a single point
        // An orthographic view 16 units wide and 9 high gives (2/9) / (2/16), or 1.78.
        const float aspect = lens[1][1] / lens[0][0];
        lens = glm::perspective(glm::radians(60.f), aspect, 0.1f, 10.f);
    }
    const Mat4 turn(glm::mat3(list.view)); // the sky is too far away for the camera's position to matter
    _shader.bind_block("Frame", FRAME_POINT);
    _shader.set("to_sky", glm::inverse(lens * turn));
    _shader.set("top", to_light(settings.sky_top));
    _shader.set("horizon", to_light(settings.sky_horizon));
    _shader.set("ground", to_light(settings.ground));
    gpu::apply({.blend = Blend::NONE, .tests_depth = true, .scissor = part});
    _shader.use();
    fill_picture();
}
