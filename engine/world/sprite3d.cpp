/*
 * Turns a picture, or a line of text painted into a texture, into a rectangle with a material for
 * the renderer. `set_picture` is the central step: it stores the description and rebuilds mesh and
 * material, while `set_frame` and `set_opacity` change only what depends on them. `Text3D` paints
 * its writing into a new texture and passes it on through `set_picture`. A sprite without a
 * texture has neither mesh nor material, its size is 0 and its bounds are empty.
 */
#include "engine/world/sprite3d.h"
#include "engine/ui/text/text_picture.h"

/// Returns a rectangle of that size around the pivot, which shows one frame of the texture.
static std::shared_ptr<Mesh> _frame_mesh(const Sprite3D::Picture& picture, Vec2 size)
{
    // Keeps a frame number that is out of range on the first or last frame. There must be at least
    // one column and one row.
    const int frame = std::clamp(picture.frame, 0, picture.columns * picture.rows - 1);
    const Vec2 share = 1.f / Vec2(picture.columns, picture.rows);
    // With 4 columns and 2 rows, frame 5 is in column 1 of row 1, and starts at (0.25, 0.5).
    const Vec2 from = Vec2(frame % picture.columns, frame / picture.columns) * share;
    // The pivot counts from the top, but y points up in the world. A pivot of (0.5, 1) gives a
    // lower edge at 0, so the picture stands on its node.
    const Vec2 low(-size.x * picture.pivot.x, -size.y * (1 - picture.pivot.y));
    Surface surface;
    for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)})
        surface.vertices.push_back(
            {Vec3(low + corner * size, 0), {0, 0, 1}, from + Vec2(corner.x, 1 - corner.y) * share, {}});
    // Both triangles run counterclockwise as seen from +z, which matches the normal.
    surface.triangles = {0, 1, 2, 0, 2, 3};
    return std::make_shared<Mesh>(std::vector{std::move(surface)});
}

void Sprite3D::set_picture(Picture picture)
{
    if (picture == _picture)
        return;
    _picture = std::move(picture);
    _mesh = nullptr;
    _material = nullptr;
    if (_picture.texture) {
        _mesh = _frame_mesh(_picture, size());
        // The tint is not part of this look, so `set_opacity` can leave the material as it is.
        _material = std::make_shared<Material>(Look{.shading = Shading::UNSHADED,
            .texture = _picture.texture,
            .transparency = Transparency::BLEND,
            .faces = Faces::BOTH,
            .is_seen_through_walls = _picture.is_seen_through_walls,
            .priority = _picture.priority});
    }
    changed();
}

void Sprite3D::set_frame(int frame)
{
    if (frame == _picture.frame)
        return;
    _picture.frame = frame;
    // Only the texture coordinates depend on the frame, so the material is kept.
    if (_mesh)
        _mesh = _frame_mesh(_picture, size());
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
    // This is the size of one frame: 256 × 128 pixels in 4 columns and 2 rows, at 0.01 units per
    // pixel, give 0.64 × 0.64.
    return _picture.texture->size() * _picture.pixel_size / Vec2(_picture.columns, _picture.rows);
}

Bounds Sprite3D::own_bounds() const
{
    const Vec2 extent = size();
    if (extent.x <= 0)
        return {};
    // Must be the same corner as in `_frame_mesh`, or the bounds no longer fit the mesh.
    const Vec2 low(-extent.x * _picture.pivot.x, -extent.y * (1 - _picture.pivot.y));
    if (_picture.facing == Facing::NONE)
        return {Vec3(low, 0), Vec3(low + extent, 0)};
    // No corner is further from a pivot within the picture than its diagonal, so this box holds
    // the sprite however it turns. A size of 3 × 4 gives a reach of 5 and a box 10 wide.
    const float reach = glm::length(extent);
    return Bounds::around(Vec3(0), Vec3(2 * reach));
}

std::unique_ptr<Node3D> Sprite3D::copy_self() const
{
    auto copy = std::make_unique<Sprite3D>();
    copy->set_picture(_picture);
    return copy;
}

// ---------------------------------------------------------------------------------------------------------------------

static std::shared_ptr<Texture> _write(const Text3D::Writing& writing)
{
    if (writing.text.empty())
        return nullptr;
    const Image picture = draw_text(
        writing.text, {.bold = true}, writing.font_size, writing.color, writing.outline, writing.outline_color);
    return std::make_shared<Texture>(picture, TextureOptions{.has_mipmaps = true});
}

void Text3D::set_writing(Writing writing)
{
    // The texture is checked too, as a new node may be given a writing equal to its default before
    // anything was painted.
    if (writing == _writing && picture().texture)
        return;
    _writing = std::move(writing);
    Picture painted = picture();
    painted.texture = _write(_writing);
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
    // Set directly, not through `set_writing`, so that the copy shares the painted texture instead
    // of painting it again.
    copy->_writing = _writing;
    copy->set_picture(picture());
    return copy;
}
