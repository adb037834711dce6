#pragma once
#include "engine/gpu/shader.h"

struct SurfaceProgram;

/// How surfaces are drawn by a shader of one's own: a few lines that fill in what the engine then lights.
///
///     uniform vec4 albedo_color;
///     void surface(inout Surface s) { s.color = albedo_color.rgb * s.uv.y; }
///
/// `Surface` has color, opacity, roughness, metallic, emission, normal (all in light, not in screen colours) and, to
/// read, uv, shade (vertex colour and tint), position and to_eye in the world; `time` runs in seconds while something
/// moves. A second text may move the vertices, in the mesh's own coordinates:
///
///     void vertex(inout vec3 position, vec3 normal, vec3 smooth_normal) { position += smooth_normal * 0.1; }
class SurfaceShader {
public:
    SurfaceShader(std::string name, std::string surface, std::string vertex = "");
    ~SurfaceShader();

    const std::string& name() const { return _name; }
    /// What a material that does not set it uses; give each uniform one.
    ShaderParameters defaults;

    /// For the renderer: the whole program of each kind of drawing.
    const std::string& surface() const { return _surface; }
    const std::string& vertex() const { return _vertex; }
    bool uses_time() const { return _uses_time; }
    std::vector<std::pair<unsigned, std::unique_ptr<SurfaceProgram>>> programs;

private:
    std::string _name, _surface, _vertex;
    bool _uses_time;
};
