#pragma once
#include "engine/gpu/shader.h"
#include "engine/gpu/texture.h"
#include <memory>

class SurfaceShader;

enum class Shading {
    LIT, ///< by sun, lamps and sky
    TOON, ///< lit in two clean steps
    UNSHADED, ///< its colour as it stands
};
enum class Transparency {
    NONE,
    BLEND, ///< by opacity, drawn from far to near
    ADD, ///< shines through
    CUT_OUT, ///< there where opacity is above a half
};

/// Which side of a surface is seen.
enum class Faces { FRONT, BACK, BOTH };

/// How a surface looks. Colours are as on screen, like those of the interface.
struct Look {
    Color color;
    Shading shading = Shading::LIT;
    float roughness = 0.8f; ///< 0: polished, 1: chalk
    float metallic = 0;
    Color emission{0, 0, 0}; ///< shines by itself
    float emission_energy = 1;
    std::shared_ptr<Texture> texture; ///< multiplied with `color`
    bool has_vertex_colors = true; ///< multiplied too
    Transparency transparency = Transparency::NONE;
    Faces faces = Faces::FRONT;
    bool is_seen_through_walls = false; ///< drawn whatever stands before it
    int priority = 0; ///< of what is transparent, the higher is drawn later
    float dark_lift = 0.35f; ///< TOON: how light the shadowed side is

    /// What stands behind shows through.
    bool is_clear() const { return transparency == Transparency::BLEND || transparency == Transparency::ADD; }
    bool operator==(const Look&) const = default;
};

/// The material of one or many surfaces: whoever shares it changes with it.
class Material {
public:
    explicit Material(Look look = {}, std::string name = "") : _name(std::move(name)), _look(std::move(look)) { }
    /// Drawn by a shader of one's own.
    explicit Material(std::shared_ptr<SurfaceShader> shader, Look look = {}, std::string name = "");

    const std::string& name() const { return _name; }
    const Look& look() const { return _look; }
    Color color() const { return _look.color; }
    void set_color(Color color);
    void set_opacity(float opacity) { set_color(_look.color.with_alpha(opacity)); }

    /// A second drawing of the same surface after this one, such as an outline.
    const std::shared_ptr<Material>& next_pass() const { return _next_pass; }
    void set_next_pass(std::shared_ptr<Material> pass);

    // For shaders of one's own
    const std::shared_ptr<SurfaceShader>& shader() const { return _shader; }
    /// Kept even when the shader knows no such name.
    template <class T> void set(std::string_view name, T value)
    {
        _parameters.set(name, std::move(value));
        changed();
    }
    /// What was set here, else the shader's own default.
    template <class T> const T* get(std::string_view name) const
    {
        const T* own = _parameters.get<T>(name);
        return own ? own : _defaults().get<T>(name);
    }
    const ShaderParameters& parameters() const { return _parameters; }

    /// A copy with copies of all further passes.
    std::shared_ptr<Material> copy() const;

    /// Grows with every change of any material.
    static std::uint64_t revision();

private:
    const ShaderParameters& _defaults() const;
    static void changed();

    std::string _name;
    Look _look;
    std::shared_ptr<SurfaceShader> _shader;
    ShaderParameters _parameters;
    std::shared_ptr<Material> _next_pass;
};

/// A colour that an outline is drawn with: the surface grown by `width` (in the mesh's own units), seen from inside.
std::shared_ptr<Material> outline_material(Color color, float width);
