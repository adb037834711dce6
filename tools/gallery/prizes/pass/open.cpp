/*
 * Adds a scene for each row of STATES, which describes how far a player has come in the season
 * pass. Seasoned brings the player to that state through the back end and the pass manager: it
 * pays, refreshes, unlocks the premium track if needed, and claims tiers. Then it opens the row's
 * screen, or leaves the sheet from _badges() in view if the row names none.
 */
#include "tools/gallery/prizes/pass/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/prizes/pass/hex_tier_badge.h"
#include "game/prizes/pass/pass_tier_badge.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "server/economy/economy.h"

namespace {

struct Progress {
    const char* name;
    int xp;
    bool has_premium;
    int claimed_tiers; ///< counted from the first tier, on all tracks that the player owns
    std::string_view screen = BattlePassDoor::SCENE; ///< "" shows the badges that lead to the pass
};

// The handlers and Seasoned refer to these rows without copying them, which works because the
// table lives as long as the program. Rows without a fifth value open the pass itself.
constexpr Progress STATES[] = {
    {"pass_new", 0, false, 0},
    {"pass", 2400, false, 11},
    {"pass_waiting", 2400, false, 0},
    {"pass_premium", 2400, true, 11},
    {"pass_end", 8470 + 1250, true, 29},
    {"pass_done", 8470 + 1250, false, 30},
    {"pass_home", 2400, false, 11, NavStack::MAIN_MENU_SCENE},
    {"pass_badges", 2400, false, 11, ""},
};

/// Gives the player this progress in the season pass, then opens a screen.
class Seasoned final : public Node {
public:
    explicit Seasoned(const Progress& progress) : _progress(progress) { }

private:
    void ready() override { _enter(); }
    Task<> _enter()
    {
        auto* inside = find_service<InsideNetwork>();
        if (!inside)
            co_return;
        auto& network = service<NetworkManager>();
        co_await network.ensure_online_ready_async();
        // Players who will unlock the premium track get 620 gems instead of 480. The payment has
        // to come before the refresh, which brings the new amounts into the game.
        inside->back_end().part<Economy>().pay(network.get_user_id(),
            {.coins = 1234, .gems = _progress.has_premium ? 620 : 480, .xp = _progress.xp}, "gallery", "season");
        co_await service<EconomyManager>().refresh_async();
        auto& pass = service<BattlePassManager>();
        // Unlocked before the claims, so that the premium rewards can be among them.
        if (_progress.has_premium)
            co_await pass.unlock_premium_async();
        // With 11 claimed tiers this asks about 22 rewards, free before premium in each tier, and
        // claims those that is_claimable() allows. With 0 the loop doesn't run, and all rewards
        // stay waiting.
        for (int tier = 1; tier <= _progress.claimed_tiers; tier++)
            for (const bool premium : {false, true})
                if (pass.is_claimable({tier, premium}))
                    co_await pass.claim_reward_async({tier, premium});
        pass.toggle_wishlist({15, true});
        // An empty name means that the badges are already on the screen and must stay there.
        if (!_progress.screen.empty())
            service<NavStack>().reset(std::string(_progress.screen));
    }

    const Progress& _progress;
};

}

static std::unique_ptr<Control> _badges()
{
    auto sheet = std::make_unique<Control>();
    sheet->place(anchors::FULL);
    sheet->add<Panel>("Surface0").place(anchors::FULL);
    // The column fills the sheet so that the row in it can be centred both ways.
    auto& page = sheet->add<Column>(0);
    page.place(anchors::FULL);
    auto& row = page.add<Row>(40);
    row.set_horizontal(Align::CENTER);
    row.set_vertical(Align::CENTER, 1);
    row.add<HexTierBadge>().set_minimum_size({320, 106});
    row.add<PassTierBadge>().set_vertical(Align::CENTER);
    return sheet;
}

void open_gallery_pass(Tree& tree)
{
    // progress refers to a row of STATES and not to a copy, so the handler may use it long after
    // the loop.
    for (const Progress& progress : STATES)
        scenes::add(fmt::format("scenes/test/{}", progress.name), [&tree, &progress] {
            tree.root().add<Seasoned>(progress);
            // Both branches must have the same type, which is why _badges() returns a pointer to
            // Control.
            return progress.screen.empty() ? _badges() : std::make_unique<Control>();
        });
}
