#pragma once
#include "game/interface/widgets/motion/motion_presets.h"

class Label;

/// Makes the label that contains it bump at each new text, and count from the old number to the new one:
///
///     auto& bump = _coins.add<BumpOnChange>();
///     bump.count_up = true;
class BumpOnChange : public Node {
public:
    bool bump = true;
    float bump_amount = 0.18f; ///< the share by which the label grows
    float bump_rotation_deg = 5;

    bool count_up = false;
    double count_seconds = 0.45;
    Curve count_easing = SINE_OUT;
    std::string tick_sfx; ///< the name of a sound slot
    int tick_every = 0; ///< plays the sound whenever the number passes a multiple of this; 0: never
    float tick_pitch_rise = 0; ///< how much higher the pitch is at the end of the count; the usual pitch is 1
    float tick_pitch_jitter = 0; ///< the largest random deviation from that pitch

    int settle_frames = 2; ///< changes in these first frames have no effect, since the screen is still being filled

    /// Makes the label bump now.
    void pop();
    /// Sets the text at once, without any effect.
    void write_now(std::string text);
    /// `progress` is the part of the count that is done, from 0 to 1.
    double tick_pitch(double progress) const;

protected:
    void ready() override;

private:
    struct Plan {
        std::string before, after;
        double from, to;
        bool has_groups; ///< of digits
    };
    Task<> _settle();
    /// Called with each new text. Returns true to hold the text back, because the label will count up to it.
    bool _on_write(const std::string& text);
    std::optional<Plan> _plan(const std::string& text) const;
    void _count(const Plan& plan, std::string text);
    void _tick(const Plan& plan, double value);

    Label* _label = nullptr;
    Tween _counting;
    int _last_tick = 0;
    bool _is_settled = false;
};
