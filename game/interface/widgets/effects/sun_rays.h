#pragma once
#include "engine/ui/control.h"

/// Fourteen rays of light that turn slowly behind a title.
class SunRays : public Control {
public:
    static constexpr double FADE_IN = 0.35, FADE_OUT = 0.6;

    SunRays() { set_pointer_mode(PointerMode::IGNORE); }
    /// Returns false if nothing is shown, for example because animations are turned off.
    bool play(Color tint, float radius = 220, double seconds = 3.5);
    void stop();
    bool is_playing() const { return _elapsed >= 0; }

protected:
    void process(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    Color _tint;
    float _radius = 220;
    double _seconds = 3.5, _elapsed = -1;
};
