#pragma once
#include "engine/base/particle.h"
#include "engine/ui/control.h"

/// Settings that only 2D particles have.
struct FlatParticles {
    using Point = Vec2;
    static constexpr Vec2 UP{0, -1}, GRAVITY{0};
    static constexpr float SPEED = 100, SIZE = 6;
    static constexpr bool IS_LOCAL = true;

    bool from_everywhere = false; ///< particles start anywhere in the control instead of at its centre
    std::shared_ptr<Texture> texture; ///< null: squares
    bool mixes_colors = false; ///< each particle gets a mixture of two neighbouring `colors`
    bool shines = false; ///< particles add their light to what lies beneath
};

/// Particles that fly over the interface, such as sparks and confetti. Ignores the pointer and takes no space.
class Particles2D : public Control {
public:
    using Recipe = ParticleRecipe<FlatParticles>;

    explicit Particles2D(Recipe recipe);
    /// A white dot of light, 16 pixels wide, that fades towards its edge.
    static std::shared_ptr<Texture> soft_disc();
    const Recipe& recipe() const { return _recipe; }

    /// Restarts the effect as if it had begun `seconds` ago. Waits until the control has a size.
    void start(float seconds = 0);
    /// Launches no more particles; those in flight stay until their time is over.
    void stop()
    {
        _is_stopping = true;
        _missed = -1;
    }
    /// True from `start` until `stop` or the end of the effect.
    bool is_running() const { return _is_running && !_is_stopping; }
    int flying_count() const;
    /// Emitted when the last particle has disappeared.
    Signal<> finished;

protected:
    void process(double seconds) override;
    void draw(Canvas& canvas) override;
    void resize() override;

private:
    void _step(float seconds);
    void _launch(Particle<Vec2>& particle);
    Color _draw_color();

    Recipe _recipe;
    std::vector<Particle<Vec2>> _particles;
    Random _random = Random::from_entropy();
    double _age = 0;
    float _missed = -1; ///< the `seconds` of a start that waits for a size, else -1
    bool _is_running = false;
    bool _is_stopping = false;
};
