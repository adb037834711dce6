#pragma once
#include "engine/base/random.h"
#include "engine/ui/control.h"

class Particles2D;

/// A menu background whose layers move against each other with the mouse or with the tilt of the phone, under floating
/// specks of light. It stands still if the player has switched off motion, and while it is hidden.
class MenuParallaxBackground : public Control {
public:
    static constexpr float DEFAULT_STRENGTH = 0.3f;

    float max_shift_px = 46; ///< how far a layer with a `parallax_strength` of 1 drifts
    float smoothing = 6; ///< how fast the layers follow the mouse or the phone; higher is faster
    float tilt_sensitivity = 4; ///< gravity in m/s² that causes the full shift
    bool invert_tilt_x = false, invert_tilt_y = false;
    float wiggle_amplitude_px = 12; ///< how far a layer with a `wiggle_strength` of 1 sways by itself
    float wiggle_speed = 0.8f; ///< in radians per second

    MenuParallaxBackground();
    /// The layer extends beyond the edges by `margin`, so that its own edges stay hidden when it moves.
    /// `parallax_strength` scales how far it drifts, and `wiggle_strength` how far it sways by itself.
    void add_layer(std::unique_ptr<Control> layer, float margin, float parallax_strength = DEFAULT_STRENGTH,
        float wiggle_strength = 0);
    void set_particles_enabled(bool enabled);

private:
    struct Drifting {
        Control* control;
        float parallax_strength, wiggle_strength;
        Vec2 phase, frequency;
    };

    void enter() override;
    void process(double delta) override;
    void _wake();
    Vec2 _target() const;

    std::vector<Drifting> _layers;
    Particles2D* _specks = nullptr;
    Random _random;
    Vec2 _drift{0};
    float _time = 0;
    bool _particles_enabled = true;
};
