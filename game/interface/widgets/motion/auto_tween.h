#pragma once
#include "game/interface/widgets/motion/motion_presets.h"

/// Animates its parent when the parent is shown, and before the parent is hidden by `hide_animated`:
///
///     auto& entrance = _banner.add<AutoTween>();
///     entrance.show_effect = MotionPresets::SLIDE_DOWN;
///     …
///     entrance.hide_animated();
class AutoTween : public Node {
public:
    enum Trigger { VISIBILITY, MANUAL };

    Weak<Control> target; ///< instead of the parent
    Weak<Control> scale_target; ///< is scaled instead of the target
    Trigger trigger = VISIBILITY;
    MotionPresets::Enter show_effect = MotionPresets::POPUP;
    MotionPresets::Enter hide_effect = MotionPresets::POPUP;
    float distance = MotionPresets::SLIDE_DISTANCE;
    float show_tilt_deg = 0;
    double show_seconds = 0, hide_seconds = 0; ///< 0: the usual duration of the effect
    bool play_on_ready = false; ///< also animates a target that is visible from the start; not for MANUAL

    void play_show();
    /// Plays the exit, then hides the widget.
    void hide_animated();
    /// Stops the animation and restores the usual pose at once. A widget that was about to be hidden stays visible.
    void stop();

    Signal<> show_finished;
    Signal<> hide_finished;

protected:
    void ready() override;

private:
    void _shown_changed();
    void _finish_hiding();
    MotionPlay _play(double seconds, float tilt) const;

    bool _is_hiding = false;
};
