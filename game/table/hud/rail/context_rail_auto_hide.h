#pragma once
#include "engine/scene/timer.h"
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

class Button;

/// Slides the buttons at the left edge out of the way when nobody has used them for a while, and leaves a handle that
/// brings them back. For a moment, it covers the places of buttons and handle that are empty: a tap that comes too late
/// or too early for a button must not roll the dice.
class ContextRailAutoHide : public Control {
public:
    static constexpr double IDLE_SECONDS = 5, RETRACT_SECONDS = 0.22, REVEAL_SECONDS = 0.18;
    static constexpr int LATE_TAP_MS = 500; ///< how long the empty places are covered
    static constexpr float OFFSCREEN_GAP = 8;

    ContextRailAutoHide(std::vector<Control*> columns, Button& handle);
    /// Returns true while the buttons must stay.
    std::function<bool()> hold_open;

    bool is_retracted() const { return _is_retracted; }
    void note_activity() { _idle = 0; }
    void retract();
    void reveal();
    /// Returns the place of a control while the buttons are visible.
    Rect rest_rect(const Control& control) const;

private:
    void ready() override;
    bool has_point(Vec2 point) const override;
    bool _has_buttons() const;
    void _count_down();
    void _slide_to(double share, double length);
    void _slide(double share);
    float _slide_distance() const;

    const std::vector<Control*> _columns;
    Button& _handle;
    Timer _idle_timer;
    double _idle = 0; ///< seconds since a button was used
    double _share = 0; ///< 0: visible, 1: out of sight
    Tween _sliding;
    bool _is_retracted = false;
    std::int64_t _slid_at_ms = -LATE_TAP_MS; ///< when the buttons last began to slide
};
