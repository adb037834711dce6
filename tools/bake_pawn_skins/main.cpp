// Converts a model from a 3D program into a pawn's skin.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "engine/world/meshes/mesh.h"
#include "tools/gltf/gltf.h"
#include <cstring>
#include <numbers>

namespace {

constexpr const char* HELP = R"(Converts models from a 3D program (glTF: .glb or .gltf) into skins for pawns.

    ./tool.sh bake_pawn_skins horse.glb              writes game/shared/goods/records/models/horse.json
    ./tool.sh bake_pawn_skins --scale=0.01 *.glb     converts several models, and multiplies their size by 0.01

Without --scale, models keep their size, unless they are wider than 0.14: then they are scaled down. Models are placed
on the ground, and their folds are darkened. Parts with a material named "Accent…" keep their colour; all others take
that of the seat. A skin uses the model by the line "model horse" in its shape; see docs/looks.md.
)";
// Limit for the larger of width and depth. It counts only without a positive --scale.
constexpr float MAX_FOOTPRINT = 0.14f;
constexpr const char* OUTPUT_MESH_DIR = "game/shared/goods/records/models";

// The order of the surfaces matters: `_is_accent` is used as their index, so false leads to "camp"
// and true to "accent". If `fault` isn't empty, the other fields aren't used.
struct PawnModel {
    std::array<Surface, 2> surfaces{Surface{.name = "camp"}, Surface{.name = "accent"}};
    float scale = 1;
    Vec3 size{0};
    std::string fault;
};

}

// Compares the start of the name without regard to case: "ACCENT_gold" counts, "my accent"
// doesn't.
static bool _is_accent(const Gltf::Part& part)
{
    return lower(part.material).starts_with("accent");
}

// A normal without length can't be normalized, as that would divide by zero. The limit applies to
// the squared length, so it means a length below 0.000001.
static Vec3 _direction(Vec3 normal)
{
    return glm::dot(normal, normal) < 1e-12f ? UP : glm::normalize(normal);
}

/// Adds the part at its place. If the place mirrors it, the triangles are reversed, so that they still face outwards.
static void _append(const Gltf::Part& part, const Mat4& place, Surface& surface)
{
    // A part counts its vertices from 0, but the surface may already hold other parts. After 100
    // vertices, the part's index 2 becomes 102. This has to be read before the loop adds any.
    const auto base = std::uint32_t(surface.vertices.size());
    // The inverse transpose keeps normals at right angles to their faces even if the place
    // stretches the part unevenly. The 3 × 3 matrix leaves out the shift, which must not affect
    // directions.
    const glm::mat3 turn(place), of_normals = glm::transpose(glm::inverse(turn));
    for (std::size_t i = 0; i < part.positions.size(); i++)
        surface.vertices.push_back({.position = Vec3(place * Vec4(part.positions[i], 1)),
            .normal = part.normals.empty() ? UP : _direction(of_normals * part.normals[i]),
            .color = _is_accent(part) ? part.color : Color()});
    // A negative determinant means that the place mirrors the part. The corners 0, 1, 2 are then
    // added as 0, 2, 1.
    const bool is_mirrored = glm::determinant(turn) < 0;
    for (std::size_t i = 0; i + 2 < part.triangles.size(); i += 3)
        for (const std::size_t corner : {i, is_mirrored ? i + 2 : i + 1, is_mirrored ? i + 1 : i + 2})
            surface.triangles.push_back(base + part.triangles[corner]);
}

