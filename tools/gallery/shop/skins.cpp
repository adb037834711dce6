/*
 * Registers two scenes that lay out all drawn pawn skins on a board, in the colours of the four
 * seats. Both build the same node, which goes through the shop's catalogue, places the pawns in a
 * grid and sets up a camera, either low in front or high above.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "game/board/match_scene.h"
#include "game/board/pawns/pawn_looks.h"
#include "game/board/pawns/pawn_skin_look.h"
#include "game/board/table/board_root.h"
#include "game/goods/shop_item_definition.h"
#include "game/looks/pawn_skins.h"
#include "tools/gallery/shop/open.h"

namespace {

/// Every skin that is drawn, on all four seats, as one sees them while playing or from right above.
class Wardrobe final : public Node {
public:
    explicit Wardrobe(bool is_from_above);
};

}

Wardrobe::Wardrobe(bool is_from_above)
{
    auto& board = add<BoardRoot>();
    add<Environment>().set_settings(MatchScene::surroundings());
    int count = 0;
    for (const ShopItemDefinition& item : ShopCatalog::shared().all()) {
        // The catalogue also has items without a drawn pawn. Seat 0 stands for all four here; the
        // meshes of the other seats are used below without a check.
        if (!drawn_pawn_skin(item.id, 0).mesh)
            continue;
        for (int seat = 0; seat < 4; seat++) {
            const PawnSkin skin = drawn_pawn_skin(item.id, seat);
            auto& pawn = board.add<MeshInstance>(skin.mesh);
            pawn.set_surface_material(
                0, PawnSkinLook::camp_surface_material(*skin.mesh, service<PawnLooks>().material(seat)));
            // Ten skins side by side, then a new block further back in z, with the seats 0.2 apart
            // inside it. Skin 12 on seat 1 is at x = 0.2 + 2 × 0.19 = 0.58 and z = 0.6 + 0.2 +
            // 0.95 = 1.75.
            pawn.set_position(
                {0.2f + 0.19f * float(count % 10), 0, 0.6f + 0.2f * float(seat) + 0.95f * float(count / 10)});
        }
        // Counts drawn skins alone, so skipped items leave no gaps.
        count++;
    }
    auto& eye = add<Camera>();
    eye.set_fov(38);
    eye.set_position(is_from_above ? Vec3(1.05f, 3.2f, 1.45f) : Vec3(1.05f, 1.9f, 3.4f));
    eye.look_at({1.05f, 0, 1.35f});
}

void add_wardrobe()
{
    scenes::add("scenes/test/skins_worn", [] { return std::make_unique<Wardrobe>(false); });
    scenes::add("scenes/test/skins_above", [] { return std::make_unique<Wardrobe>(true); });
}
