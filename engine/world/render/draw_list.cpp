/*
 * Turns a tree of nodes into a flat list of things to draw, along with the lights, the environment
 * and the camera's matrices. `DrawList::of` sets the matrices, then a gatherer walks depth-first
 * through the children of the world's top node and multiplies the transforms on the way down. Each
 * kind of node is reduced to items, which go through `_push`, where default materials, invisible
 * items and additional passes are handled. The order of the items follows the tree, and later
 * steps rely on it to break ties.
 */
#include "engine/world/render/draw_list.h"
#include "engine/world/camera.h"
#include "engine/world/mesh_instance.h"
#include "engine/world/mesh_layer.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/particles3d.h"
#include "engine/world/sprite3d.h"
#include "engine/world/world_view.h"

namespace {

/// Walks through a world and collects what is to be drawn.
class Gatherer {
public:
    // The view matrix turns the world into camera space. Transposing its rotation inverts it, so
    // the columns are the camera's right, up and backward axes in the world. `list.view` must
    // therefore be set before a gatherer is made.
    Gatherer(const WorldView& world, DrawList& list)
        : _world(world),
          _list(list),
          _camera_turn(glm::transpose(glm::mat3(list.view)))
    {
    }

    void visit(const Node& node, const Mat4& above)
    {
        // Another world view inside this one is left out together with its children.
        const auto* view = dynamic_cast<const WorldView*>(&node);
        if (!node.is_visible() || (view && view != &_world))
            return;
        const auto* node_3d = dynamic_cast<const Node3D*>(&node);
        // Nodes without a 3D transform hand on that of their parent, so they may stand between 3D
        // nodes.
        const Mat4 place = node_3d ? above * node_3d->transform() : above;
        if (node_3d)
            _add_node(*node_3d, place);
        else if (const auto* environment = dynamic_cast<const Environment*>(&node); environment && !_has_environment) {
            // The first visible environment in tree order wins, and later ones are ignored. The
            // same goes for suns below.
            _list.environment = environment->settings();
            _has_environment = true;
        }
        for (int i = 0; i < node.child_count(); i++)
            visit(node.child(i), place);
    }

private:
    void _add_node(const Node3D& node_3d, const Mat4& place)
    {
        if (const auto* instance = dynamic_cast<const MeshInstance*>(&node_3d))
            _add(*instance, place);
        else if (const auto* sprite = dynamic_cast<const Sprite3D*>(&node_3d))
            _add(*sprite, place);
        else if (const auto* layer = dynamic_cast<const MeshLayer*>(&node_3d)) {
            for (const auto& copy : layer->copies())
                _add_all(layer->mesh(), layer->material(), place * copy.transform, copy.tint);
        } else if (const auto* particles = dynamic_cast<const Particles3D*>(&node_3d))
            _add(*particles);
        else if (const auto* sun = dynamic_cast<const Sun*>(&node_3d)) {
            if (!_list.sun) {
                _list.sun = sun->light();
                // The light comes from the direction of the node's own z axis, whatever its scale.
                _list.to_sun = glm::normalize(Vec3(place[2]));
            }
        } else if (const auto* lamp = dynamic_cast<const PointLight*>(&node_3d))
            _list.lamps.push_back({Vec3(place[3]), lamp->light()});
    }

    void _push(DrawItem item)
    {
        if (!item.material)
            item.material = _plain();
        // This looks at the first material only: if it is invisible, the item's further passes are
        // not drawn either.
        if (item.tint.a <= 0 || item.material->look().color.a <= 0)
            return;
        // Adds one item per pass, in the order of the chain. Only the first may cast a shadow, or
        // the same shape would be drawn into the shadows repeatedly.
        for (auto pass = item.material->next_pass(); pass; pass = pass->next_pass()) {
            _list.items.push_back(item);
            item.material = pass;
            item.casts_shadow = false;
        }
        _list.items.push_back(std::move(item));
    }

