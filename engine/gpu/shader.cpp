#include "engine/gpu/shader.h"
#include "engine/base/log.h"
#include "engine/gpu/device.h"
#include "engine/gpu/internal.h"
#include "engine/gpu/texture.h"
#include <epoxy/gl.h>

void ShaderParameters::set(std::string_view name, ShaderValue value)
{
    // Replaces a value in place, so that a name set here occurs once and keeps its position;
    // `operator==` compares in that order.
    for (auto& [key, current] : all)
        if (key == name) {
            current = std::move(value);
            return;
        }
    all.emplace_back(name, std::move(value));
}

// ---------------------------------------------------------------------------------------------------------------------

static constexpr const char* ES_HEADER = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
)";
static constexpr const char* CORE_HEADER = "#version 330 core\n";
static constexpr const char* VERTEX_HELP = R"(
uniform float y_sign;
vec4 to_target(vec4 place) { return vec4(place.x, place.y * y_sign, place.z, place.w); }
#line 1
)";
static constexpr const char* FRAGMENT_HELP = "#line 1\n";

// Needs no inputs, so it fits any vertex layout: the vertex numbers 0, 1, 2 and 3 give the corners
// (-1, -1), (1, -1), (-1, 1) and (1, 1).
static constexpr const char* STAND_IN_VERTEX = R"(
void main() { gl_Position = vec4(vec2(gl_VertexID & 1, (gl_VertexID >> 1) & 1) * 2.0 - 1.0, 0.0, 1.0); }
)";
static constexpr const char* STAND_IN_FRAGMENT = R"(
out vec4 color;
void main() { color = vec4(1.0, 0.0, 1.0, 1.0); }
)";

/// Returns 0 if the source doesn't compile, and appends the reason to `trouble`.
static unsigned _compile(unsigned stage, const std::string& source, std::string& trouble)
{
    const char* parts[] = {gpu::is_desktop() ? CORE_HEADER : ES_HEADER,
        stage == GL_VERTEX_SHADER ? VERTEX_HELP : FRAGMENT_HELP, source.c_str()};
    const unsigned shader = glCreateShader(stage);
    glShaderSource(shader, 3, parts, nullptr);
    glCompileShader(shader);
    int is_good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &is_good);
    if (is_good)
        return shader;
    char text[1024] = "";
    glGetShaderInfoLog(shader, sizeof text, nullptr, text);
    trouble += text;
    glDeleteShader(shader);
    return 0;
}

static unsigned _link(unsigned vertex, unsigned fragment, std::string& trouble)
{
    gpu::counters().shaders++;
    const unsigned program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glLinkProgram(program);
    int is_good = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &is_good);
    if (is_good)
        return program;
    char text[1024] = "";
    glGetProgramInfoLog(program, sizeof text, nullptr, text);
    trouble += text;
    glDeleteProgram(program);
    return 0;
}

Shader::Shader(std::string name, std::string vertex, std::string fragment)
    : _name(std::move(name)),
      _vertex(std::move(vertex)),
      _fragment(std::move(fragment))
{
}

Shader::~Shader()
{
    gpu::discard(gpu::Kind::PROGRAM, _program, _generation);
}

void Shader::_build()
{
    std::string trouble;
    unsigned vertex = _compile(GL_VERTEX_SHADER, _vertex, trouble);
    unsigned fragment = _compile(GL_FRAGMENT_SHADER, _fragment, trouble);
    _program = vertex && fragment ? _link(vertex, fragment, trouble) : 0;
    _is_broken = !_program;
    if (_is_broken) {
        log_warning("Shader : « {} » ne se compile pas : {}", _name, trouble);
        glDeleteShader(fragment);
        fragment = _compile(GL_FRAGMENT_SHADER, STAND_IN_FRAGMENT, trouble);
        // A vertex stage that compiled is kept, so that objects stay in their place and shape and
        // just turn magenta.
        if (!vertex)
            vertex = _compile(GL_VERTEX_SHADER, STAND_IN_VERTEX, trouble);
        _program = _link(vertex, fragment, trouble);
    }
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    // Has to be set before `_list_uniforms`, whose `place_of` calls `is_usable`: with the old
    // generation, that would build again without end.
    _generation = gpu::generation();
    _list_uniforms();
}

