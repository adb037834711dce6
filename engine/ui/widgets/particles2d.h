#pragma once
#include "engine/base/particle.h"
#include "engine/ui/control.h"

/// Specks of light, sparks and confetti that fly over the interface. Takes no pointer and no room.
class Particles2D : public Control {
public:
    struct Recipe {
        int count = 16;
        float lifetime = 1;
        float lifetime_randomness = 0; ///< 0 to 1: how much shorter some live
        float explosiveness = 1; ///< 1: all at once, 0: one after another over the lifetime
        bool is_endless = false;

        // Where they start
        bool from_everywhere = false; ///< anywhere in the control, else in its middle
        bool is_local = true; ///< they move with the control; else they stay behind

        // How they fly, in units and seconds
        Vec2 direction{0, -1};
        float spread = 45; ///< degrees to either side
        Span speed{100};
        Vec2 gravity{0};
        Span damping; ///< speed lost each second
        Span angle; ///< degrees at the start
        Span spin; ///< degrees each second

        // How they look
        std::shared_ptr<Texture> texture; ///< else squares
        Span size{6};
        std::vector<Vec2> size_curve; ///< (share of its life, factor), in order
        std::vector<std::pair<float, Color>> color_ramp; ///< (share of its life, colour), in order
        std::vector<Color> colors; ///< each draws one of these, multiplied
        bool mixes_colors = false; ///< or one between two neighbours
        bool shines = false; ///< adds its light to what lies beneath
    };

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