    /// Adds all surfaces with that material, or each with its own if there is none.
    void _add_all(const std::shared_ptr<Mesh>& mesh, const std::shared_ptr<Material>& material, const Mat4& place,
        Color tint, bool casts_shadow = false)
    {
        // A first column of zeros means that the copy is scaled to nothing, so it is skipped.
        if (!mesh || place[0] == Vec4(0))
            return;
        // One item with surface -1 covers the entire mesh and needs fewer draw calls than one item
        // per surface.
        if (material || mesh->surface_count() == 1)
            return _push({mesh, -1, material ? material : mesh->surface(0).material, place, tint, casts_shadow});
        for (int i = 0; i < mesh->surface_count(); i++)
            _push({mesh, i, mesh->surface(i).material, place, tint, casts_shadow});
    }

    void _add(const MeshInstance& instance, const Mat4& place)
    {
        const auto& mesh = instance.mesh();
        if (!mesh)
            return;
        if (instance.material() || mesh->surface_count() == 1)
            return _add_all(mesh, instance.drawn_material(0), place, instance.tint(), instance.casts_shadow());
        for (int i = 0; i < mesh->surface_count(); i++)
            _push({mesh, i, instance.drawn_material(i), place, instance.tint(), instance.casts_shadow()});
    }

    void _add(const Sprite3D& sprite, const Mat4& place)
    {
        if (sprite.drawn_material())
            _push({sprite.drawn_mesh(), -1, sprite.drawn_material(), _facing(place, sprite.picture().facing),
                sprite.picture().tint});
    }

    void _add(const Particles3D& particles)
    {
        const SpaceParticles& recipe = particles.recipe().own;
        // Built once and shared by all particles without a mesh of their own. As batches compare
        // mesh and material by address, such particles can be drawn together.
        static const auto speck = mesh([](MeshBuilder& b) { b.at(Vec3(0), {1.5707963f, 0, 0}).sheet({1, 1}); });
        // The copies are already in world coordinates, so the node's own place is not applied.
        for (const auto& copy : particles.copies())
            _add_all(recipe.mesh ? recipe.mesh : speck, recipe.material ? recipe.material : _speck_material(),
                recipe.mesh ? copy.transform : _facing(copy.transform, Facing::CAMERA), copy.tint);
    }

    /// Turns a node towards the camera, but keeps its size and its own rotation.
    Mat4 _facing(const Mat4& place, Facing facing) const
    {
        if (facing == Facing::NONE)
            return place;
        glm::mat3 turn = _camera_turn;
        // Keeps only the horizontal part of the camera's right axis and takes the world's up, so
        // that the picture turns about the vertical axis but never leans.
        if (facing == Facing::UPRIGHT) {
            const Vec3 right = glm::normalize(Vec3(turn[0].x, 0, turn[0].z));
            turn = glm::mat3(right, UP, glm::cross(right, UP));
        }
        const Vec3 size(glm::length(Vec3(place[0])), glm::length(Vec3(place[1])), glm::length(Vec3(place[2])));
        // The angle of the node's x axis in the xy plane. If that axis is (0, 2, 0), the width is
        // 2 and the roll a quarter turn, so `right` becomes the camera's up and `up` its left.
        const float roll = facing == Facing::CAMERA ? std::atan2(place[0].y, place[0].x) : 0;
        const Vec3 right = turn[0] * std::cos(roll) + turn[1] * std::sin(roll);
        const Vec3 up = turn[1] * std::cos(roll) - turn[0] * std::sin(roll);
        return {Vec4(right * size.x, 0), Vec4(up * size.y, 0), Vec4(turn[2] * size.z, 0), place[3]};
    }

    static const std::shared_ptr<Material>& _plain()
    {
        // One shared object, so that items without a material have equal pointers from frame to
        // frame and compare as unchanged.
        static const auto material = std::make_shared<Material>();
        return material;
    }
    static const std::shared_ptr<Material>& _speck_material()
    {
        static const auto material = std::make_shared<Material>(
            Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND, .faces = Faces::BOTH});
        return material;
    }

    const WorldView& _world;
    DrawList& _list;
    glm::mat3 _camera_turn;
    bool _has_environment = false;
};

}

DrawList DrawList::of(const WorldView& world, const Camera& eye, float aspect)
{
    DrawList list;
    list.view = eye.view_matrix();
    list.projection = eye.projection_matrix(aspect);
    Gatherer gatherer(world, list);
    const Node& top = world.top();
    // Starts at the children with an identity matrix, so a transform of the top node itself has no
    // effect.
    for (int i = 0; i < top.child_count(); i++)
        gatherer.visit(top.child(i), Mat4(1));
    return list;
}
