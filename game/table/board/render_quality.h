#pragma once
#include "engine/scene/node.h"

class Environment;
class PointLight;
class Sun;

/// Draws the 3D world as the player's graphics tier says: resolution and smoothing of the main view, and shadows,
/// lights and sky of the scene that registered last.
class RenderQuality : public Node {
public:
    /// Any of them may be missing.
    void apply_scene_quality(Environment* environment, Sun* key_light, PointLight* fill_light);

private:
    void enter() override;
    void _apply();
    void _apply_to_view();
    void _apply_to_scene();
    void _apply_to_pawns();

    Weak<Environment> _environment;
    Weak<Sun> _key_light;
    Weak<PointLight> _fill_light;
    float _own_ambient_energy = 1;
};
