/*
 * Holds one shared mesh and a list of places for it, which is replaced as a whole: changing a
 * single copy means passing the full list to `set_copies` again.
 */
#include "engine/world/mesh_layer.h"

MeshLayer::MeshLayer(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material)
    : _mesh(std::move(mesh)),
      _material(std::move(material))
{
}

void MeshLayer::set_mesh(std::shared_ptr<Mesh> mesh)
{
    _mesh = std::move(mesh);
    changed();
}

void MeshLayer::set_material(std::shared_ptr<Material> material)
{
    _material = std::move(material);
    changed();
}

void MeshLayer::set_copies(std::vector<Copy> copies)
{
    _copies = std::move(copies);
    changed();
}

Bounds MeshLayer::own_bounds() const
{
    Bounds box;
    // Goes through all copies at each call. Without a mesh or copies, the box stays as
    // constructed.
    if (_mesh)
        for (const auto& copy : _copies)
            box.add(_mesh->bounds().moved(copy.transform));
    return box;
}

std::unique_ptr<Node3D> MeshLayer::copy_self() const
{
    auto copy = std::make_unique<MeshLayer>(_mesh, _material);
    copy->_copies = _copies;
    return copy;
}
