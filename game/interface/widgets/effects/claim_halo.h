#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

/// A breathing glow with a ring that leaves it again and again, around what can be claimed. It stands in what it
/// surrounds and follows its corners.
class ClaimHalo : public Control {
public:
    static constexpr double PERIOD = 1.8; ///< of one breath

    ClaimHalo();
    /// After that many breaths it glows still, so that the device can rest; 0: never.
    int most_breaths = 0;
    void set_active(bool active);
    bool is_active() const { return _is_active; }
    /// Otherwise it glows still.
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
