/*
 * Covers its whole area with a night colour, which a shader makes transparent around the middle.
 */
#include "game/table/victory/spotlight.h"
#include "engine/gpu/shader.h"
#include "engine/ui/draw/canvas.h"

Spotlight::Spotlight()
{
    set_name("Scrim");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::STOP);
}

void Spotlight::set_hole(float radius)
{
    if (std::exchange(_hole, radius) != radius)
        queue_redraw();
}

void Spotlight::draw(Canvas& canvas)
{
    static const Color NIGHT = Color::hex("#070C2A");
    if (_hole < 0)
        return canvas.rect({{}, size()}, NIGHT);
    // `reach` is the distance from the middle in half diagonals, measured in real size so that the
    // hole stays round. A hole of 0.5 is clear up to 0.5 and fully dark from 0.62.
    static const std::shared_ptr<Shader> SCRIM = make_canvas_shader("spotlight", R"(
        uniform float hole;
        uniform vec3 night;
        vec4 paint()
        {
            float reach = length((uv - 0.5) * size) / length(0.5 * size);
            return vec4(night, smoothstep(hole, hole + 0.12, reach));
        })");
    SCRIM->set("hole", double(_hole));
    SCRIM->set("night", Vec3(NIGHT.r, NIGHT.g, NIGHT.b));
    canvas.shaded(SCRIM, {{}, size()});
}
