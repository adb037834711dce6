#pragma once
#include "engine/world/node3d.h"

/// How the sun's shadows are drawn: into one map, or into four that get coarser with the distance from the camera.
enum class Shadows { OFF, ONE_MAP, FOUR_SPLITS };

/// The light that comes from far away, along the node's −z axis. Only the first visible one in a world is used.
class Sun : public Node3D {
public:
    struct Light {
        Color color;
        float energy = 1;
        Shadows shadows = Shadows::ONE_MAP;
        bool blends_splits = true; ///< mixes maps where they meet, and fades the last one out, so that no line is seen
        float shadow_distance = 18; ///< in world units from the camera; there are no shadows beyond it
        float shadow_softness = 1; ///< 0 to 1: how wide the shadows' edges are
        bool operator==(const Light&) const = default;
    };
    const Light& light() const { return _light; }
    void set_light(const Light& light);

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    Light _light;
};

/// A lamp that shines in all directions, without shadows. Only the eight whose light comes nearest to the camera are
/// used.
class PointLight : public Node3D {
public:
    struct Light {
        Color color;
        float energy = 1;
        float range = 5; ///< in world units; no light reaches further
        bool operator==(const Light&) const = default;
    };
    const Light& light() const { return _light; }
    void set_light(const Light& light);

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    Light _light;
};
