/*
 * Decides which nodes belong to which 3D world, and passes the view's settings to its renderer.
 * Membership rests on `around`: the searches for a camera or an environment start at `top` and
 * keep only what `around` assigns to this view. Setters store their value and ask the tree for a
 * new frame, and the picture itself is made later, in `draw`.
 */
#include "engine/world/world_view.h"
#include "engine/gpu/device.h"
#include "engine/scene/tree.h"
#include "engine/world/environment.h"
#include "engine/world/render/renderer.h"

WorldView::WorldView() : _renderer(std::make_unique<WorldRenderer>()) { }

// Stands here because the header only declares `WorldRenderer`, and a unique_ptr needs the
// complete type to delete it.
WorldView::~WorldView() = default;

WorldView* WorldView::around(const Node& node)
{
    auto* own = node.above<WorldView>();
    // A node outside the tree can't fall back on the window's view, so it gets null unless a view
    // is above it.
    return own || !node.is_in_tree() ? own : find_service<WorldView>();
}

Camera* WorldView::camera_on(const Node& node)
{
    const auto* view = around(node);
    return view ? view->camera() : nullptr;
}

const Node& WorldView::top() const
{
    if (is_in_tree() && find_service<WorldView>() == this)
        return tree().root();
    return *this;
}

template <class T> T* WorldView::_first() const
{
    for (T* found : top().all<T>())
        if (around(*found) == this)
            return found;
    return nullptr;
}

void WorldView::_changed()
{
    if (is_in_tree())
        tree().request_draw();
}

void WorldView::set_size(Vec2 size, float density)
{
    if (size == _size && density == _density)
        return;
    // A new density alone asks for a new picture but doesn't emit `resized`. The signal comes
    // last, so that its receivers read the new size.
    const bool is_resized = _size != size;
    _size = size;
    _density = density;
    _changed();
    if (is_resized)
        resized.emit();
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
    // A chosen camera that has moved to another world is passed over, but not forgotten: it counts
    // again once it is back.
    if (Camera* chosen = _camera.get(); chosen && around(*chosen) == this)
        return chosen;
    return _first<Camera>();
}

void WorldView::set_camera(Camera& camera)
{
    _camera = Weak<Camera>(camera);
    _changed();
}

Environment* WorldView::environment() const
{
    return _first<Environment>();
}

bool WorldView::draw()
{
    const Camera* eye = camera();
    // Leaves before ONCE is used up, so a view that still lacks a camera or a size keeps its one
    // picture for later.
    if (_update == Update::OFF || !eye || _size.x <= 0 || _size.y <= 0)
        return false;
    const gpu::Detour detour;
    // The renderer works in pixels: 400 × 300 units at density 2 are 800 × 600.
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
