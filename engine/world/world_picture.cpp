#include "engine/world/world_picture.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "engine/ui/layer.h"

WorldPicture::WorldPicture()
{
    entered.connect(this, [this] { interface().about_to_draw.connect(this, &WorldPicture::_bring_up_to_date); });
}

void WorldPicture::set_world(WorldView* view)
{
    _world = Weak<WorldView>(view);
    resize();
    queue_redraw();
}

WorldView& WorldPicture::make_world()
{
    auto& view = add<WorldView>();
    set_world(&view);
    return view;
}

void WorldPicture::resize()
{
    if (_world && is_in_tree())
        _world->set_size(size(), interface().pixels_per_unit());
}

void WorldPicture::_bring_up_to_date()
{
    if (!_world || !is_shown())
        return;
    resize(); // the window may have another pixel density, although this control has kept its size
    _world->draw();
    // Without a camera, show nothing instead of the last picture.
    auto texture = _world->camera() ? _world->texture() : nullptr;
    if (std::exchange(_texture, std::move(texture)) != _texture)
        queue_redraw();
}

void WorldPicture::set_tints(std::vector<Tint> tints)
{
    if (std::exchange(_tints, std::move(tints)) != _tints)
        queue_redraw();
}

/// Draws triangles, as the picture may fill the window: drawing by software is slower for shapes that can have round
/// corners.
void WorldPicture::draw(Canvas& canvas)
{
    if (!_texture)
        return;
    static const std::vector<Tint> PLAIN{{0, {}}, {1, {}}};
    std::vector<CanvasVertex> corners;
    std::vector<std::uint16_t> triangles;
    for (const auto& [height, color] : _tints.empty() ? PLAIN : _tints) {
        const auto first = std::uint16_t(corners.size());
        for (const float side : {0.f, 1.f})
            corners.push_back({size() * Vec2(side, height), {side, height}, color});
        if (first > 0)
            for (const int corner : {-2, -1, 0, 0, -1, 1})
                triangles.push_back(std::uint16_t(first + corner));
    }
    canvas.triangles(corners, triangles, _texture);
}

void show_behind_all(WorldView& world)
{
    constexpr int BEHIND_ALL = -1000;
    auto& picture = world.add<Layer>(BEHIND_ALL).add<WorldPicture>();
    picture.set_pointer_mode(PointerMode::IGNORE);
    picture.place(anchors::FULL);
    picture.set_world(&world);
    // Set the size at once, not only after the layout, so that cameras can adapt to it.
    Interface& interface = picture.interface();
    interface.resized.connect(&picture, [&] { world.set_size(interface.size(), interface.pixels_per_unit()); });
}
