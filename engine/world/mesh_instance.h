#pragma once
#include "engine/world/meshes/mesh.h"
#include "engine/world/node3d.h"

/// Shows a mesh. Each surface is drawn with, in this order: the override of the whole mesh, the override of that
/// surface, the mesh's own material. Overrides are read as they were set, nothing included, so that they can be put
/// back.
class MeshInstance : public Node3D {
public:
    explicit MeshInstance(std::shared_ptr<Mesh> mesh = nullptr, std::shared_ptr<Material> material = nullptr);

    const std::shared_ptr<Mesh>& mesh() const { return _mesh; }
    /// Overrides stay with their surfaces' numbers.
    void set_mesh(std::shared_ptr<Mesh> mesh);

    const std::shared_ptr<Material>& material() const { return _material; }
    void set_material(std::shared_ptr<Material> material);
    std::shared_ptr<Material> surface_material(int surface) const;
    void set_surface_material(int surface, std::shared_ptr<Material> material);
    /// What that surface is drawn with.
    std::shared_ptr<Material> drawn_material(int surface) const;

    /// Multiplied with the colours of all its materials, opacity included; spares a material for each shade.
    Color tint() const { return _tint; }
    void set_tint(Color tint);
    void set_opacity(float opacity) { set_tint(_tint.with_alpha(opacity)); }
    bool casts_shadow() const { return _casts_shadow; }
    void set_casts_shadow(bool casts);

    Bounds own_bounds() const override { return _mesh ? _mesh->bounds() : Bounds(); }

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    std::shared_ptr<Mesh> _mesh;
    std::shared_ptr<Material> _material;
    std::vector<std::shared_ptr<Material>> _surface_materials;
    Color _tint;
    bool _casts_shadow = true;
};
