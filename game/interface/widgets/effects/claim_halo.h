#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

/// A pulsing glow around something that can be claimed, with a ring that spreads from it again and again. Add it to the
/// control that it should surround. It adapts to the control's corners.
class ClaimHalo : public Control {
public:
    static constexpr double PERIOD = 1.8; ///< of one pulse, in seconds

    ClaimHalo();
    /// After that many pulses the glow stands still, so that the device can rest. 0: never.
    int max_pulses = 0;
    void set_active(bool active);
    bool is_active() const { return _is_active; }
    /// False: the glow stands still.
    bool is_looping() const { return _loop.is_running(); }

protected:
    void enter() override;
    void draw(Canvas& canvas) override;

private:
    void _apply();
    float _radius() const;

    Tween _loop;
    float _phase = 0;
    bool _is_active = false;
};
