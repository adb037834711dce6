#pragma once
#include "game/table/board/camera/board_view.h"
#include "game/table/board/camera/camera_tuning.h"
#include "game/table/board/camera/flick.h"
#include "game/table/board/camera/view_insets.h"

/// The view of the whole board from above, in the area that panels leave free. Gestures can move and zoom it a little.
class TopView : public BoardView {
public:
    explicit TopView(const CameraTuning& tuning) : _tuning(tuning) { }

    // Framing
    /// Fits the board into the area that the insets leave free, or into the view without its bands if `insets` is
    /// empty. Returns true if the board moves.
    bool fit(Vec2 view, const std::optional<Sides>& insets, bool keeps_bands);
    /// Returns the insets for the bands on two sides of a view that stay free for the seats' panels.
    Sides band_insets(Vec2 view) const;
    /// Jumps to the final framing instead of moving there.
    void settle();
    const Rect& free_rect() const { return _free; }
    /// Returns the offset from the view's middle to the board's middle.
    Vec2 center_offset() const { return _fitted.offset; }

    // Changes made by gestures
    void recenter();
    void reset_adjustments();

    CameraPose pose(Vec3 board) const override;
    CameraPose pose_at_rest(Vec3 board) const override;
    bool advance(float seconds) override;
    void begin_gesture(double now) override;
    void drag(Vec2 movement, float unit, double now) override;
    void pinch(float spread) override;
    void wheel(float notches) override;
    void end_gesture(double now, bool may_glide) override;
    bool catch_glide() override;

private:
    struct Framing {
        float size = 0; ///< how much of the world the shorter side shows
        Vec2 offset{0}; ///< from the view's middle to the board's middle, in the view's units
        bool operator==(const Framing&) const = default;
    };
    CameraPose _pose(Vec3 board, const Framing& framing) const;
    void _zoom_by(float wider);
    void _advance_framing(float seconds);
    void _advance_pan(float seconds);

    const CameraTuning& _tuning;
    Vec2 _view{1};
    Rect _free;
    Framing _fitted, _shown;

    float _zoom = 1;
    Vec2 _pan{0}, _shown_pan{0}; ///< of the target, in the world
    Vec2 _glide{0}; ///< speed per second
    Flick _flick;
    Vec2 _recenter_from{0};
    float _recenter_time = -1; ///< since the way back to the middle began, -1 for none
};
