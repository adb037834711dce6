#pragma once
#include "engine/base/particle.h"
#include "engine/ui/control.h"

/// What only particles of the plane have.
struct FlatParticles {
    using Point = Vec2;
    static constexpr Vec2 UP{0, -1}, GRAVITY{0};
    static constexpr float SPEED = 100, SIZE = 6;
    static constexpr bool IS_LOCAL = true;

    bool from_everywhere = false; ///< they start anywhere in the control, else in its middle
    std::shared_ptr<Texture> texture; ///< else squares
    bool mixes_colors = false; ///< each draws one between two neighbours of `colors`
    bool shines = false; ///< adds its light to what lies beneath
};

/// Specks of light, sparks and confetti that fly over the interface. Takes no pointer and no room.
class Particles2D : public Control {
public:
    using Recipe = ParticleRecipe<FlatParticles>;

    explicit Particles2D(Recipe recipe);
    /// A white speck of light, 16 pixels wide, that fades towards its edge.
    static std::shared_ptr<Texture> soft_disc();
    const Recipe& recipe() const { return _recipe; }

    /// Begins anew, as soon as it has a size; `seconds` have passed already.
    void start(float seconds = 0);
    /// No new ones; those in flight live out their time.
    void stop()
    {
        _is_stopping = true;
        _missed = -1;
    }
    bool is_running() const { return _is_running; }
    int flying_count() const;
    /// The last one has gone.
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
    float _age = 0;
    float _missed = -1; ///< started before there was a size: what had passed already
    bool _is_running = false;
    bool _is_stopping = false;
};
