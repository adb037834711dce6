#pragma once
#include "game/interface/widgets/motion/button_juice.h"

/// How one button answers the pointer. The button carries it until it leaves the tree.
class ButtonFeel : public Object {
public:
    static constexpr std::string_view MARK = "_button_juice";

    ButtonFeel(ButtonJuice& juice, Button& button);

private:
    using Pose = ButtonJuice::Pose;

    void _hover(bool is_hovered);
    void _press();
    void _let_go();
    void _release();
    void _rest();
    void _end();

    /// Nothing when the button has no feedback now.
    std::optional<ButtonJuice::Profile> _profile() const;
    Control& _visual() const;
    void _note_rest();
    void _move_to(const Pose& pose, double seconds, Curve curve, Vec2 lag);
    Pose _hover_pose(const ButtonJuice::Profile& profile) const;

    const Weak<ButtonJuice> _juice;
    Button& _button;
    Tween _animation;
    Pose _at_rest;
    float _tilt = 0;
    bool _is_hovered = false;
    bool _is_pressed = false;
    bool _is_pressing = false; ///< the press is still being shown
    bool _is_release_waiting = false;
    bool _is_releasing = false;
};
