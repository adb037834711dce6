/*
 * Adds four scenes about missions. BusyPlayer works through the back end inside this program: it
 * pays the player, reports a match, claims rewards and then opens the missions screen. LuckyPlayer
 * sits beside a real match scene and sends progress through the tracker's signal after a pause.
 * Both act in coroutines that start when the node is ready.
 */
#include "tools/gallery/prizes/missions/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/prizes/missions/mission_event_tracker.h"
#include "game/prizes/missions/mission_manager.h"
#include "game/prizes/missions/missions_screen.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/table/board/match_scene.h"
#include "server/economy/economy.h"
#include "server/missions/missions.h"

namespace {

/// A player who has played a match today and claimed some rewards.
class BusyPlayer final : public Node {
public:
    explicit BusyPlayer(bool has_present) : _has_present(has_present) { }

private:
    void ready() override { _enter(); }
    Task<> _enter()
    {
        auto* inside = find_service<InsideNetwork>();
        // Without a back end inside this program nothing is changed, and the empty screen stays.
        if (!inside)
            co_return;
        auto& network = service<NetworkManager>();
        co_await network.ensure_online_ready_async();
        // The id is read after going online, and everything below is booked under it.
        const std::string player = network.get_user_id();
        BackEnd& back_end = inside->back_end();
        auto& economy = back_end.part<Economy>();
        economy.pay(player, {.coins = 2380, .gems = 135, .xp = 2300}, "gallery", "purse");
        if (_has_present)
            economy.grant(player, {.coins = 30, .gems = 10}, "Coupe du week-end : 3e place", "gallery", "present");
        // Reports a finished match to the back end, won by this player in 40 turns.
        back_end.part<Missions>().ended({.id = "one", .players = {{.user_id = player, .place = 1, .turns = 40}}});
        // The payments were made directly in the back end, so the game learns of them through this
        // refresh.
        co_await service<EconomyManager>().refresh_async();
        auto& tracker = service<MissionEventTracker>();
        // These counts go out through the signal in the game and not through the back end, so
        // whatever listens to the tracker moves as it would during play.
        for (const auto& [stat, count] : {std::pair("matches_played", 2), {"captures", 4}, {"distance_moved", 1190},
                 {"six_count", 31}, {"pawns_spawned", 3}, {"matches_won", 1}, {"barriers_created", 1}})
            tracker.stat_changed.emit(stat, count, count);
        auto& pass = service<BattlePassManager>();
        // Claims tiers 1 to 12, one after another, each waiting for the one before.
        for (int tier = 1; tier < 13; tier++)
            co_await pass.claim_reward_async({tier, false});
        // Tier 15 lies beyond the claimed ones, so the wish is still open when the screen shows
        // it.
        pass.toggle_wishlist({15, false});
        co_await service<MissionManager>().claim_reward_async("daily_play");
        // Comes last, so that the screen opens on the finished state.
        service<NavStack>().reset(std::string(MissionsScreen::SCENE));
    }

    const bool _has_present;
};

/// Makes progress on missions in an online match.
class LuckyPlayer final : public Node {
public:
    explicit LuckyPlayer(bool finishes) : _finishes(finishes) { }

private:
    // Set in enter(), well before _play() sends any progress.
    void enter() override { service<NetworkManager>().match_id = "made up"; } // otherwise, it counts as lost
    void ready() override { _play(); }
    Task<> _play()
    {
        // Gives the match time to build up, so that the progress appears over a board in play.
        co_await seconds(3);
        auto& tracker = service<MissionEventTracker>();
        tracker.stat_changed.emit("distance_moved", 150, 150);
        // "missions_moved" ends here with 150 fields of movement, while "missions_done" goes on
        // with captures and pawns.
        if (!_finishes)
            co_return;
        tracker.stat_changed.emit("captures", 3, 3);
        tracker.stat_changed.emit("pawns_spawned", 4, 4);
    }

    const bool _finishes;
};

}

static std::unique_ptr<Node> _build_match(bool finishes)
{
    // Written while the scene is being built, before the MatchScene below is created.
    auto& setup = service<GameSetup>();
    setup.player_count = 4;
    setup.mode = GameSetup::ONLINE;
    setup.local_seat = 1;
    setup.rules = MatchRules::tamo();
    auto scene = std::make_unique<Node>();
    scene->add<LuckyPlayer>(finishes);
    scene->add<MatchScene>();
    return scene;
}

void open_gallery_missions(Tree& tree)
{
    scenes::add("scenes/test/missions_moved", [] { return _build_match(false); });
    scenes::add("scenes/test/missions_done", [] { return _build_match(true); });
    // One loop adds both scenes. They differ in the present, whose flag is copied into the handler
    // because the loop variable is gone when the scene is opened.
    for (const bool has_present : {false, true})
        scenes::add(has_present ? "scenes/test/missions_present" : "scenes/test/missions", [&tree, has_present] {
            tree.root().add<BusyPlayer>(has_present);
            return std::make_unique<Control>();
        });
}
