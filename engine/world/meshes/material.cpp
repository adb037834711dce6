/*
 * Reports each change of a material in two ways: a counter shared by all materials grows, and the
 * tree, if there is one, is asked to draw. The setters go through `_changed` for this.
 */
#include "engine/world/meshes/material.h"
#include "engine/scene/tree.h"
#include "engine/world/meshes/surface_shader.h"
#include <atomic>

static std::atomic<std::uint64_t> _revision = 0; // materials can be prepared on a worker thread

Material::Material(std::shared_ptr<SurfaceShader> shader, Look look, std::string name)
    : _name(std::move(name)),
      _look(std::move(look)),
      _shader(std::move(shader))
{
}

std::uint64_t Material::revision()
{
    return _revision;
}

void Material::_changed()
{
    _revision++;
    // A material can be changed before a tree exists; the counter still records it.
    if (Tree::exists())
        Tree::current().request_draw();
}

void Material::set_color(Color color)
{
    if (color == _look.color)
        return;
    _look.color = color;
    _changed();
}

void Material::set_next_pass(std::shared_ptr<Material> pass)
{
    if (pass == _next_pass)
        return;
    _next_pass = std::move(pass);
    _changed();
}

const ShaderParameters& Material::_defaults() const
{
    // The result is a reference, so the empty set must outlive the call.
    static const ShaderParameters none;
    return _shader ? _shader->defaults : none;
}

std::shared_ptr<Material> Material::copy() const
{
    auto copy = std::make_shared<Material>(*this);
    // The copies end at the first material without a next pass, so passes must not form a loop.
    // Shader and texture stay shared.
    if (_next_pass)
        copy->_next_pass = _next_pass->copy();
    return copy;
}

std::shared_ptr<Material> outline_material(Color color, float width)
{
    // Built at the first call and shared by all outlines, which differ only in their parameters.
    static const auto shader = [] {
        auto outline = std::make_shared<SurfaceShader>("toon_outline",
            "uniform vec4 outline_color; void surface(inout Surface s) { s.color = to_light(outline_color.rgb); }",
            "uniform float outline_width; void vertex(inout vec3 position, vec3 normal, vec3 smooth_normal)"
            "{ position += smooth_normal * outline_width; }");
        outline->defaults.set("outline_color", Color{0, 0, 0});
        outline->defaults.set("outline_width", 0.02);
        return outline;
    }();
    auto material =
        std::make_shared<Material>(shader, Look{.shading = Shading::UNSHADED, .faces = Faces::BACK}, "outline");
    material->set("outline_color", color);
    material->set("outline_width", width);
    return material;
}
