/*
 * Draws one texture into the control's area, working out at draw time which part of it to read and
 * where to put it, so a new size or mode needs no stored geometry.
 */
#include "engine/ui/widgets/picture.h"
#include "engine/gpu/texture.h"
#include "engine/ui/draw/canvas.h"

Picture::Picture(std::shared_ptr<Texture> texture, Mode mode) : _texture(std::move(texture)), _mode(mode) { }

void Picture::set_texture(std::shared_ptr<Texture> texture)
{
    if (_texture == texture)
        return;
    _texture = std::move(texture);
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
    queue_redraw();
}

void Picture::set_color(Color color)
{
    _color = color;
    queue_redraw();
}

void Picture::draw(Canvas& canvas)
{
    if (!_texture)
        return;
    Rect source = _source.is_empty() ? Rect{{}, _texture->size()} : _source;
    const Vec2 pixels = source.size;
    if (pixels.x <= 0 || pixels.y <= 0)
        return;
    Rect target{{}, size()};
    const Vec2 ratio = size() / pixels;
    if (_mode == FIT) {
        // The smaller ratio wins: for a 200 x 100 control and 100 x 100 pixels, min(2, 1) gives a
        // 100 x 100 target at x = 50.
        target.size = pixels * std::min(ratio.x, ratio.y);
        target.position = (size() - target.size) * 0.5f;
    } else if (_mode == COVER) {
        // With the same sizes, the larger ratio 2 leaves 100 x 50 pixels visible, cut from the
        // middle at y = 25.
        const Vec2 visible_size = size() / std::max(ratio.x, ratio.y);
        source = {source.position + (pixels - visible_size) * 0.5f, visible_size};
    }
    canvas.picture(_texture, target, _color, source);
}
