#pragma once
#include "engine/world/meshes/mesh.h"
#include "engine/world/node3d.h"

/// Shows a mesh. The material of a surface is the first of these that is set: the override for the whole mesh, the
/// override for that surface, the mesh's own material. The getters return an override as it was set, even if it is
/// null, so that it can be restored.
class MeshInstance : public Node3D {
public:
    explicit MeshInstance(std::shared_ptr<Mesh> mesh = nullptr, std::shared_ptr<Material> material = nullptr);

    const std::shared_ptr<Mesh>& mesh() const { return _mesh; }
    /// Keeps all overrides. Those of single surfaces apply to the same numbers of the new mesh.
    void set_mesh(std::shared_ptr<Mesh> mesh);

    const std::shared_ptr<Material>& material() const { return _material; }
    void set_material(std::shared_ptr<Material> material);
    std::shared_ptr<Material> surface_material(int surface) const;
    void set_surface_material(int surface, std::shared_ptr<Material> material);
    /// Returns the material that the surface is drawn with.
    std::shared_ptr<Material> drawn_material(int surface) const;

    /// Multiplied with the colours and the opacity of all materials. So no separate material is needed for each shade.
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
