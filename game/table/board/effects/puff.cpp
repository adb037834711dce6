/*
 * Starts short-lived particle bursts that clean up after themselves, and provides the round
 * material that such bursts can use.
 */
#include "game/table/board/effects/puff.h"
#include "engine/world/meshes/surface_shader.h"
#include "game/interface/widgets/motion/motion.h"

Particles3D* start_puff(Node* parent, Vec3 place, Particles3D::Recipe recipe)
{
    if (!parent || !parent->is_in_tree() || Motion::reduced())
        return nullptr;
    auto& puff = parent->add<Particles3D>(std::move(recipe));
    // The global position is set only after the node has been added, because it depends on the
    // parent.
    puff.set_global_position(place);
    puff.finished.connect(&puff, [&puff] { puff.queue_free(); });
    puff.start();
    return &puff;
}

const std::shared_ptr<Material>& soft_dot()
{
    static const auto shader = std::make_shared<SurfaceShader>("soft dot", R"(
void surface(inout Surface s)
{
    s.opacity *= smoothstep(1.0, 0.55, length(s.uv - 0.5) * 2.0);
}
)");
    // Built on the first call and then shared, so that further puffs need no new shader or
    // material.
    static const auto material = std::make_shared<Material>(
        shader, Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND, .faces = Faces::BOTH}, "dot");
    return material;
}