void Shader::_list_uniforms()
{
    _uniforms.clear();
    gpu::use_program(_program);
    int count = 0;
    int units = 0;
    glGetProgramiv(_program, GL_ACTIVE_UNIFORMS, &count);
    for (int i = 0; i < count; i++) {
        char text[128];
        int size = 0;
        Uniform uniform{"", -1, 0, -1};
        glGetActiveUniform(_program, unsigned(i), sizeof text, nullptr, &size, &uniform.type, text);
        // OpenGL lists an array as `name[0]`. The bracket is cut off, so that `_find` matches the
        // plain name; the place is looked up with the full one.
        uniform.name = std::string_view(text).substr(0, std::string_view(text).find('['));
        uniform.place = glGetUniformLocation(_program, text);
        // Samplers get the units 0, 1, 2 and so on in the order of the list. Up to 15 of them stay
        // clear of the unit that textures are uploaded through.
        if (uniform.type == GL_SAMPLER_2D || uniform.type == GL_SAMPLER_2D_SHADOW)
            glUniform1i(uniform.place, uniform.unit = units++);
        _uniforms.push_back(uniform);
    }
    _y_sign_place = place_of("y_sign");
}

bool Shader::is_usable()
{
    if (!gpu::is_on())
        return false;
    // A failed build stores the generation too, so a broken shader isn't compiled again at each
    // call.
    if (_generation != gpu::generation())
        _build();
    return !_is_broken;
}

const Shader::Uniform* Shader::_find(std::string_view name) const
{
    for (const auto& uniform : _uniforms)
        if (uniform.name == name)
            return &uniform;
    return nullptr;
}

void Shader::use(const ShaderParameters& parameters)
{
    is_usable();
    if (!gpu::is_on())
        return;
    gpu::use_program(_program);
    // Sent at each use, because the sign differs between the window and textures. The target has
    // to be chosen before.
    put(_y_sign_place, gpu::y_sign());
    // A uniform that `parameters` leaves out keeps the value of an earlier use, as OpenGL stores
    // it in the program.
    for (const auto& [name, value] : parameters.all)
        if (const Uniform* uniform = _find(name))
            _put(*uniform, value);
}

// OpenGL rejects a value whose type doesn't match the uniform. So an int is converted for a float
// uniform, and a Vec4, such as a colour, loses its last number for a vec3. A null texture leaves
// the unit as it was.
void Shader::_put(const Uniform& uniform, const ShaderValue& value) const
{
    std::visit(
        [&]<class T>(const T& given) {
            if constexpr (std::is_same_v<T, std::shared_ptr<Texture>>) {
                if (given && uniform.unit >= 0)
                    given->bind(uniform.unit);
            } else if constexpr (std::is_same_v<T, std::vector<Vec4>>) {
                if (uniform.type == GL_FLOAT_VEC4)
                    glUniform4fv(uniform.place, int(given.size()), &given.data()->x);
            } else if constexpr (std::is_same_v<T, int>)
                uniform.type == GL_FLOAT ? put(uniform.place, float(given)) : put(uniform.place, given);
            else if constexpr (std::is_same_v<T, Vec4>)
                uniform.type == GL_FLOAT_VEC3 ? put(uniform.place, Vec3(given)) : put(uniform.place, given);
            else
                put(uniform.place, given);
        },
        value);
}

int Shader::place_of(const char* uniform)
{
    // May build the program, which then becomes the one in use. Places hold until the next build.
    is_usable();
    const Uniform* found = _find(uniform);
    return found ? found->place : -1;
}

int Shader::unit_of(const char* sampler)
{
    is_usable();
    const Uniform* found = _find(sampler);
    return found ? found->unit : -1;
}

void Shader::bind_block(const char* block, unsigned point)
{
    is_usable();
    if (!_program)
        return;
    // The program stores this binding, so a newly built one starts without it. Unknown blocks are
    // ignored.
    if (const unsigned index = glGetUniformBlockIndex(_program, block); index != GL_INVALID_INDEX)
        glUniformBlockBinding(_program, index, point);
}

void Shader::put(int place, float value)
{
    glUniform1f(place, value);
}
void Shader::put(int place, int value)
{
    glUniform1i(place, value);
}
void Shader::put(int place, Vec2 value)
{
    glUniform2f(place, value.x, value.y);
}
void Shader::put(int place, Vec3 value)
{
    glUniform3f(place, value.x, value.y, value.z);
}
void Shader::put(int place, Vec4 value)
{
    glUniform4f(place, value.x, value.y, value.z, value.w);
}
void Shader::put(int place, const glm::mat4& value)
{
    // glm stores matrices column by column, as OpenGL reads them, so nothing is transposed.
    glUniformMatrix4fv(place, 1, false, &value[0].x);
}
