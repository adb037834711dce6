#pragma once
#include "engine/scene/node.h"

class Environment;
class PointLight;
class Sun;

/// Applies the player's graphics setting to the 3D world: to the resolution and antialiasing of the main view, and to
/// the shadows, lights and sky of the scene that was registered last.
class RenderQuality : public Node {
public:
    /// Registers a scene. Any argument may be null.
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
    float _own_ambient_energy = 1; ///< of the environment, before this class changed it
};
