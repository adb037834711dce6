/*
 * Runs a recipe at falling levels of detail to collect the versions of a mesh, and keeps a table
 * of meshes by key. The keyed `mesh` looks in the table, builds through the unkeyed one if nothing
 * there is alive, and looks again before it stores the result. The table holds weak pointers, so
 * it doesn't keep a mesh alive itself.
 */
#include "engine/world/meshes/mesh_builder.h"
#include <mutex>

static std::size_t _size(const Mesh::Level& level)
{
    std::size_t size = 0;
    for (const auto& surface : level.surfaces)
        size += surface.triangles.size();
    return size;
}

std::shared_ptr<Mesh> mesh(const MeshRecipe& recipe)
{
    std::vector<Mesh::Level> levels;
    for (const float detail : {2.f, 1.f, 0.7f, 0.5f, 0.35f, 0.25f}) {
        MeshBuilder builder(detail);
        recipe(builder);
        Mesh::Level level = builder.finish();
        // A version needs at most about 90% of the last kept size: after 1000, one of 950 is
        // dropped and one of 800 kept. If a dropped one has a larger error, detail does matter,
        // and a still coarser one may save enough.
        if (!levels.empty() && float(_size(level)) > 0.9f * float(_size(levels.back()))) {
            if (level.error <= levels.back().error)
                break; // nothing in it is round
            continue;
        }
        levels.push_back(std::move(level));
    }
    return std::make_shared<Mesh>(std::move(levels));
}

namespace {

struct SharedMeshes {
    std::mutex mutex;
    std::map<std::string, std::weak_ptr<Mesh>> meshes;
};

}

static SharedMeshes& _shared_meshes()
{
    static SharedMeshes shared;
    return shared;
}

std::map<std::string, bool> known_meshes()
{
    auto& [mutex, meshes] = _shared_meshes();
    const std::lock_guard lock(mutex);
    std::map<std::string, bool> held;
    for (const auto& [key, one] : meshes)
        held[key] = !one.expired();
    return held;
}

std::shared_ptr<Mesh> mesh(const std::string& key, const MeshRecipe& recipe)
{
    auto& [mutex, meshes] = _shared_meshes();
    const auto look_up = [&] {
        const std::lock_guard lock(mutex);
        return meshes[key].lock();
    };
    if (auto shared = look_up())
        return shared;
    // Runs without the lock, since a recipe may be slow or ask for keyed meshes itself, which
    // would lock the mutex twice.
    const auto new_mesh = mesh(recipe);
    const std::lock_guard lock(mutex);
    auto& entry = meshes[key];
    auto shared = entry.lock(); // another thread may have been faster
    if (!shared)
        entry = shared = new_mesh;
    return shared;
}

std::shared_ptr<Mesh> box_mesh(Vec3 size, float rounding)
{
    return mesh(fmt::format("box {} {} {} {}", size.x, size.y, size.z, rounding),
        [&](MeshBuilder& b) { b.rounded_box(size, rounding); });
}

std::shared_ptr<Mesh> sphere_mesh(float radius)
{
    return mesh(fmt::format("sphere {}", radius), [&](MeshBuilder& b) { b.sphere(radius); });
}

std::shared_ptr<Mesh> sheet_mesh(Vec2 size)
{
    return mesh(fmt::format("sheet {} {}", size.x, size.y), [&](MeshBuilder& b) { b.sheet(size); });
}