/// Darkens vertices in folds. How much depends on how many rays from a vertex soon hit the model again.
static void _bake_ambient_occlusion(const Mesh& model, std::vector<Vertex>& vertices)
{
    // Lengths are in the units of the finished skin, because the vertices have already been scaled
    // when this runs.
    constexpr int RAYS = 96;
    constexpr float RADIUS = 0.04f, STRENGTH = 0.9f, GAMMA = 1.7f, BIAS = 0.0004f;
    // The square root gives each ray an equal share of the disc, and the golden angle keeps
    // neighbours apart. Since y is the root of 1 - radius², each direction has length 1. The first
    // ray has a radius of 0.072 and points almost straight up; the last has 0.997 and is nearly
    // flat.
    static const auto directions = [] { // evenly spread over a disc, then lifted onto the hemisphere above it
        std::array<Vec3, RAYS> all;
        for (int i = 0; i < RAYS; i++) {
            const float radius = std::sqrt((float(i) + 0.5f) / RAYS);
            const float angle = float(i) * std::numbers::pi_v<float> * (3 - std::sqrt(5.f));
            all[std::size_t(i)] = {
                radius * std::cos(angle), std::sqrt(std::max(0.f, 1 - radius * radius)), radius * std::sin(angle)};
        }
        return all;
    }();
    for (Vertex& vertex : vertices) {
        const Vec3 up = vertex.normal;
        // The helper axis must not be parallel to the normal, or the cross product would be zero
        // and couldn't be normalized. Normals close to the x axis therefore use the z axis.
        const Vec3 side = glm::normalize(glm::cross(std::abs(up.x) < 0.9f ? Vec3(1, 0, 0) : Vec3(0, 0, -1), up));
        const Vec3 ahead = glm::cross(up, side);
        // Each direction is turned from the y axis to the vertex's normal. The ray starts slightly
        // above the surface, so that it doesn't hit the triangles it comes from, and hits farther
        // away than RADIUS don't count.
        const auto blocked = std::ranges::count_if(directions, [&](Vec3 direction) {
            const auto distance =
                model.hit({vertex.position + up * BIAS, side * direction.x + up * direction.y + ahead * direction.z});
            return distance && *distance <= RADIUS;
        });
        // Without hits the shade is 1. With 48 of 96 rays blocked, 0.5 to the power of 1.7 is
        // 0.31, which gives a shade of 0.38. Even a fully blocked vertex keeps 0.1 of its colour.
        const float shade = std::lerp(1.f, std::pow(1 - float(blocked) / RAYS, GAMMA), STRENGTH);
        vertex.color = {vertex.color.r * shade, vertex.color.g * shade, vertex.color.b * shade};
    }
}

static PawnModel _build_mesh(const std::filesystem::path& source, float scale)
{
    PawnModel baked;
    const Gltf model(source);
    // The failing returns use the comma operator: they first set the fault, then return the whole
    // model.
    if (!model.is_readable())
        return baked.fault = fmt::format("modèle introuvable ({})", source.string()), baked;
    const auto parts = model.parts();
    if (parts.empty())
        return baked.fault = fmt::format("aucune géométrie dans {}", source.string()), baked;
    // Such a model would have nothing that shows the seat's colour.
    if (std::ranges::all_of(parts, _is_accent))
        return baked.fault =
                   fmt::format("aucune zone à la couleur du camp : tous les matériaux de {} commencent par « accent »",
                       source.string()),
               baked;
    // Measured with each part at its place, since the parts' own coordinates don't show how large
    // the model is as a whole.
    Bounds bounds;
    for (const Gltf::Part& part : parts)
        for (const Vec3 position : part.positions)
            bounds.add(Vec3(part.place * Vec4(position, 1)));
    const float footprint = std::max(bounds.size().x, bounds.size().z);
    // A positive scale from the command line wins. Otherwise, a footprint of 0.28 gives 0.5, while
    // one of 0.1 would give 1.4 and is held at 1, so models never grow by themselves. A footprint
    // of 0 keeps its size instead of dividing by zero.
    baked.scale = scale > 0 ? scale : footprint > 0 ? std::min(1.f, MAX_FOOTPRINT / footprint) : 1;
    baked.size = bounds.size() * baked.scale;
    // The shift is applied before the scale, so it is in the model's original units. A lowest
    // point at -2 is first raised to 0, then everything shrinks towards the ground.
    const Mat4 fit = glm::translate(glm::scale(Mat4(1), Vec3(baked.scale)), {0, -bounds.from.y, 0});
    for (const Gltf::Part& part : parts)
        _append(part, fit * part.place, baked.surfaces[_is_accent(part)]);
    // Holds copies of both surfaces, so that accents also darken the parts beside them and the
    // other way round.
    const Mesh whole(std::vector<Surface>(baked.surfaces.begin(), baked.surfaces.end()));
    for (Surface& surface : baked.surfaces)
        _bake_ambient_occlusion(whole, surface.vertices);
    return baked;
}

