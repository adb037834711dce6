#include "engine/world/world_view.h"
#include "engine/scene/tree.h"
#include "engine/world/environment.h"
#include "engine/world/renderer.h"

WorldView::WorldView() : _renderer(std::make_unique<WorldRenderer>()) { }

WorldView::~WorldView() = default;

void WorldView::_changed()
{
    if (is_in_tree())
        tree().request_draw();
}

void WorldView::set_size(Vec2 size, float density)
{
    if (size == _size && density == _density)
        return;
    _size = size;
    _density = density;
    _changed();
}

void WorldView::set_update(Update update)
{
    _update = update;
    _changed();
}

void WorldView::set_transparent(bool transparent)
{
    _is_transparent = transparent;
    _changed();
}

void WorldView::set_quality(const ViewQuality& quality)
{
    _quality = quality;
    _changed();
}

Camera* WorldView::camera() const
{
    if (Camera* chosen = _camera.get(); chosen && chosen->above<WorldView>() == this)
        return chosen;
    const auto cameras = all<Camera>();
    return cameras.empty() ? nullptr : cameras[0];
}

void WorldView::set_camera(Camera& camera)
{
    _camera = Weak<Camera>(camera);
    _changed();
}

Environment* WorldView::environment() const
{
    const auto found = all<Environment>();
    return found.empty() ? nullptr : found[0];
}

bool WorldView::draw()
{
    const Camera* eye = camera();
    if (_update == Update::OFF || !eye || _size.x <= 0 || _size.y <= 0)
        return false;
    const WorldRenderer::Picture picture{_size * _density, _quality, _is_transparent};
    const bool has_changed = _renderer->draw(*this, *eye, picture);
    if (_update == Update::ONCE)
        _update = Update::OFF;
    return has_changed;
}

std::shared_ptr<Texture> WorldView::texture() const
{
    return _renderer->texture();
}

Image WorldView::read()
{
    return _renderer->read();
}
