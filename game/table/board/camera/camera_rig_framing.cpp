/*
 * Turns the space that panels leave free into a framing of the board, and answers where the board
 * then lies in the picture. Both views are fitted each time, though only the one in use decides
 * whether `framing_changed` is emitted. Positions are worked out from the pose at rest, so that
 * layouts built on them don't follow a glide, a close-up or the shaking.
 */
#include "engine/world/world_view.h"
#include "game/interface/display/display_metrics.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/camera/camera_rig.h"
#include <glm/geometric.hpp>

// How the rig fits the board into the picture, and where the board appears there.

/// Returns 1 by 1 while there is no picture.
Vec2 CameraRig::_view_size() const
{
    const auto* view = WorldView::around(*this);
    const Vec2 size = view ? view->size() : Vec2(0);
    // One empty side is enough to fall back, since `_project` divides by the height, and `_refit`
    // recognizes a hidden window by exactly this value.
    return size.x > 0 && size.y > 0 ? size : Vec2(1);
}

Vec3 CameraRig::_board_center() const
{
    return target ? target->global_position() : Vec3(0);
}

void CameraRig::_refit()
{
    if (_view_size() == Vec2(1))
        return; // the window is hidden, and will return with its old size
    // `_fit` wakes the rig only if the view in use has moved. A new picture needs a new pose in
    // any case, hence the calls that follow.
    _fit();
    _orbit.settle();
    _compose();
    _wake();
}

void CameraRig::_fit()
{
    const Vec2 size = _view_size();
    const bool is_from_above = _base_mode == MULTI_ORTHO;
    const auto panels = _present_panels();
    const bool moves_top = panels ? _top.fit(size, _raised(*panels), panels->keep_bands) : _top.fit(size, {}, false);
    // The view from above gets insets raised to the gutter, while the view from the side gets a
    // free rectangle, or none as long as there is no target.
    const bool moves_orbit = _orbit.fit(size, target ? std::optional(_free_from_the_side(panels)) : std::nullopt);
    // A view that isn't shown takes its new framing at once. With reduced motion, so does the one
    // on screen.
    if (Motion::reduced() || !is_from_above)
        _top.settle();
    if (Motion::reduced() || is_from_above)
        _orbit.settle();
    if (!(is_from_above ? moves_top : moves_orbit))
        return;
    _wake();
    framing_changed.emit();
}

std::optional<CameraRig::Panels> CameraRig::_present_panels() const
{
    // Reported panels take precedence, even if their insets are all 0. The usual bars only stand
    // in until then, and again after `clear_view_insets`.
    return _panels || !tuning.expects_bars ? _panels : std::optional(_usual_bars());
}

/// Returns the insets for the bars that a match usually has above and below its board.
CameraRig::Panels CameraRig::_usual_bars() const
{
    const Vec2 size = _view_size();
    const bool is_low = size.y < DisplayMetrics::HEIGHT_MEDIUM_DP;
    // Caps each bar at a fifth of the height. In a picture 300 high that is 60, which is less than
    // any of the sizes below, so both bars become 60.
    const float most = size.y * 0.2f;
    const float above = std::min(is_low ? 72.f : 80.f, most);
    const float below = std::min(is_low ? 64.f : 120.f, most);
    const Rect bars[] = {{{0, 0}, {size.x, above}}, {{0, size.y - below}, {size.x, below}}};
    return {solve_view_insets(size, bars, base_view_insets(size, true)), true};
}

/// The view from the side has margins of its own, so gutters to the left and right would only make the board smaller.
Rect CameraRig::_free_from_the_side(const std::optional<Panels>& panels) const
{
    const Vec2 size = _view_size();
    if (!panels)
        return {{}, size};
    // Only the left and right are compared with the gutter. If it is 32, an inset of 30 becomes 0,
    // but one of 50 stays 50 and isn't reduced by the gutter.
    const float gutter = base_view_insets(size, panels->keep_bands).left;
    Sides insets = panels->insets;
    for (float* side : {&insets.left, &insets.right})
        if (*side <= gutter)
            *side = 0;
    const Rect free = free_rect_for(size, insets);
    // Large panels could leave almost nothing, so the area is widened around its own middle to a
    // least share of the picture. It may then reach under the panels.
    const Vec2 room = glm::max(free.size, size * LEAST_BOARD_SHARE);
    return {free.center() - room * 0.5f, room};
}

// Insets --------------------------------------------------------------------------------------------------------------

Sides CameraRig::base_view_insets(Vec2 view, bool keep_bands) const
{
    // With a share of 0.08, a picture of 400 by 800 gets a gutter of 32 on all four sides.
    const Sides gutter = Sides::all(shorter_side(view) * tuning.orthographic_min_gutter);
    return keep_bands ? widest(gutter, band_floor_insets(view)) : gutter;
}