/// Returns nine numbers for each vertex: position, normal, colour.
static std::string _as_text(const PawnModel& baked)
{
    std::string text = "{";
    for (const Surface& surface : baked.surfaces) {
        // The text is still just "{" before the first surface, which therefore gets no comma.
        text += fmt::format("{}\"{}\": {{\"vertices\": [", text.size() > 1 ? ",\n" : "\n", surface.name);
        // The texture coordinates are unpacked but not written.
        for (const auto& [position, normal, uv, color] : surface.vertices)
            text += fmt::format("{}{:.5f},{:.5f},{:.5f},{:.3f},{:.3f},{:.3f},{:.3f},{:.3f},{:.3f}",
                text.ends_with('[') ? "\n" : ",\n", position.x, position.y, position.z, normal.x, normal.y, normal.z,
                color.r, color.g, color.b);
        text += fmt::format("],\n\"triangles\": [{}]}}", fmt::join(surface.triangles, ","));
    }
    return text + "}\n";
}

/// Converts a model and writes it to the records. Returns the reason if that fails, otherwise "".
static std::string _bake(const std::filesystem::path& source, float scale)
{
    const std::string name = source.stem();
    const PawnModel baked = _build_mesh(source, scale);
    if (!baked.fault.empty())
        return baked.fault;
    if (!Folder(OUTPUT_MESH_DIR).write(name + ".json", _as_text(baked)))
        return fmt::format("écriture du maillage impossible ({})", std::strerror(errno));
    const auto& [camp, accent] = baked.surfaces;
    fmt::print("  {:<16} échelle {:.3f} — largeur {:.3f}, hauteur {:.3f}, {} surface(s), {} triangles\n", name,
        baked.scale, std::max(baked.size.x, baked.size.z), baked.size.y, accent.vertices.empty() ? 1 : 2,
        (camp.triangles.size() + accent.triangles.size()) / 3);
    return "";
}

int main(int count, char** arguments)
{
    constexpr std::string_view SCALE = "--scale=";
    // 0 stands for the automatic scale, which is also what a --scale without a readable number
    // gives.
    float scale = 0;
    std::vector<std::filesystem::path> sources;
    // All arguments are read before any model is converted, so --scale may also follow the files.
    // An unknown option prints the help and returns 1, --help returns 0.
    for (const std::string_view argument : std::span(arguments + 1, arguments + count))
        if (argument.starts_with(SCALE))
            scale = std::strtof(argument.data() + SCALE.size(), nullptr);
        else if (argument.starts_with("-"))
            return fmt::print("{}", HELP), argument != "--help";
        else
            sources.emplace_back(argument);
    if (sources.empty())
        return fmt::print("{}", HELP), 1;

    // A model that fails doesn't stop the others, but makes the program return 1.
    int failed = 0;
    for (const auto& source : sources)
        if (const std::string fault = _bake(source, scale); !fault.empty()) {
            fmt::print(stderr, "bake_pawn_skins: {} — {}\n", source.stem().string(), fault);
            failed++;
        }
    fmt::print("bake_pawn_skins: {} skin(s) cuit(s), {} échec(s).\n", int(sources.size()) - failed, failed);
    return failed > 0;
}
