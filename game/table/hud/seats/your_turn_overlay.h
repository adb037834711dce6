#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

class Label;
class PanelBox;

/// Tells a player at this device that it is their turn to roll, with a glow along the screen's edges and a banner.
class YourTurnOverlay : public Control {
public:
    static constexpr float EDGE_THICKNESS = 64;
    static constexpr float BANNER_TOP_RATIO = 0.2f, BANNER_HEIGHT = 72;
    static constexpr float BANNER_SIDE_GUTTER = 32, BANNER_MIN_WIDTH = 240, BANNER_FONT_SIZE = 26;
    static constexpr double BANNER_ENTER_SEC = 0.28, BANNER_HOLD_SEC = 1.4, BANNER_EXIT_SEC = 0.22;
    static constexpr double GLOW_FADE_IN_SEC = 0.25, GLOW_FADE_OUT_SEC = 0.3, GLOW_PULSE_HALF_SEC = 0.75;
    static constexpr float GLOW_PEAK = 1, GLOW_REST = 0.45f;

    YourTurnOverlay();
    /// True if a person at this device plays the seat.
    static bool announces_seat(int seat);
    static std::string banner_text(int seat);
    Control& banner() const;
    /// Keeps the banner below `top`, where the seats' plates end.
    void keep_below(float top);
    /// Returns the brightness of the glow, from 0 to 1.
    float glow_level() const;

private:
    void ready() override;
    void resize() override;
    void _reset();
    void _queue(int seat);
    void _present();
    void _show_banner(int seat);
    void _place_banner();
    void _dismiss_banner();
    void _start_glow(int seat);
    void _stop_glow();

    Control& _glow;
    PanelBox& _banner;
    Label& _banner_label;
    float _upper_end = 0; ///< where the seats' plates end
    int _pending_seat = -1, _glowing_seat = -1;
    Tween _glowing, _announcing;
};
