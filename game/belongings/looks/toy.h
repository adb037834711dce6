#pragma once
#include "engine/world/mesh_instance.h"
#include "game/belongings/looks/toy_plan.h"

/// A 3D model built from a ToyPlan: one mesh, and another one for each part that moves by itself.
class Toy : public Node3D {
public:
    /// Returns the plan of a look, or null if its record has none.
    static const ToyPlan* plan_of(std::string_view id);
    /// Returns the material of a part. With `is_alive`, its lights pulse. They don't request frames and stand still
    /// while nothing else moves, so only use that for small objects.
    static const std::shared_ptr<Material>& paint_of(const ToyPlan::Part& part, bool is_alive = false);

    /// `seat` is the seat whose colour is used. The plan must outlive the toy.
    explicit Toy(const ToyPlan& plan, int seat = 0);
    const ToyPlan& plan() const { return _plan; }
    /// Moves all parts to where they are that many seconds after the start of the animation.
    void pose(double time);
    /// The parent of the parts that stay behind when the rest moves on.
    Node3D& ground() const { return _ground; }

private:
    struct Mover {
        MeshInstance* node;
        const ToyPlan::Part* part;
        double lag; ///< how many seconds later it moves than the first copy of its part
    };
    void _build(int part, int seat, Node& parent, double lag);

    const ToyPlan& _plan;
    Node3D& _ground;
    std::vector<Mover> _movers;
};
