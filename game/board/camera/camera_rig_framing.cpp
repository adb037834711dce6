/*
 * Fits the board into the free part of the picture and projects world points as they will appear
 * once the camera rests. New insets or a new picture size lead to `_fit_top_view()`, which emits
 * `framing_changed` only when the fit changed something and the view from above is in use.
 */
#include "engine/world/world_view.h"
#include "game/board/camera/camera_rig.h"
#include "game/widgets/motion/motion.h"
#include <glm/geometric.hpp>

// How the rig fits the board into the picture, and tells where it is.

/// 1 by 1 before there is a picture.
Vec2 CameraRig::_view_size() const
{
    const auto* view = WorldView::around(*this);
    const Vec2 size = view ? view->size() : Vec2(0);
    return size.x > 0 && size.y > 0 ? size : Vec2(1);
}

Vec3 CameraRig::_board_center() const
{
    return target ? target->global_position() : Vec3(0);
}

void CameraRig::_refit()
{
    const Vec2 size = _view_size();
    if (size == Vec2(1))
        return; // the window is hidden, and comes back as it was
    // The orbit needs only the aspect ratio: 800 by 600 gives 1.33.
    _orbit.refit(size.x / size.y);
    _fit_top_view();
    _compose();
    _wake();
}

void CameraRig::_fit_top_view()
{
    const auto insets = _insets ? std::optional(_raised(*_insets)) : std::nullopt;
    if (!_top.fit(_view_size(), insets, _keeps_bands))
        return;
    // Outside the view from above there is no motion to show, so the fit settles at once, as it
    // does with reduced motion.
    if (Motion::reduced() || _base_mode != MULTI_ORTHO)
        _top.settle();
    if (_base_mode != MULTI_ORTHO)
        return;
    _wake();
    framing_changed.emit();
}

// Insets --------------------------------------------------------------------------------------------------------------

Sides CameraRig::base_view_insets(Vec2 view, bool keep_bands) const
{
    // The gutter follows the shorter side: at a factor of 0.05, a picture of 800 by 600 would keep
    // 30 free on each side.
    const Sides gutter = Sides::all(shorter_side(view) * tuning.orthographic_min_gutter);
    return keep_bands ? widest(gutter, band_floor_insets(view)) : gutter;
}

Sides CameraRig::_raised(const Sides& insets) const
{
    return widest(insets, base_view_insets(_view_size(), _keeps_bands));
}

// Needs `_insets` to be set, which the caller checks first. A board 500 wide may grow or shrink by
// 5 and still count as unmoved.
bool CameraRig::_hardly_moves_board(const Sides& insets) const
{
    constexpr float LEAST_SHIFT = 6;
    constexpr float LEAST_GROWTH = 0.01f;
    const Rect before = board_square_in(free_rect_for(_view_size(), _raised(*_insets)));
    const Rect after = board_square_in(free_rect_for(_view_size(), _raised(insets)));
    return glm::distance(before.center(), after.center()) < LEAST_SHIFT
        && std::abs(after.size.x - before.size.x) <= LEAST_GROWTH * before.size.x;
}

void CameraRig::set_view_insets(const Sides& insets, bool keep_bands)
{
    // Skipped insets are not stored, so small steps are measured against the last accepted ones
    // and take effect once their sum is large enough.
    if (_insets && keep_bands == _keeps_bands
        && (insets == *_insets || (_base_mode == MULTI_ORTHO && _hardly_moves_board(insets))))
        return;
    _insets = insets;
    _keeps_bands = keep_bands;
    _fit_top_view();
}

void CameraRig::clear_view_insets()
{
    _insets.reset();
    _keeps_bands = false;
    _fit_top_view();
}

// Where things are ----------------------------------------------------------------------------------------------------

Vec2 CameraRig::project_at_rest(Vec3 point) const
{
    const Vec2 size = _view_size();
    const BoardView& view = _base_mode == MULTI_ORTHO ? static_cast<const BoardView&>(_top) : _orbit;
    const CameraPose pose = view.pose_at_rest(_board_center());
    Camera eye;
    eye.set_lens(pose.lens);
    eye.set_position(pose.eye);
    eye.look_at(pose.aim);
    const Vec4 seen = eye.projection_matrix(size.x / size.y) * eye.view_matrix() * Vec4(point, 1);
    // A point level with the eye or behind it has no usable projection, and dividing by its w
    // would blow up or mirror it; the middle of the picture stands in.
    if (seen.w < 1e-4f)
        return size * 0.5f;
    // From -1..1 to picture units, with y flipped because the picture counts downwards: (0.5, 0.5)
    // at w = 1 in 800 by 600 lands on (600, 150).
    return (Vec2(seen.x, -seen.y) / seen.w * 0.5f + 0.5f) * size;
}

Rect CameraRig::board_rect_at_rest() const
{
    const float half = tuning.board_extent / 2;
    std::optional<Rect> rect;
    // The first corner starts the rectangle, so that the picture's origin is not merged in. Seen
    // from the side, the result is the box around a skewed board.
    for (const Vec3 way : {Vec3(-half, 0, -half), {half, 0, -half}, {-half, 0, half}, {half, 0, half}}) {
        const Rect corner{project_at_rest(_board_center() + way), {}};
        rect = rect ? rect->merged(corner) : corner;
    }
    return *rect;
}

Rect CameraRig::board_frame_rect_at_rest() const
{
    const Rect board = board_rect_at_rest();
    const Vec2 size = board.size * tuning.orthographic_frame_scale;
    return {board.center() - size * 0.5f, size};
}
