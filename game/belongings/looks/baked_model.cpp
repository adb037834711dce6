/*
 * Reads pawn models from JSON and adds their surfaces to a mesh. load checks both parts and
 * returns nothing if either has a bad index, so that build can use the indices unchecked.
 */
#include "game/belongings/looks/baked_model.h"
#include "engine/base/json.h"
#include "engine/files/assets.h"

/// Each vertex consists of nine numbers: position, normal, colour.
static std::optional<Surface> _surface(const Json& part)
{
    constexpr std::size_t WIDTH = 9;
    const Json& numbers = list_in(part, "vertices");
    Surface surface;
    // An incomplete vertex at the end is dropped: 20 numbers give two vertices. Entries that
    // aren't numbers count as 0.
    for (std::size_t i = 0; i + WIDTH <= numbers.size(); i += WIDTH) {
        std::array<float, WIDTH> n{};
        for (std::size_t k = 0; k < WIDTH; k++)
            if (numbers[i + k].is_number())
                n[k] = numbers[i + k].get<float>();
        surface.vertices.push_back(
            {.position = {n[0], n[1], n[2]}, .normal = {n[3], n[4], n[5]}, .color = {n[6], n[7], n[8]}});
    }
    for (const int index : ints_in(part, "triangles")) {
        // One index out of range rejects the whole surface, since build would read beyond its list
        // of places.
        if (index < 0 || std::size_t(index) >= surface.vertices.size())
            return {};
        surface.triangles.push_back(std::uint32_t(index));
    }
    return surface;
}

std::optional<BakedModel> BakedModel::load(std::string_view name)
{
    const auto text = assets::read(fmt::format("resources/goods/models/{}.json", name));
    const auto model = parse_json(text.value_or(""));
    if (!model)
        return {};
    auto camp = _surface(dictionary_in(*model, "camp")), accent = _surface(dictionary_in(*model, "accent"));
    // The accent may be empty, but a pawn without a camp part has no body to paint.
    if (!camp || !accent || camp->triangles.empty())
        return {};
    return BakedModel{std::move(*camp), std::move(*accent)};
}

void BakedModel::build(MeshBuilder& b, const Surface& surface)
{
    b.at(Mat4(1));
    // The builder may already hold vertices, so the surface's indices are translated to those that
    // vertex() returns.
    std::vector<std::uint32_t> places;
    for (const Vertex& vertex : surface.vertices)
        places.push_back(b.color(vertex.color).vertex(vertex.position, vertex.normal));
    for (std::size_t i = 0; i + 2 < surface.triangles.size(); i += 3)
        b.triangle(places[surface.triangles[i]], places[surface.triangles[i + 1]], places[surface.triangles[i + 2]]);
}
