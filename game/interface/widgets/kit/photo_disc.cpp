/*
 * Draws a photo through a shader that cuts out the circle and mixes the colours towards their
 * brightness.
 */
#include "game/interface/widgets/kit/photo_disc.h"
#include "engine/gpu/shader.h"

void draw_photo_disc(Canvas& canvas, const Rect& place, std::shared_ptr<Texture> photo, double grey, double opacity)
{
    static const std::shared_ptr<Shader> PHOTO_SHADER = make_canvas_shader("avatar_photo_circle", R"(
        uniform float desaturate;
        uniform float opacity;
        vec4 paint()
        {
            vec4 color = texture(picture, uv);
            color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.2126, 0.7152, 0.0722))), desaturate);
            float inside = 0.5 - (length(uv - 0.5) - 0.5) * size.x;
            return color * clamp(inside, 0.0, 1.0) * opacity;
        })");
    // The shader is shared by all calls, so both values are set each time. Its edge fades over one
    // unit, measured by the width alone, hence the square photo.
    PHOTO_SHADER->set("desaturate", grey);
    PHOTO_SHADER->set("opacity", opacity);
    canvas.shaded(PHOTO_SHADER, place, std::move(photo));
}
