/*
 * Keeps a mesh together with its overrides, and picks the material for each surface from them.
 * Every setter that stores something ends in `changed`, but only `set_tint` skips equal values.
 */
#include "engine/world/mesh_instance.h"

MeshInstance::MeshInstance(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material)
    : _mesh(std::move(mesh)),
      _material(std::move(material))
{
}

void MeshInstance::set_mesh(std::shared_ptr<Mesh> mesh)
{
    _mesh = std::move(mesh);
    changed();
}

void MeshInstance::set_material(std::shared_ptr<Material> material)
{
    _material = std::move(material);
    changed();
}

std::shared_ptr<Material> MeshInstance::surface_material(int surface) const
{
    // A negative number becomes a huge one in this cast, so the one comparison covers both ends
    // and gives null.
    return std::size_t(surface) < _surface_materials.size() ? _surface_materials[std::size_t(surface)] : nullptr;
}

void MeshInstance::set_surface_material(int surface, std::shared_ptr<Material> material)
{
    if (surface < 0)
        return;
    // Setting surface 2 in an empty list adds null entries for 0 and 1, which then count as not
    // overridden.
    if (std::size_t(surface) >= _surface_materials.size())
        _surface_materials.resize(std::size_t(surface) + 1);
    _surface_materials[std::size_t(surface)] = std::move(material);
    changed();
}

std::shared_ptr<Material> MeshInstance::drawn_material(int surface) const
{
    if (_material)
        return _material;
    if (auto own = surface_material(surface))
        return own;
    return _mesh && surface >= 0 && surface < _mesh->surface_count() ? _mesh->surface(surface).material : nullptr;
}

void MeshInstance::set_tint(Color tint)
{
    if (tint == _tint)
        return;
    _tint = tint;
    changed();
}

void MeshInstance::set_casts_shadow(bool casts)
{
    _casts_shadow = casts;
    changed();
}

std::unique_ptr<Node3D> MeshInstance::copy_self() const
{
    // The copy shares the mesh and the materials, so a later change to a material shows in both.
    auto copy = std::make_unique<MeshInstance>(_mesh, _material);
    copy->_surface_materials = _surface_materials;
    copy->_tint = _tint;
    copy->_casts_shadow = _casts_shadow;
    return copy;
}
