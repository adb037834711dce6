#pragma once
#include "engine/gpu/shader.h"
#include "engine/gpu/texture.h"
#include <memory>

class SurfaceShader;

enum class Shading {
    LIT, ///< by sun, lamps and sky
    TOON, ///< lit in two distinct steps
    UNSHADED, ///< shows its colour regardless of light
};
enum class Transparency {
    NONE,
    BLEND, ///< by opacity, drawn from far to near
    ADD, ///< adds its light to what is behind it
    CUT_OUT, ///< only drawn where the opacity is above a half
};

/// Which sides of a surface are visible.
enum class Faces { FRONT, BACK, BOTH };

/// How a surface looks. Colours are as seen on the screen, like those of the interface.
struct Look {
    Color color;
    Shading shading = Shading::LIT;
    float roughness = 0.8f; ///< 0: polished, 1: chalk
    float metallic = 0;
    Color emission{0, 0, 0}; ///< light that it sends out
    float emission_energy = 1;
    std::shared_ptr<Texture> texture; ///< multiplied with `color`
    Transparency transparency = Transparency::NONE;
    Faces faces = Faces::FRONT;
    bool is_seen_through_walls = false; ///< drawn even if something is in front of it
    int priority = 0; ///< transparent surfaces are drawn in ascending order
    float dark_lift = 0.35f; ///< TOON: how light the shadowed side is

    /// True if one can see what is behind the surface.
    bool is_transparent() const { return transparency == Transparency::BLEND || transparency == Transparency::ADD; }
    bool operator==(const Look&) const = default;
};

/// The material of one or more surfaces. A change affects all surfaces that share it.
class Material {
public:
    explicit Material(Look look = {}, std::string name = "") : _name(std::move(name)), _look(std::move(look)) { }
    /// Draws surfaces with a custom shader.
    explicit Material(std::shared_ptr<SurfaceShader> shader, Look look = {}, std::string name = "");

    const std::string& name() const { return _name; }
    const Look& look() const { return _look; }
    Color color() const { return _look.color; }
    void set_color(Color color);
    void set_opacity(float opacity) { set_color(_look.color.with_alpha(opacity)); }

    /// Draws the same surface once more after this one, for example as an outline.
    const std::shared_ptr<Material>& next_pass() const { return _next_pass; }
    void set_next_pass(std::shared_ptr<Material> pass);

    // For custom shaders
    const std::shared_ptr<SurfaceShader>& shader() const { return _shader; }
    /// The value is kept even if the shader has no uniform of that name.
    template <class T> void set(std::string_view name, T value)
    {
        _parameters.set(name, std::move(value));
        _changed();
    }
    /// Returns the value that was set here, or the shader's default.
    template <class T> const T* get(std::string_view name) const
    {
        const T* own = _parameters.get<T>(name);
        return own ? own : _defaults().get<T>(name);
    }
    const ShaderParameters& parameters() const { return _parameters; }

    /// Returns a copy, including copies of all further passes.
    std::shared_ptr<Material> copy() const;

    /// A number that grows with every change of any material.
    static std::uint64_t revision();

private:
    const ShaderParameters& _defaults() const;
    static void _changed();

    std::string _name;
    Look _look;
    std::shared_ptr<SurfaceShader> _shader;
    ShaderParameters _parameters;
    std::shared_ptr<Material> _next_pass;
};

/// Returns a material for outlines: the surface grown by `width`, in the mesh's own units, and seen from inside.
std::shared_ptr<Material> outline_material(Color color, float width);
