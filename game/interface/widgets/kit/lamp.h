#pragma once
#include "engine/ui/control.h"

/// A pool of light on the background, beneath the main element of a screen. Fills its rectangle and ignores the
/// pointer.
class Lamp : public Control {
public:
    /// WARM is for screens where something can be won.
    static constexpr Color COOL{0.192f, 0.314f, 0.784f}, WARM{0.851f, 0.541f, 0.18f};

    /// `strength` is the opacity at the centre.
    explicit Lamp(Color light = COOL, float strength = 1);
    void set_light(Color light);

protected:
    void draw(Canvas& canvas) override;

private:
    Color _light;
    float _strength;
};
