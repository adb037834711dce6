/*
 * Sets up a small world for one look, draws it once and reads the pixels back; look_picture turns
 * them into a texture and keeps it by id and seat.
 */
#include "game/looks/look_pictures.h"
#include "engine/gpu/device.h"
#include "engine/world/world_view.h"
#include "game/board/pawns/pawn_portrait.h"
#include "game/looks/cosmetic_preview_stage.h"

Image draw_look(const std::string& id, int camp_seat, int side)
{
    const auto payload =
        id.starts_with("die_") ? CosmeticPreviewPayload::for_die(id) : CosmeticPreviewPayload::for_item(id);
    // Checked before the world is built, so an unknown id or a missing device costs nothing.
    if (!payload || !gpu::is_on())
        return {};
    WorldView world;
    Camera& eye = light_up(world);
    auto& stage = world.add<CosmeticPreviewStage>();
    stage.show(*payload, camp_seat);
    stage.stand_still();
    stage.frame(eye, 1, true);
    world.set_quality({.samples = 4});
    world.set_size(Vec2(side));
    world.draw();
    return world.read();
}

std::shared_ptr<Texture> look_picture(const std::string& id, int camp_seat)
{
    constexpr int SIDE = 256;
    static std::map<std::pair<std::string, int>, std::shared_ptr<Texture>> drawn;
    // The entry is made at once but stays null when drawing fails, so a later call tries again.
    auto& picture = drawn[{id, camp_seat}];
    if (!picture)
        if (const Image image = draw_look(id, camp_seat, SIDE); !image.is_empty())
            picture = std::make_shared<Texture>(image, TextureOptions{.has_mipmaps = true});
    return picture;
}
