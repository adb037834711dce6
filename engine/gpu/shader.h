#pragma once
#include "engine/base/geometry.h"
#include <glm/mat4x4.hpp>
#include <memory>
#include <string>
#include <variant>
#include <vector>

class Texture;

using ShaderValue = std::variant<float, int, Vec2, Vec3, Vec4, glm::mat4, std::vector<Vec4>, std::shared_ptr<Texture>>;

/// Values for a shader's uniforms, by name.
class ShaderParameters {
public:
    void set(std::string_view name, ShaderValue value);
    void set(std::string_view name, double value) { set(name, ShaderValue(float(value))); }
    void set(std::string_view name, int value) { set(name, ShaderValue(value)); }
    void set(std::string_view name, Color color) { set(name, ShaderValue(Vec4(color.r, color.g, color.b, color.a))); }
    /// Returns the value of that name, or null if there is none of that type.
    template <class T> const T* get(std::string_view name) const
    {
        for (const auto& [key, value] : all)
            if (key == name)
                return std::get_if<T>(&value);
        return nullptr;
    }
    bool operator==(const ShaderParameters&) const = default;

    std::vector<std::pair<std::string, ShaderValue>> all;
};

/// A program for the GPU, written once for both OpenGL ES 3.0 and OpenGL 3.3 core: without a version line, with `in`,
/// `out` and `texture`. The vertex stage sets `gl_Position = to_target(…)`, which keeps the picture upright both in
/// textures and in the window.
///
/// If it doesn't compile, a warning gives its name, and it draws everything in magenta.
class Shader {
public:
    Shader(std::string name, std::string vertex, std::string fragment);
    ~Shader();
    Shader(const Shader&) = delete;
    Shader& operator=(const Shader&) = delete;

    const std::string& name() const { return _name; }
    /// Compiles the shader on first use. Returns false if that fails or if there is no GPU.
    bool is_usable();

    /// Sets a uniform for all following uses. Can be called before the first use. Unknown names are ignored.
    template <class T> void set(std::string_view name, T value) { _parameters.set(name, std::move(value)); }
    const ShaderParameters& parameters() const { return _parameters; }

    /// Uses the shader for the following draw calls, with its own values or the given ones.
    void use() { use(_parameters); }
    void use(const ShaderParameters& parameters);

    // For values that change with every draw call: get the place once, then call `put` while the shader is in use. An
    // unknown name has the place -1, which `put` ignores.
    int place_of(const char* uniform);
    static void put(int place, float value);
    static void put(int place, int value);
    static void put(int place, Vec2 value);
    static void put(int place, Vec3 value);
    static void put(int place, Vec4 value);
    static void put(int place, const glm::mat4& value);
    /// Returns the texture unit that a sampler reads from, or -1 if the shader has no such sampler. Bind the texture
    /// there.
    int unit_of(const char* sampler);
    /// Makes a uniform block read from that binding point.
    void bind_block(const char* block, unsigned point);

private:
    struct Uniform {
        std::string name;
        int place;
        unsigned type;
        int unit; ///< texture unit of a sampler, otherwise -1
    };

    void _build();
    void _list_uniforms();
    void _put(const Uniform& uniform, const ShaderValue& value) const;
    const Uniform* _find(std::string_view name) const;

    std::string _name, _vertex, _fragment;
    ShaderParameters _parameters;
    std::vector<Uniform> _uniforms;
    unsigned _program = 0;
    int _generation = 0; ///< the `gpu::generation` in which `_program` was built
    int _y_sign_place = -1;
    bool _is_broken = false;
};
