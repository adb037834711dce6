#include "engine/ui/widgets/picture.h"
#include "engine/gpu/texture.h"
#include "engine/ui/draw/canvas.h"

Picture::Picture(std::shared_ptr<Texture> texture, Mode mode) : _texture(std::move(texture)), _mode(mode) { }

void Picture::set_texture(std::shared_ptr<Texture> texture)
{
    if (_texture == texture)
        return;
    _texture = std::move(texture);
    if (_has_own_size)
        content_changed();
    queue_redraw();
}

void Picture::set_mode(Mode mode)
{
    _mode = mode;
    queue_redraw();
}

void Picture::set_source(const Rect& source)
{
    _source = source;
    content_changed();
    queue_redraw();
}

void Picture::set_own_size(bool own)
{
    _has_own_size = own;
    content_changed();
}

void Picture::set_color(Color color)
{
    _color = color;
    queue_redraw();
}

void Picture::set_mirrored(bool mirrored)
{
    _is_mirrored = mirrored;
    queue_redraw();
}

Vec2 Picture::_pixels() const
{
    return !_texture ? Vec2(0) : _source.is_empty() ? _texture->size() : _source.size;
}

float Picture::content_width() const
{
    return _has_own_size ? _pixels().x : 0;
}

float Picture::content_height(float width) const
{
    const Vec2 pixels = _pixels();
    return _has_own_size && pixels.x > 0 ? pixels.y * std::min(1.0f, width / pixels.x) : 0;
}

void Picture::draw(Canvas& canvas)
{
    const Vec2 pixels = _pixels();
    if (pixels.x <= 0 || pixels.y <= 0)
        return;
    Rect source = _source.is_empty() ? Rect{{}, pixels} : _source;
    Rect target{{}, size()};
    const Vec2 ratio = size() / pixels;
    if (_mode == FIT) {
        target.size = pixels * std::min(ratio.x, ratio.y);
        target.position = (size() - target.size) * 0.5f;
    } else if (_mode == COVER) {
        const Vec2 seen = size() / std::max(ratio.x, ratio.y);
        source = {source.position + (pixels - seen) * 0.5f, seen};
    }
    if (_is_mirrored)
        canvas.push({{-1, 0}, {0, 1}, {size().x, 0}});
    canvas.picture(_texture, target, _color, source);
    if (_is_mirrored)
        canvas.pop();
}
