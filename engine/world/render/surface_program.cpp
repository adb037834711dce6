/*
 * Puts together the source of a surface shader from shared blocks, a set of switches and the lines
 * of a material's own shader, and hands a material's values to the result. Callers get a program
 * from `of`, which searches the list kept in the material's shader, or in one common list for
 * materials without a shader, and builds what it doesn't find. They then call `use` before
 * drawing, as a program is shared by materials and keeps none of their values itself.
 */
#include "engine/world/render/surface_program.h"
#include "engine/world/meshes/surface_shader.h"
#include "engine/world/render/surface_lines.h"

static std::string _switches(const SurfaceShader* own, unsigned variant)
{
    constexpr std::pair<unsigned, const char*> NAMES[] = {{SurfaceProgram::DEPTH, "DEPTH"},
        {SurfaceProgram::TEXTURED, "TEXTURED"}, {SurfaceProgram::CUT_OUT, "CUT_OUT"},
        {SurfaceProgram::SHADED, "SHADED"}, {SurfaceProgram::TOON, "TOON"}, {SurfaceProgram::UNSHADED, "UNSHADED"},
        {SurfaceProgram::SPLIT, "SPLIT"}, {SurfaceProgram::MANY_LAMPS, "MANY_LAMPS"}};
    std::string text;
    // Each bit that is set gives one line: variant 10, which is 2 + 8, defines TEXTURED and
    // SHADED.
    for (const auto& [bit, name] : NAMES)
        if (variant & bit)
            text += fmt::format("#define {}\n", name);
    if (own)
        text += "#define OWN\n";
    if (own && !own->vertex().empty())
        text += "#define MOVED\n";
    return text;
}

static std::string _vertex(const SurfaceShader* own, unsigned variant)
{
    return _switches(own, variant) + LIGHT_FUNCTIONS + (own ? own->vertex() + "\n" : "") + SURFACE_VERTEX;
}

static std::string _fragment(const SurfaceShader* own, unsigned variant)
{
    std::string text = _switches(own, variant) + "uniform float look_covers, look_glows;\n" + LIGHT_FUNCTIONS
        + FILM_FUNCTIONS + SURFACE_FRAGMENT;
    constexpr std::string_view PLACE = "OWN_LINES";
    // The marker must occur in the joined text, as `replace` throws if `find` returns npos.
    // Without an own shader, the marker is just removed.
    text.replace(text.find(PLACE), PLACE.size(), own ? own->surface() : "");
    return text;
}

// `shader` is the first member of the struct, so it exists before the other members ask it for
// their places.
SurfaceProgram::SurfaceProgram(const SurfaceShader* own, unsigned variant)
    : shader(own ? own->name() : fmt::format("surface {}", variant), _vertex(own, variant), _fragment(own, variant)),
      color(shader.place_of("look_color")),
      roughness(shader.place_of("look_roughness")),
      metallic(shader.place_of("look_metallic")),
      emission(shader.place_of("look_emission")),
      dark_lift(shader.place_of("look_dark_lift")),
      covers(shader.place_of("look_covers")),
      glows(shader.place_of("look_glows")),
      texture_unit(shader.unit_of("look_texture")),
      shadow_unit(shader.unit_of("shadow_map"))
{
    shader.bind_block("Frame", FRAME_POINT);
    shader.bind_block("Copies", COPIES_POINT);
}

void SurfaceProgram::use(const Material& material)
{
    const Look& look = material.look();
    if (const auto& own = material.shader())
        shader.use(own->defaults);
    // Comes after the defaults, so that the material's parameters have the last word.
    shader.use(material.parameters());
    Shader::put(color, Vec4(to_light(look.color), look.color.a));
    Shader::put(roughness, look.roughness);
    Shader::put(metallic, look.metallic);
    Shader::put(emission, to_light(look.emission, look.emission_energy));
    Shader::put(dark_lift, look.dark_lift);
    Shader::put(covers, look.transparency == Transparency::ADD ? 0.f : 1.f);
    if (look.texture && texture_unit >= 0)
        look.texture->bind(texture_unit);
}

SurfaceProgram& SurfaceProgram::of(const Material& material, unsigned variant)
{
    static SurfaceShader plain("", "");
    SurfaceShader* own = material.shader().get();
    auto& programs = (own ? *own : plain).programs;
    // Must come before the search, which compares only the variant and could otherwise return a
    // program of an earlier context.
    std::erase_if(programs, [](const auto& entry) { return entry.second->context != gpu::generation(); });
    for (const auto& [bits, program] : programs)
        if (bits == variant)
            return *program;
    // The list holds pointers, so references returned earlier stay valid when it grows.
    programs.emplace_back(variant, std::make_unique<SurfaceProgram>(own, variant));
    return *programs.back().second;
}
