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

static constexpr const char* FRAGMENT = R"(
in vec3 direction;
uniform sampler2D panorama;
uniform float has_panorama;
uniform vec3 top, horizon, ground;
out vec4 result;
void main()
{
    vec3 d = normalize(direction);
    vec3 light;
    if (has_panorama > 0.0)
        light = to_light(texture(panorama, vec2(atan(d.x, -d.z) * 0.15915494 + 0.5, acos(d.y) * 0.31830989)).rgb) * top;
    else {
        float up = d.y / (0.25 + abs(d.y)) * 1.25;
        light = up > 0.0 ? mix(horizon, top, up) : mix(horizon, ground, min(1.0, -up * 2.0));
    }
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
    // From the picture back to directions: ignores the camera's position, and has the sky's own field of view.
    Mat4 lens = list.projection;
    if (const float fov = settings.sky_fov; fov > 0 || !list.is_perspective()) {
        const float aspect = lens[1][1] / lens[0][0];
        lens = glm::perspective(glm::radians(fov > 0 ? fov : 60.f), aspect, 0.1f, 10.f);
    }
    const Mat4 turn(glm::mat3(list.view));
    const float c = std::cos(settings.sky_turn);
    const float s = std::sin(settings.sky_turn);
    const Mat4 around(Vec4(c, 0, -s, 0), Vec4(0, 1, 0, 0), Vec4(s, 0, c, 0), Vec4(0, 0, 0, 1));
    _shader.bind_block("Frame", FRAME_POINT);
    _shader.set("to_sky", around * glm::inverse(lens * turn));
    _shader.set("has_panorama", settings.panorama ? 1.0 : 0.0);
    _shader.set("top", settings.panorama ? Vec3(settings.sky_energy) : to_light(settings.sky_top, settings.sky_energy));
    _shader.set("horizon", to_light(settings.sky_horizon, settings.sky_energy));
    _shader.set("ground", to_light(settings.ground, settings.sky_energy));
    if (settings.panorama)
        _shader.set("panorama", settings.panorama);
    gpu::apply({.blend = Blend::NONE, .tests_depth = true, .scissor = part});
    _shader.use();
    fill_picture();
}
