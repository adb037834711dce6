#pragma once
#include "engine/world/environment.h"
#include "engine/world/light.h"
#include "engine/world/meshes/mesh.h"

class Camera;
class WorldView;

/// One surface of a mesh to draw, or all of them.
struct DrawItem {
    std::shared_ptr<Mesh> mesh;
    int surface = -1; ///< -1: all
    std::shared_ptr<Material> material;
    Mat4 place{1};
    Color tint;
    bool casts_shadow = false;
    bool operator==(const DrawItem&) const = default;
};

struct LitLamp {
    Vec3 position{0};
    PointLight::Light light;
    bool operator==(const LitLamp&) const = default;
};

/// Everything that a world shows at one moment, collected from its nodes. Equal lists result in the same picture, as
/// long as no material has changed.
struct DrawList {
    std::vector<DrawItem> items;
    std::vector<LitLamp> lamps;
    std::optional<Sun::Light> sun;
    Vec3 to_sun{0, 1, 0};
    Environment::Settings environment;
    Mat4 view{1};
    Mat4 projection{1};
    bool operator==(const DrawList&) const = default;

    bool is_perspective() const { return projection[3][3] != 1; }

    static DrawList of(const WorldView& world, const Camera& eye, float aspect);
};
