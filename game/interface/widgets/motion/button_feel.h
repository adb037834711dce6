#pragma once
#include "game/interface/widgets/motion/button_juice.h"

/// Animates one button in response to the pointer. The button owns this object until it leaves the tree.
class ButtonFeel : public Object {
public:
    /// The name of the mark in which the button keeps this object.
    static constexpr std::string_view MARK = "_button_juice";

    ButtonFeel(ButtonJuice& juice, Button& button);
    /// Jumps to the end of the running animation. Call this before another effect begins, as it returns to the pose in
    /// which it finds the button.
    void finish();

private:
    using Pose = ButtonJuice::Pose;

    void _hover(bool is_hovered);
    void _press();
    void _released();
    void _play_release();
    void _rest();
    void _end();

    /// Empty if the button has no feedback at the moment.
    std::optional<ButtonJuice::Profile> _profile() const;
    Control& _visual() const;
    /// Remembers the pose to which the button returns, unless it is moving.
    void _note_rest();
    /// `lag` is added to `seconds` for the width and the height.
    void _move_to(const Pose& pose, double seconds, Curve curve, Vec2 lag);
    Pose _hover_pose(const ButtonJuice::Profile& profile) const;

    const Weak<ButtonJuice> _juice;
    Button& _button;
    Tween _animation;
    Pose _at_rest;
    float _tilt = 0;
    bool _is_hovered = false;
    bool _is_pressed = false;
    bool _is_pressing = false; ///< the press animation is still running
    bool _is_release_queued = false; ///< the button was released during the press animation
    bool _is_releasing = false;
};
