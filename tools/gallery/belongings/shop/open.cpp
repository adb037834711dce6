/*
 * Registers test scenes that show the shop, or a match, to players in different situations. Each
 * scene adds a node to the root and returns an empty control. The node then prepares the back end
 * that runs inside the game, and finally resets the navigation stack to the real screen.
 */
#include "tools/gallery/belongings/shop/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/shop/shop_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "server/economy/economy.h"

namespace {

/// Opens the shop as a player with that purse.
class Customer final : public Node {
public:
    enum Kind { RICH, NEW, SLOW, OFFLINE, PLAYING };
    explicit Customer(Kind kind) : _kind(kind) { }

private:
    void ready() override { _enter(); }
    Task<> _enter()
    {
        auto* inside = find_service<InsideNetwork>();
        if (!inside)
            co_return;
        // The delay is set before the shop opens, and the sign-in is skipped, since waiting for it
        // here would hold up the shop as well.
        if (_kind == SLOW)
            inside->delay = 60;
        else {
            auto& network = service<NetworkManager>();
            co_await network.ensure_online_ready_async();
            if (_kind != NEW) {
                auto& economy = inside->back_end().part<Economy>();
                economy.pay(network.get_user_id(), {.coins = 2980, .gems = 295}, "gallery", "purse");
                economy.pay(network.get_user_id(), {.item = "skin_tambour"}, "gallery", "drum");
                economy.pay(network.get_user_id(), {.item = "skin_phare"}, "gallery", "lighthouse");
                // The payments went straight to the back end, so the game's own state is refreshed
                // before the skin is put on.
                co_await service<EconomyManager>().refresh_async();
                service<ShopManager>().equip_skin("skin_phare");
            }
            // Comes last, so that the sign-in and the refresh above still get real answers.
            if (_kind == OFFLINE)
                inside->answers.resize(1000, {503});
        }
        service<NavStack>().reset(std::string(_kind == PLAYING ? NavStack::MATCH_SCENE : ShopDoor::SCENE));
    }

    const Kind _kind;
};

}

void open_gallery_shop(Tree& tree)
{
    const auto add = [&tree](const char* path, Customer::Kind kind) {
        // `kind` is copied because this function outlives the call of `add`. The node hangs on the
        // root, not on the returned control, so it doesn't depend on how long that control stays.
        scenes::add(path, [&tree, kind] {
            tree.root().add<Customer>(kind);
            return std::make_unique<Control>();
        });
    };
    add("scenes/test/shop_rich", Customer::RICH);
    add("scenes/test/shop_new", Customer::NEW);
    add("scenes/test/shop_slow", Customer::SLOW);
    add("scenes/test/shop_offline", Customer::OFFLINE);
    add("scenes/test/shop_worn", Customer::PLAYING);
}
