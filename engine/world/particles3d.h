#pragma once
#include "engine/base/particle.h"
#include "engine/world/mesh_layer.h"

/// The settings that only 3D particles have, and the default values of the others.
struct SpaceParticles {
    using Point = Vec3;
    static constexpr Vec3 UP{0, 1, 0}, GRAVITY{0, -9.8f, 0};
    static constexpr float SPEED = 1, SIZE = 0.1f;
    static constexpr bool IS_LOCAL = false;

    float radius = 0; ///< particles start anywhere in a sphere of that radius
    Vec3 box{0}; ///< or in a box of that size
    std::shared_ptr<Mesh> mesh; ///< if null, particles are flat squares that face the camera
    std::shared_ptr<Material> material;
};

/// Sparks, confetti, dust: small meshes or flat squares that fly, fall and fade. Particles that move along with the
/// node (`is_local`) are also scaled with it.
class Particles3D : public Node3D {
public:
    using Recipe = ParticleRecipe<SpaceParticles>;

    Particles3D() = default;
    explicit Particles3D(Recipe recipe) : _recipe(std::move(recipe)) { }
    const Recipe& recipe() const { return _recipe; }

    /// Starts, or starts over.
    void start();
    /// Launches no more particles. Those in flight live on until their end.
    void stop();
    bool is_running() const { return _is_running; }
    /// 1 is the normal speed.
    void set_speed(float speed) { _speed = speed; }
    /// Emitted when the last particle has gone.
    Signal<> finished;

    /// Used by the renderer: the particles in flight, in world coordinates.
    const std::vector<MeshLayer::Copy>& copies() const { return _copies; }

protected:
    void process(double seconds) override;
    std::unique_ptr<Node3D> copy_self() const override { return std::make_unique<Particles3D>(_recipe); }

private:
    struct Speck : Particle<Vec3> {
        Vec3 axis{0, 1, 0}; ///< about which it spins
    };
    void _launch(Speck& particle);
    void _update_copies();

    Recipe _recipe;
    std::vector<Speck> _particles;
    std::vector<MeshLayer::Copy> _copies;
    Random _random = Random::from_entropy();
    double _age = 0;
    float _speed = 1;
    bool _is_running = false;
    bool _is_stopping = false;
};
