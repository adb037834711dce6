#include "game/table/hud/view_inset_keeper.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/interface/display/responsive.h"
#include "game/table/board/camera/view_insets.h"
#include "game/table/board/dice/board_dice_3d.h"

void ViewInsetKeeper::ready()
{
    _pause.timeout.connect(this, &ViewInsetKeeper::refresh);
    // A control that starts to cover the board always causes a new layout.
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

void ViewInsetKeeper::start_again()
{
    _peak = {};
    refresh();
}

static float _largest_difference(const Sides& a, const Sides& b)
{
    return std::max({std::abs(a.left - b.left), std::abs(a.top - b.top), std::abs(a.right - b.right),
        std::abs(a.bottom - b.bottom)});
}

/// Returns the insets of the panels above and below the board in portrait. The board is centred between them, which
/// leaves room for the dice there.
static Sides _above_and_below(Vec2 view, std::span<const Rect> covered)
{
    constexpr float WIDE = 0.2f; // share of the view; narrower panels leave room for the dice beside them
    Sides sides;
    for (const Rect& rect : covered)
        if (rect.size.x < WIDE * view.x)
            continue;
        else if (rect.center().y < view.y / 3)
            sides.top = std::max(sides.top, rect.end().y);
        else if (rect.center().y > view.y * 2 / 3)
            sides.bottom = std::max(sides.bottom, view.y - rect.position.y);
    return sides;
}

std::vector<Rect> ViewInsetKeeper::_panels() const
{
    std::vector<Rect> panels;
    // On a shared table in portrait, the seats would have no room left above and below the board.
    if (!Responsive::is_landscape() && keeps_bands && keeps_bands())
        return panels;
    for (const Node* node : tree().group(SIDE_GROUP))
        if (const auto* panel = dynamic_cast<const Control*>(node); panel && panel->is_shown())
            panels.push_back(panel->rect()); // its place after it has slid in, without a keyboard
    if (const Rect side = taken_side(); !side.is_empty())
        panels.push_back(side);
    // If one side is taken, the dice can only lie beside these controls.
    if (!panels.empty() && Responsive::is_landscape())
        std::ranges::copy(beside(), std::back_inserter(panels));
    return panels;
}

/// Returns the part of the view that panels reaching from edge to edge leave: between them in landscape, above or below
/// them in portrait.
static Rect _between(std::span<const Rect> panels, Vec2 view)
{
    constexpr float GAP = ViewInsetKeeper::VIEW_INSET_GAP;
    Sides insets;
    for (const Rect& panel : panels) {
        const bool is_first = view.x > view.y ? panel.center().x < view.x / 2 : panel.center().y < view.y / 2;
        if (view.x > view.y && is_first)
            insets.left = std::max(insets.left, panel.end().x + GAP);
        else if (view.x > view.y)
            insets.right = std::max(insets.right, view.x - panel.position.x + GAP);
        else if (is_first)
            insets.top = std::max(insets.top, panel.end().y + GAP);
        else
            insets.bottom = std::max(insets.bottom, view.y - panel.position.y + GAP);
    }
    return free_rect_for(view, insets);
}

void ViewInsetKeeper::refresh()
{
    auto* interface = is_in_tree() ? Interface::around(*this) : nullptr;
    if (interface)
        interface->lay_out(); // the device may have just been rotated
    const Vec2 whole = interface ? interface->size() : Vec2(0);
    if (!_camera || whole.x <= 0 || whole.y <= 0)
        return;
    const std::vector<Rect> panels = _panels();
    const Rect view = _between(panels, whole);
    std::vector<Rect> covered, all = obstacles();
    for (Rect obstacle : all) {
        obstacle.position -= view.position;
        covered.push_back(obstacle.grown(VIEW_INSET_GAP));
    }
    const bool has_bands = keeps_bands && keeps_bands();
    const Vec2 behind = whole - view.end();
    const Sides outer = widest(Responsive::safe_insets(), _camera->base_view_insets(whole, has_bands));
    const Sides floor{std::max(outer.left - view.position.x, 0.f), std::max(outer.top - view.position.y, 0.f),
        std::max(outer.right - behind.x, 0.f), std::max(outer.bottom - behind.y, 0.f)};
    const Sides base = whole.y > whole.x ? widest(floor, _above_and_below(view.size, covered)) : floor;
    const Sides insets = solve_view_insets(view.size, covered, base);
    _peak = std::exchange(_peak_view, view) == view ? widest(_peak, insets) : insets;
    const Sides now{
        _peak.left + view.position.x, _peak.top + view.position.y, _peak.right + behind.x, _peak.bottom + behind.y};
    if (!_has_set_insets || _largest_difference(now, _camera->get_view_insets()) >= VIEW_INSET_MIN_CHANGE)
        _camera->set_view_insets(now, has_bands);
    _has_set_insets = true;
    std::ranges::copy(beside(), std::back_inserter(all));
    std::ranges::copy(panels, std::back_inserter(all));
    all.push_back(text());
    if (auto* dice = BoardDice3D::find_active(tree()))
        dice->keep_clear_of(std::move(all));
}
