#include "game/prizes/events/banner_picture.h"
#include "engine/gpu/shader.h"
#include "engine/ui/draw/canvas.h"

BannerPicture::BannerPicture(float rounding, bool has_backdrop) : _rounding(rounding), _has_backdrop(has_backdrop)
{
    set_pointer_mode(PointerMode::IGNORE);
}

void BannerPicture::set_texture(std::shared_ptr<Texture> texture)
{
    if (texture == _texture)
        return;
    _texture = std::move(texture);
    queue_redraw();
}

float BannerPicture::visible_fraction(Vec2 picture, Vec2 place)
{
    const float shape = picture.x / picture.y, room = place.x / place.y;
    return std::min(shape, room) / std::max(shape, room);
}

void BannerPicture::draw(Canvas& canvas)
{
    if (!_texture || size().x <= 0 || size().y <= 0)
        return;
    // `part` is the visible part of the picture. If it is above 1, the picture is smaller than the place. For the
    // backdrop, a copy of the picture that is 20 pixels wide is stretched over the whole place, which looks blurred.
    static const std::shared_ptr<Shader> BANNER = make_canvas_shader("event_banner", R"(
        uniform vec2 part;
        uniform float rounding;
        uniform float backdrop;
        vec4 paint()
        {
            vec2 at = (uv - 0.5) * part + 0.5;
            vec2 edge = clamp((0.5 - abs(at - 0.5)) / part * size + 0.5, step(part, vec2(1.0)), vec2(1.0));
            vec2 corner = max(rounding - vec2(min(uv.x, 1.0 - uv.x), uv.y * size.y / size.x), 0.0);
            float inside = clamp((rounding - length(corner)) * size.x + 0.5, 0.0, 1.0);
            vec4 sharp = texture(picture, at) * edge.x * edge.y;
            vec4 behind = textureLod(picture, uv, log2(float(textureSize(picture, 0).x) / 20.0));
            return (sharp + behind * backdrop * (1.0 - sharp.a)) * (rounding > 0.0 ? inside : 1.0);
        })");
    const Vec2 picture = _texture->size();
    const float wider = picture.x / picture.y * size().y / size().x; // above 1 if the picture is wider than the place
    const bool covers = visible_fraction(picture, size()) >= COVER_MIN_VISIBLE_FRACTION;
    BANNER->set("part", (wider > 1) == covers ? Vec2(1 / wider, 1) : Vec2(1, wider));
    BANNER->set("rounding", _rounding / size().x);
    BANNER->set("backdrop", _has_backdrop ? 1.f : 0.f);
    canvas.shaded(BANNER, {{}, size()}, _texture);
}
