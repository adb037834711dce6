#include "engine/world/sprite3d.h"

void Sprite3D::set_picture(Picture picture)
{
    if (picture == _picture)
        return;
    _picture = std::move(picture);
    changed();
}

void Sprite3D::set_frame(int frame)
{
    if (frame == _picture.frame)
        return;
    _picture.frame = frame;
    changed();
}

void Sprite3D::set_opacity(float opacity)
{
    if (opacity == _picture.tint.a)
        return;
    _picture.tint.a = opacity;
    changed();
}

Vec2 Sprite3D::size() const
{
    if (!_picture.texture)
        return Vec2(0);
    return _picture.texture->size() * _picture.pixel_size / Vec2(_picture.columns, _picture.rows);
}

Bounds Sprite3D::own_bounds() const
{
    const Vec2 extent = size();
    if (extent.x <= 0)
        return {};
    const Vec2 low(-extent.x * _picture.pivot.x, -extent.y * (1 - _picture.pivot.y));
    if (_picture.facing == Facing::NONE)
        return {Vec3(low, 0), Vec3(low + extent, 0)};
    const float reach = glm::length(extent);
    return Bounds::around(Vec3(0), Vec3(2 * reach));
}

std::unique_ptr<Node3D> Sprite3D::copy_self() const
{
    auto copy = std::make_unique<Sprite3D>();
    copy->_picture = _picture;
    return copy;
}

// ---------------------------------------------------------------------------------------------------------------------

static Text3D::Painter& _painter()
{
    static Text3D::Painter painter;
    return painter;
}

void Text3D::set_painter(Painter painter)
{
    _painter() = std::move(painter);
}

void Text3D::set_writing(Writing writing)
{
    if (writing == _writing && picture().texture)
        return;
    _writing = std::move(writing);
    Picture painted = picture();
    painted.texture = _painter() && !_writing.text.empty() ? _painter()(_writing) : nullptr;
    set_picture(painted);
}

void Text3D::set_text(std::string text)
{
    Writing writing = _writing;
    writing.text = std::move(text);
    set_writing(std::move(writing));
}

std::unique_ptr<Node3D> Text3D::copy_self() const
{
    auto copy = std::make_unique<Text3D>();
    copy->_writing = _writing;
    copy->set_picture(picture());
    return copy;
}
