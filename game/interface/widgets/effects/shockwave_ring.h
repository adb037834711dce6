#pragma once
#include "engine/ui/control.h"

/// A circle that spreads from the centre of this control beyond its edges, while it gets thinner and fades.
class ShockwaveRing : public Control {
public:
    static constexpr double DEFAULT_SECONDS = 0.42;

    ShockwaveRing() { set_pointer_mode(PointerMode::IGNORE); }
    /// Returns false if nothing is shown, for example because animations are turned off.
    bool play(Color tint, float from_radius, float to_radius, double seconds = DEFAULT_SECONDS, float width = 10);
    void stop();
    bool is_playing() const { return _elapsed >= 0; }

protected:
    void process(double seconds) override;
    void draw(Canvas& canvas) override;

private:
    Color _tint;
    float _from = 0, _to = 120, _width = 10;
    double _seconds = DEFAULT_SECONDS, _elapsed = -1;
};
