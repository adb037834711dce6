#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

/// Plays an effect on its parent each time `play` is called, or at each emission of a signal:
/// `pulse.connect_to(wallet.changed)`.
class TweenOnce : public Node {
public:
    enum Effect { POP, BUMP, SHAKE, PULSE };
    explicit TweenOnce(Effect effect = POP) : effect(effect) { }

    Weak<Control> target; ///< instead of the parent
    Effect effect;
    float intensity = 1; ///< 0.1 to 3
    bool shake_sound = false;

    void play();
    /// Stops the effect and restores the pose at rest.
    void stop();
    template <class... Arguments> void connect_to(const Signal<Arguments...>& signal)
    {
        if (!signal.is_connected(this, &TweenOnce::play))
            signal.connect(this, &TweenOnce::play);
    }

    /// Emitted when a pop or bump has ended.
    Signal<> finished;

private:
    Control* _target() const { return target ? target.get() : dynamic_cast<Control*>(parent()); }

    Tween _playing;
};
