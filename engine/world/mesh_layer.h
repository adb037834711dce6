#pragma once
#include "engine/world/mesh_instance.h"

/// Many copies of one mesh, drawn together, such as confetti or stars.
class MeshLayer : public Node3D {
public:
    struct Copy {
        Mat4 transform{1};
        Color tint; ///< multiplied with the mesh's colours
    };

    explicit MeshLayer(std::shared_ptr<Mesh> mesh = nullptr, std::shared_ptr<Material> material = nullptr);

    const std::shared_ptr<Mesh>& mesh() const { return _mesh; }
    void set_mesh(std::shared_ptr<Mesh> mesh);
    /// Used for all surfaces. If it is null, the mesh's own materials are used.
    const std::shared_ptr<Material>& material() const { return _material; }
    void set_material(std::shared_ptr<Material> material);

    const std::vector<Copy>& copies() const { return _copies; }
    void set_copies(std::vector<Copy> copies);
    Bounds own_bounds() const override;

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    std::shared_ptr<Mesh> _mesh;
    std::shared_ptr<Material> _material;
    std::vector<Copy> _copies;
};
