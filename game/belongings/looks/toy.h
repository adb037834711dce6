#pragma once
#include "engine/world/mesh_instance.h"
#include "game/belongings/looks/toy_plan.h"

/// A thing out of the toy box that stands somewhere: one mesh, and one more for each part that moves by itself.
class Toy : public Node3D {
public:
    /// How that look is built; nothing when its record does not say.
    static const ToyPlan* plan_of(std::string_view id);
    /// What a part is painted with. Living lights change while something else moves: only for what is small.
    static const std::shared_ptr<Material>& paint_of(const ToyPlan::Part& part, bool is_alive = false);

    /// `seat`: whose colour it bears. The plan must live as long.
    explicit Toy(const ToyPlan& plan, int seat = 0);
    const ToyPlan& plan() const { return _plan; }
    /// Everything is as at that moment of its motion.
    void pose(double time);
    /// Holds the parts that stay where they are when the rest moves on.
    Node3D& ground() const { return _ground; }

private:
    struct Mover {
        MeshInstance* node;
        const ToyPlan::Part* part;
        double lag;
    };
    void _build(int part, int seat, Node& parent, double lag);

    const ToyPlan& _plan;
    Node3D& _ground;
    std::vector<Mover> _movers;
};
