#pragma once
#include "engine/gpu/shader.h"

struct SurfaceProgram;

/// A custom shader for surfaces: a few lines that set the properties of each point, which the engine then lights.
///
///     uniform vec4 albedo_color;
///     void surface(inout Surface s) { s.color = albedo_color.rgb * s.uv.y; }
///
/// These can be set in `Surface`: color, opacity, roughness, metallic, emission and normal. Colours are amounts of
/// light, not screen colours. These can be read: uv, shade (vertex colour and tint), and position and to_eye in the
/// world. `time` is in seconds, and only advances while something moves. A second text may move the vertices, in the
/// mesh's own coordinates:
///
///     void vertex(inout vec3 position, vec3 normal, vec3 smooth_normal) { position += smooth_normal * 0.1; }
class SurfaceShader {
public:
    SurfaceShader(std::string name, std::string surface, std::string vertex = "");
    ~SurfaceShader();

    const std::string& name() const { return _name; }
    /// The values that are used if a material doesn't set them. Add one for each uniform.
    ShaderParameters defaults;

    /// Used by the renderer. There is a complete program for each variant.
    const std::string& surface() const { return _surface; }
    const std::string& vertex() const { return _vertex; }
    bool uses_time() const { return _uses_time; }
    std::vector<std::pair<unsigned, std::unique_ptr<SurfaceProgram>>> programs;

private:
    std::string _name, _surface, _vertex;
    bool _uses_time;
};
