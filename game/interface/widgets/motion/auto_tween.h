#pragma once
#include "game/interface/widgets/motion/motion_presets.h"

/// Lets the widget that it stands in come in by itself when it is shown, and go out before it is hidden:
///
///     auto& entrance = _banner.add<AutoTween>();
///     entrance.show_effect = MotionPresets::SLIDE_DOWN;
///     …
///     entrance.hide_animated();
class AutoTween : public Node {
public:
    enum Trigger { VISIBILITY, MANUAL };

    Weak<Control> target; ///< instead of the parent
    Weak<Control> scale_target; ///< scales in its place
    Trigger trigger = VISIBILITY;
    MotionPresets::Enter show_effect = MotionPresets::POPUP;
    MotionPresets::Enter hide_effect = MotionPresets::POPUP;
    float distance = MotionPresets::SLIDE_DISTANCE;
    float show_tilt_deg = 0;
    double show_seconds = 0, hide_seconds = 0; ///< 0: as long as the effect usually takes
    bool play_on_ready = false;

    void play_show();
    /// Hides the widget when it is out.
    void hide_animated();
    /// At rest at once; a widget on its way out stays.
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
