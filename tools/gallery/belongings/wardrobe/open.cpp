/*
 * Registers test scenes that show worn items on several screens. Each scene adds a node to the
 * root, which signs in, pays items into the back end inside the game, refreshes the game's state
 * and equips what is owned. Only then does it open the screen for its kind, because the screens
 * are meant to show the finished outfit.
 */
#include "tools/gallery/belongings/wardrobe/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/looks/cosmetic_preview_modal.h"
#include "game/belongings/wardrobe/emote_wheel.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/game_setup.h"
#include "game/shared/goods/good.h"
#include "game/shared/goods/worn.h"
#include "game/table/hud/rail/wardrobe.h"
#include "server/economy/economy.h"

namespace {

/// Gives the player half of all items that can be worn, puts them on, then opens a screen.
class Dandy final : public Node {
public:
    enum Kind { INVENTORY, EMOTES, IDENTITY, MATCH, MATCH_ONLINE, PREVIEW };
    explicit Dandy(Kind kind) : _kind(kind) { }

private:
    void ready() override { _enter(); }
    Task<> _enter()
    {
        auto* inside = find_service<InsideNetwork>();
        if (!inside)
            co_return;
        co_await service<NetworkManager>().ensure_online_ready_async();
        int count = 0;
        for (const Good* good : all_goods())
            if (!worn_place(good->id).empty() && count++ % 2 == 0)
                inside->back_end().part<Economy>().pay(
                    service<NetworkManager>().get_user_id(), {.item = good->id}, "gallery", good->id);
        // Without this refresh, `owns` below would still answer from the state before the
        // payments.
        co_await service<EconomyManager>().refresh_async();
        auto& customization = service<PlayerCustomizationManager>();
        // Goes through the goods in their order and equips each match, so a place with several
        // owned items gets several calls. Items that everyone owns are passed over.
        for (const Good* good : all_goods())
            if (const std::string place = worn_place(good->id);
                !place.empty() && service<EconomyManager>().owns(good->id) && !good->is_default_owned())
                customization.equip(place, good->id);
        switch (_kind) {
        case INVENTORY:
            co_return service<NavStack>().reset(std::string(InventoryDoor::SCENE));
        case EMOTES:
            service<NavStack>().reset(std::string(InventoryDoor::SCENE));
            // The wheel is looked up in the new scene, so that scene needs time to appear; `[0]`
            // requires at least one wheel there.
            co_await seconds(1);
            co_return tree().current_scene()->all<EmoteWheel>()[0]->open();
        case IDENTITY:
            co_return service<NavStack>().reset(std::string(CustomizationDoor::SCENE));
        case PREVIEW:
            // The preview becomes a child of this node, and the navigation stack stays as it is.
            add<CosmeticPreviewModal>().open_item(
                *CosmeticPreviewPayload::for_item("skin_phare"), "Acheter · 120", "gem");
            co_return;
        case MATCH:
        case MATCH_ONLINE:
            service<NavStack>().reset(std::string(NavStack::MATCH_SCENE));
            co_await seconds(5);
            // The mode and the seat change only after the match scene has had five seconds, so it
            // starts with the earlier setup, and the wardrobe opens with the new one.
            if (_kind == MATCH_ONLINE) {
                service<GameSetup>().mode = GameSetup::ONLINE;
                service<GameSetup>().local_seat = 2;
            }
            service<Wardrobe>().open();
        }
    }

    const Kind _kind;
};

}

void open_gallery_wardrobe(Tree& tree)
{
    // Spelling out the first pair fixes the element type for the bare braces after it. The name
    // completes the path, so "emotes" gives "scenes/test/wardrobe_emotes".
    for (const auto& [name, kind] :
        {std::pair("inventory", Dandy::INVENTORY), {"emotes", Dandy::EMOTES}, {"identity", Dandy::IDENTITY},
            {"match", Dandy::MATCH}, {"match_online", Dandy::MATCH_ONLINE}, {"preview", Dandy::PREVIEW}})
        scenes::add(fmt::format("scenes/test/wardrobe_{}", name), [&tree, kind] {
            tree.root().add<Dandy>(kind);
            return std::make_unique<Control>();
        });
}
