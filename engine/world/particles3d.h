#pragma once
#include "engine/base/particle.h"
#include "engine/world/mesh_layer.h"

/// Sparks, confetti, dust: small meshes or flat specks that fly, fall and fade.
class Particles3D : public Node3D {
public:
    struct Recipe {
        int count = 16;
        float lifetime = 1;
        float lifetime_randomness = 0; ///< 0 to 1: how much shorter some live
        float explosiveness = 1; ///< 1: all at once, 0: one after another over the lifetime
        bool is_endless = false;

        // Where they start
        float emission_radius = 0; ///< anywhere in a sphere of that size
        Vec3 emission_box{0}; ///< or in a box of that size
        bool is_local = false; ///< they move with the node, and are scaled like it

        // How they fly
        Vec3 direction{0, 1, 0};
        float spread = 45; ///< degrees away from `direction`
        Span speed{1};
        Vec3 gravity{0, -9.8f, 0};
        Span damping; ///< speed lost each second
        Span angle; ///< degrees at the start
        Span spin; ///< degrees each second

        // How they look
        std::shared_ptr<Mesh> mesh; ///< else flat specks that face the camera
        std::shared_ptr<Material> material;
        Span size{0.1f};
        std::vector<Vec2> size_curve; ///< (share of its life, factor), in order
        std::vector<std::pair<float, Color>> color_ramp; ///< (share of its life, colour)
        std::vector<Color> colors; ///< each draws one of these, multiplied
    };

    Particles3D() = default;
    explicit Particles3D(Recipe recipe) : _recipe(std::move(recipe)) { }
    const Recipe& recipe() const { return _recipe; }
    void set_recipe(Recipe recipe) { _recipe = std::move(recipe); }

    /// Begins anew.
    void start();
    /// No new ones; those in flight live out their time.
    void stop();
    bool is_running() const { return _is_running; }
    void set_speed(float speed) { _speed = speed; }
    /// The last one has gone.
    Signal<> finished;

    /// For the renderer: those in flight, in world coordinates.
    const std::vector<MeshLayer::Copy>& copies() const { return _copies; }

protected:
    void process(double seconds) override;
    std::unique_ptr<Node3D> copy_self() const override { return std::make_unique<Particles3D>(_recipe); }

private:
    struct Speck : Particle<Vec3> {
        Vec3 axis{0, 1, 0}; ///< it spins about
    };
    void _launch(Speck& particle);
    void _update_copies();

    Recipe _recipe;
    std::vector<Speck> _particles;
    std::vector<MeshLayer::Copy> _copies;
    Random _random = Random::from_entropy();
    float _age = 0;
    float _speed = 1;
    bool _is_running = false;
    bool _is_stopping = false;
};
