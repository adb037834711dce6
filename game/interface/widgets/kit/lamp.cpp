/*
 * Paints a round glow with a shader that fades from the centre of the rectangle to nothing at the
 * edges.
 */
#include "game/interface/widgets/kit/lamp.h"
#include "engine/gpu/shader.h"
#include "engine/ui/draw/canvas.h"

Lamp::Lamp(Color light, float strength) : _light(light), _strength(strength)
{
    set_pointer_mode(PointerMode::IGNORE);
}

void Lamp::set_light(Color light)
{
    _light = light;
    queue_redraw();
}

void Lamp::draw(Canvas& canvas)
{
    // Noise hides the steps of such a faint gradient.
    static const auto POOL = make_canvas_shader("lamp", R"(
        uniform vec4 light;
        vec4 paint()
        {
            vec2 away = uv * 2.0 - 1.0;
            float near = max(1.0 - sqrt(dot(away, away)), 0.0);
            float shine = light.a * near * sqrt(near);
            float grain = fract(dot(uv * size, vec2(0.754878, 0.569840))) - 0.5;
            shine = clamp(shine + grain * 0.012 * step(0.001, shine), 0.0, 1.0);
            return vec4(light.rgb, shine);
        })");
    // All lamps share this one shader, so each sets its own light before it draws. The strength
    // takes the place of the colour's alpha. Halfway to the edge, 0.5 * sqrt(0.5) leaves about 35%
    // of it.
    POOL->set("light", Vec4(_light.r, _light.g, _light.b, _strength));
    canvas.shaded(POOL, {{}, size()});
}
