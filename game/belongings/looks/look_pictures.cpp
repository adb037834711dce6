/*
 * Renders looks offscreen and shares the pictures among widgets. draw_look builds a small world
 * around a preview stage, freezes it and reads the pixels back. LookPicture first asks a common
 * map; if the picture isn't there, it waits for its turn in a queue, then draws it and stores it
 * under id and seat.
 */
#include "game/belongings/looks/look_pictures.h"
#include "engine/gpu/device.h"
#include "engine/world/world_view.h"
#include "game/belongings/looks/cosmetic_preview_stage.h"
#include "game/table/board/pawns/pawn_portrait.h"

Image draw_look(const std::string& id, int camp_seat, int side)
{
    const auto payload =
        id.starts_with("die_") ? CosmeticPreviewPayload::for_die(id) : CosmeticPreviewPayload::for_item(id);
    if (!payload || !gpu::is_on())
        return {};
    WorldView world;
    Camera& eye = light_up(world);
    auto& stage = world.add<CosmeticPreviewStage>();
    stage.show_look(*payload, camp_seat);
    // The still pose must be set before framing, which here measures the look as it stands.
    stage.stand_still();
    stage.frame(eye, 1, true);
    world.set_quality({.msaa = 4});
    world.set_size(Vec2(side));
    world.draw();
    return world.read();
}

// ---------------------------------------------------------------------------------------------------------------------

using PictureKey = std::pair<std::string, int>;

static std::map<PictureKey, std::shared_ptr<Texture>>& _drawn()
{
    static std::map<PictureKey, std::shared_ptr<Texture>> drawn;
    return drawn;
}

namespace {

/// A place in the queue of pictures that wait to be drawn.
struct Turn {
    // If nobody waits yet, three pictures requested in one frame get 1, 2 and 3 and wait that many
    // frames. The destructor gives the place back, also on co_return.
    Turn() : number(++_waiting) { }
    Turn(const Turn&) = delete;
    ~Turn() { _waiting--; }
    const int number;

private:
    static inline int _waiting = 0;
};

}

LookPicture::LookPicture(std::string id, int camp_seat) : _id(std::move(id)), _camp_seat(camp_seat) { }

void LookPicture::show_look(const std::string& id, int camp_seat)
{
    _id = id;
    _camp_seat = camp_seat;
    if (is_in_tree())
        _fetch();
}

void LookPicture::ready()
{
    _fetch();
}

Task<> LookPicture::_fetch()
{
    constexpr int SIDE = 256;
    const PictureKey key(_id, _camp_seat);
    if (!_drawn().contains(key)) {
        set_texture(nullptr);
        const Turn turn;
        co_await frames(turn.number);
        // show_look may have chosen another look during the wait; its own call of _fetch handles
        // that one.
        if (key != PictureKey(_id, _camp_seat))
            co_return;
    }
    if (!_drawn().contains(key)) // otherwise, another widget has drawn it in the meantime
        if (const Image image = draw_look(_id, _camp_seat, SIDE); !image.is_empty())
            _drawn()[key] = std::make_shared<Texture>(image, TextureOptions{.has_mipmaps = true});
    // If nothing could be drawn, this stores null, so the same key isn't tried again.
    set_texture(_drawn()[key]);
}
