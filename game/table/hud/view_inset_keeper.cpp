#include "game/table/hud/view_inset_keeper.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/interface/display/responsive.h"
#include "game/table/board/camera/view_insets.h"

void ViewInsetKeeper::ready()
{
    _pause.timeout.connect(this, &ViewInsetKeeper::refresh);
    // Nothing can cover the board otherwise without being laid out.
    if (auto* interface = Interface::around(*this))
        interface->laid_out.connect(this, [this] {
            if (_camera && !_pause.is_running())
                _pause.start(VIEW_INSET_POLL_SECONDS);
        });
}

void ViewInsetKeeper::follow(CameraRig& camera)
{
    _camera = camera;
    refresh();
}

static float _largest_difference(const Sides& a, const Sides& b)
{
    return std::max({std::abs(a.left - b.left), std::abs(a.top - b.top), std::abs(a.right - b.right),
        std::abs(a.bottom - b.bottom)});
}

/// The panels that an upright picture has above and below the board: it stands in the middle between, so that the dice,
/// which lie there too, have their room.
static Sides _above_and_below(Vec2 view, std::span<const Rect> covered)
{
    constexpr float WIDE = 0.2f; // of the view: what is less leaves the dice their room beside it
    Sides sides;
    for (const Rect& rect : covered)
        if (view.y <= view.x || rect.size.x < WIDE * view.x)
            continue;
        else if (rect.center().y < view.y / 3)
            sides.top = std::max(sides.top, rect.end().y);
        else if (rect.center().y > view.y * 2 / 3)
            sides.bottom = std::max(sides.bottom, view.y - rect.position.y);
    return sides;
}

void ViewInsetKeeper::refresh()
{
    const auto* interface = is_in_tree() ? Interface::around(*this) : nullptr;
    const Vec2 view = interface ? interface->size() : Vec2(0);
    if (!_camera || view.x <= 0 || view.y <= 0)
        return;
    std::vector<Rect> covered;
    for (const Rect& obstacle : obstacles())
        covered.push_back(obstacle.grown(VIEW_INSET_GAP));
    const bool has_bands = keeps_bands && keeps_bands();
    const Sides floor = widest(Responsive::safe_insets(), _camera->base_view_insets(view, has_bands));
    const Sides base = widest(floor, _above_and_below(view, covered));
    const Sides insets = solve_view_insets(view, covered, base);
    _peak = std::exchange(_peak_view, view) == view ? widest(_peak, insets) : insets;
    if (_has_told && _largest_difference(_peak, _camera->get_view_insets()) < VIEW_INSET_MIN_CHANGE)
        return;
    _has_told = true;
    _camera->set_view_insets(_peak, has_bands);
}
