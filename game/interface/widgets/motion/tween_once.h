#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

/// Plays one effect on the widget that it stands in whenever it is asked to: `pulse.connect_to(wallet.changed)`.
class TweenOnce : public Node {
public:
    enum Effect { POP, BUMP, SHAKE, PULSE };
    explicit TweenOnce(Effect effect = POP) : effect(effect) { }

    Weak<Control> target; ///< instead of the parent
    Effect effect;
    float intensity = 1; ///< 0.1 to 3
    bool shake_sound = false;

    void play();
    /// Back in the pose at rest.
    void stop();
    template <class... Arguments> void connect_to(const Signal<Arguments...>& signal)
    {
        if (!signal.is_connected(this, &TweenOnce::play))
            signal.connect(this, &TweenOnce::play);
    }

    /// A pop or bump has ended.
    Signal<> finished;

private:
    Control* _target() const { return target ? target.get() : dynamic_cast<Control*>(parent()); }

    Tween _playing;
};
