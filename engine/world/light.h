#pragma once
#include "engine/world/node3d.h"

/// How the sun's shadows are made: the farther from the camera, the coarser, in one map or in four.
enum class Shadows { OFF, ONE_MAP, FOUR_SPLITS };

/// The one light that comes from far away, along the node's −z. The first shown in a world counts.
class Sun : public Node3D {
public:
    struct Light {
        Color color;
        float energy = 1;
        Shadows shadows = Shadows::ONE_MAP;
        bool blends_splits = true;
        float shadow_distance = 18; ///< from the camera; beyond it nothing is shaded
        float shadow_softness = 1; ///< how wide their edge is
        bool operator==(const Light&) const = default;
    };
    const Light& light() const { return _light; }
    void set_light(const Light& light);

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    Light _light;
};

/// A lamp that shines all around, without shadows. The eight whose light comes nearest to the camera count.
class PointLight : public Node3D {
public:
    struct Light {
        Color color;
        float energy = 1;
        float range = 5; ///< nothing is left of it there
        bool operator==(const Light&) const = default;
    };
    const Light& light() const { return _light; }
    void set_light(const Light& light);

protected:
    std::unique_ptr<Node3D> copy_self() const override;

private:
    Light _light;
};