Sides CameraRig::_raised(const Panels& panels) const
{
    return widest(panels.insets, base_view_insets(_view_size(), panels.keep_bands));
}

bool CameraRig::_hardly_moves_board(const Panels& panels) const
{
    constexpr float MIN_SHIFT = 6;
    constexpr float MIN_GROWTH = 0.01f;
    // Needs `_panels` to be set, which the caller checks first. Comparing the raised insets means
    // that a change within the gutter counts as none. A free area 300 wide may change by up to 3.
    const Rect before = free_rect_for(_view_size(), _raised(*_panels));
    const Rect after = free_rect_for(_view_size(), _raised(panels));
    const Vec2 growth = glm::abs(after.size - before.size);
    return glm::distance(before.center(), after.center()) < MIN_SHIFT && growth.x <= MIN_GROWTH * before.size.x
        && growth.y <= MIN_GROWTH * before.size.y;
}

void CameraRig::set_view_insets(const Sides& insets, bool keep_bands)
{
    const Panels panels{insets, keep_bands};
    // Ignored insets aren't stored. A series of tiny steps is therefore measured from the last
    // accepted insets, and takes effect once it adds up.
    if (_panels && keep_bands == _panels->keep_bands && _hardly_moves_board(panels))
        return;
    _panels = panels;
    _fit();
}

void CameraRig::clear_view_insets()
{
    _panels.reset();
    _fit();
}

// Positions in the picture --------------------------------------------------------------------------------------------

CameraPose CameraRig::_pose_at_rest() const
{
    // The cast gives both branches the common base type that the conditional operator needs.
    const BoardView& view = _base_mode == MULTI_ORTHO ? static_cast<const BoardView&>(_top) : _orbit;
    return view.pose_at_rest(_board_center());
}

Vec2 CameraRig::project_at_rest(Vec3 world_point) const
{
    return _project(_pose_at_rest(), world_point);
}

Vec2 CameraRig::_project(const CameraPose& pose, Vec3 point) const
{
    const Vec2 size = _view_size();
    // A camera of its own does the projection, so the one on screen keeps its pose.
    Camera eye;
    eye.set_lens(pose.lens);
    eye.set_position(pose.eye);
    eye.look_at(pose.aim);
    const Vec4 clip = eye.projection_matrix(size.x / size.y) * eye.view_matrix() * Vec4(point, 1);
    // The point is level with the eye or behind it, where the division below would fail or mirror
    // it. The middle of the picture stands in.
    if (clip.w < 1e-4f)
        return size * 0.5f;
    // Clip space runs from -1 to 1 with y upwards, the picture from 0 to its size with y
    // downwards. In a picture of 400 by 200, (0.5, 0.5) after the division lands at (300, 50).
    return (Vec2(clip.x, -clip.y) / clip.w * 0.5f + 0.5f) * size;
}

/// Returns true if leaning would move any of the points under a panel or out of the picture.
bool CameraRig::_lean_hides(std::span<const Vec3> points) const
{
    const Rect free = _base_mode == MULTI_ORTHO ? _top.free_rect() : _free_from_the_side(_present_panels());
    const CameraPose upright = _pose_at_rest();
    CameraPose leaned = upright;
    _assist.apply_at_rest(leaned);
    // Points that are already hidden without leaning don't count, or a single one of them would
    // prevent it.
    return std::ranges::any_of(points,
        [&](Vec3 point) { return free.contains(_project(upright, point)) && !free.contains(_project(leaned, point)); });
}

Rect CameraRig::board_rect_at_rest() const
{
    const float half = tuning.board_extent / 2;
    std::optional<Rect> rect;
    for (const Vec3 to_corner : {Vec3(-half, 0, -half), {half, 0, -half}, {-half, 0, half}, {half, 0, half}}) {
        // Starts from the first corner and not from an empty rectangle, which would pull the
        // picture's origin into the result. Seen from the side the board isn't a rectangle, so
        // this is the box around it.
        const Rect corner{project_at_rest(_board_center() + to_corner), {}};
        rect = rect ? rect->merged(corner) : corner;
    }
    return *rect;
}

Rect CameraRig::board_frame_rect_at_rest() const
{
    const Rect board = board_rect_at_rest();
    const Vec2 size = board.size * tuning.orthographic_frame_scale;
    // Grows the board around its middle: at a scale of 1.08, a width of 300 becomes 324, which is
    // 12 more on each side.
    return {board.center() - size * 0.5f, size};
}
