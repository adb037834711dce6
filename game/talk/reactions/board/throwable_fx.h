#pragma once
#include "engine/world/node3d.h"

class Toy;

/// An object that is thrown at a player. It flies in an arc while it spins, bursts where it lands, and leaves a stain
/// that soon disappears.
class ThrowableFx : public Node3D {
public:
    static constexpr double FLIGHT_SEC = 0.85, AFTER_IMPACT_SEC = 1.9;
    static constexpr float OBJECT_SIZE = 0.26f;

    /// Starts the flight, between two points in world coordinates.
    void launch(const std::string& id, Vec3 from, Vec3 to);
    Signal<> landed;
    /// Returns the position after the share `t` of the flight.
    static Vec3 position_at(Vec3 from, Vec3 to, float apex, float t);

private:
    void process(double seconds) override;
    void _land();
    Task<> _flatten();

    std::string _id;
    Vec3 _from{0}, _to{0}, _axis{1, 0, 0};
    float _apex = 0, _t = 0;
    Weak<Toy> _toy;
};
