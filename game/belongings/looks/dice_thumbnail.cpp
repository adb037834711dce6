/*
 * Paints a die pixel by pixel on the CPU. The distance of a pixel to the edge of a rounded square
 * gives its opacity and separates outline from body; five discs are then blended in as pips.
 * for_skin puts a cache of textures in front of draw, which lasts as long as the program.
 */
#include "game/belongings/looks/dice_thumbnail.h"
#include <glm/geometric.hpp>

/// Returns the distance of a point from the edge of a square with round corners around 0. Negative inside the square.
static float _distance_to_square(Vec2 point, float half, float rounding)
{
    // With half 40 and rounding 19, the point (40, 0) gives beyond = (19, −21) and so 19 + 0 − 19
    // = 0, on the edge.
    const Vec2 beyond = glm::abs(point) - (half - rounding);
    return glm::length(glm::max(beyond, Vec2(0))) + std::min(std::max(beyond.x, beyond.y), 0.f) - rounding;
}

Image DiceThumbnail::draw(const DiceSkinDefinition& skin)
{
    constexpr float HALF = 0.42f * SIZE, ROUNDING = 0.2f * SIZE, OUTLINE = 0.05f * SIZE, PIP = 0.065f * SIZE;
    constexpr float APART = HALF / 2;
    constexpr std::array<Vec2, 5> PIPS{{{0, 0}, {-APART, -APART}, {APART, -APART}, {-APART, APART}, {APART, APART}}};
    Image image(SIZE, SIZE);
    for (int y = 0; y < SIZE; y++)
        for (int x = 0; x < SIZE; x++) {
            const Vec2 point = Vec2(x, y) + 0.5f - Vec2(SIZE / 2);
            const float away = _distance_to_square(point, HALF, ROUNDING);
            // A pixel whose centre is on the edge gets 0.5, which smooths the edge over one pixel.
            const float coverage = std::clamp(0.5f - away, 0.f, 1.f);
            if (coverage == 0)
                continue;
            Color color = away > -OUTLINE ? skin.outline_color : skin.body_color;
            for (const Vec2 pip : PIPS)
                color = color.mixed(skin.pip_color, std::clamp(0.5f - (glm::distance(point, pip) - PIP), 0.f, 1.f));
            const float bytes[] = {color.r, color.g, color.b, coverage};
            for (int i = 0; i < 4; i++)
                image.at(x, y)[i] = std::uint8_t(std::lround(std::clamp(bytes[i], 0.f, 1.f) * 255));
        }
    return image;
}

std::shared_ptr<Texture> DiceThumbnail::for_skin(const DiceSkinDefinition* skin)
{
    if (!skin)
        return nullptr;
    // The colours are part of the key, so a skin whose colours change under the same id is drawn
    // again.
    std::string key = skin->id;
    for (const Color& color : {skin->body_color, skin->outline_color, skin->pip_color})
        key += fmt::format(" {} {} {}", color.r, color.g, color.b);
    static std::map<std::string, std::shared_ptr<Texture>> drawn;
    auto& picture = drawn[key];
    if (!picture)
        picture = std::make_shared<Texture>(draw(*skin));
    return picture;
}
