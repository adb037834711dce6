/*
 * Keeps the texts of a surface shader, and searches both for `time` once, on construction.
 */
#include "engine/world/meshes/surface_shader.h"
#include "engine/world/render/surface_program.h"

SurfaceShader::SurfaceShader(std::string name, std::string surface, std::string vertex)
    : _name(std::move(name)),
      _surface(std::move(surface)),
      _vertex(std::move(vertex)),
      _uses_time((_surface + _vertex).find("time") != std::string::npos)
{
}

// Deleting the entries of `programs` needs the complete `SurfaceProgram`.
SurfaceShader::~SurfaceShader() = default;
