/*
 * Adds scenes that show events as a returning player sees them. Each scene puts a FairVisitor
 * under the root and returns an empty screen. The visitor sets the clocks, goes online, records
 * results, refreshes the purse, adds sponsors to the fetched list, and finally opens the screen
 * for its place. The order matters, since each step uses what the earlier ones left in the back
 * end or the services.
 */
#include "tools/gallery/prizes/events/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/game_setup.h"
#include "game/prizes/events/event_manager.h"
#include "game/shared/goods/event_plan.h"
#include "server/events/event_scores.h"
#include "tools/gallery/prizes/events/arena_overlay_sponsor_test.h"
#include "tools/gallery/workshop/errands/errand.h"

namespace {

/// Opens the events on a Saturday on which other players have already played. If the command line names an event, the
/// date is the day on which that event begins.
class FairVisitor final : public Node {
public:
    enum Place { LIST, CUP, FESTIVAL, HOME, MATCH };
    explicit FairVisitor(Place place) : _place(place) { }

private:
    // Midnight UTC, in seconds.
    static constexpr std::int64_t SATURDAY = 1'799'452'800; // 9 January 2027
    static constexpr char CUP_ID[] = "weekend_cup_20270108", FESTIVAL_ID[] = "first_snow_20270104";

    /// Returns nullopt if the command line names an unknown event.
    static std::optional<std::int64_t> _moment()
    {
        // 366 days, so that a search covers a whole year even if it is a leap year.
        constexpr std::int64_t HOUR = 3600, YEAR = 366 * 24 * HOUR;
        const std::string wanted = errand::text("event=");
        if (wanted.empty())
            return SATURDAY + 15 * HOUR;
        // Takes the first event with this id in the year after SATURDAY, and returns a moment one
        // hour after its start, so that it has surely begun.
        for (const PlannedEvent& event : planned_events(SATURDAY, SATURDAY + YEAR))
            if (event.plan->id == wanted)
                return event.starts_at + HOUR;
        return {};
    }

    void ready() override { _enter(); }
    Task<> _enter()
    {
        const auto moment = _moment();
        // Tested before anything is changed: an unknown name ends the errand with code 1.
        if (!moment) {
            fmt::print(stderr, "There is no event {}.\n", errand::text("event="));
            co_return errand::end(1);
        }
        auto* inside = find_service<InsideNetwork>();
        // With another back end there are no results to add, so the empty screen stays.
        if (!inside)
            co_return;
        BackEnd& back_end = inside->back_end();
        // The game and the back end must agree on the time, and both need it before the first
        // request. The clocks count milliseconds: 1,799,506,800 seconds become 1,799,506,800,000.
        for (Clock* clock : {&tree().clock(), &back_end.clock})
            clock->set_unix_milliseconds(*moment * 1000);
        auto& network = service<NetworkManager>();
        co_await network.ensure_online_ready_async();
        // Needs the player's id, so it comes after going online.
        _play(back_end, network.get_user_id());
        co_await service<EconomyManager>().refresh_async();
        co_await _bring_sponsors();
        EventDetailDoor::pending_event_id = _place == FESTIVAL ? FESTIVAL_ID : CUP_ID;
        // A match needs its setup filled in first, so it has its own way to the screen.
        if (_place == MATCH)
            co_return _begin_match();
        // LIST and HOME have screens of their own. CUP and FESTIVAL share the detail page, which
        // differs by the pending id set above.
        service<NavStack>().reset(std::string(_place == HOME ? NavStack::MAIN_MENU_SCENE
                : _place == LIST                             ? EventsDoor::SCENE
                                                             : EventDetailDoor::SCENE));
    }

    /// Adds two sponsors to the cup. The scene with the cup's own page shows it without any.
    Task<> _bring_sponsors()
    {
        // The sponsors are written into the reply and not into the back end, so a later fetch of
        // the list would come without them.
        Json reply = co_await service<NetworkManager>().economy_rpc_async("rpc_events_list");
        for (Json& event : reply["events"])
            if (text_in(event, "id") == CUP_ID && _place != CUP)
                event["sponsors"] = {
                    {{"sponsor_name", "Chez Awa"}, {"tier", "PRIMARY"},
                        {"logo_url", "pictures/nameplate/id_badge_grelot.png"}, {"click_url", "https://example.com"}},
                    {{"sponsor_name", "Le Grelot"}, {"logo_url", "pictures/nameplate/id_badge_flocon.png"}}};
        service<EventManager>().apply_remote_list(reply["events"]);
        service<EventArenas>().sponsors(CUP_ID); // fetches them before the board is built
        // Leaves half a second for the pictures to arrive.
        co_await seconds(0.5);
    }

    static void _begin_match()
    {
        // Everything is set before reset() opens the match, which has to find a complete setup.
        auto& setup = service<GameSetup>();
        setup.player_count = 4;
        setup.mode = GameSetup::ONLINE;
        setup.local_seat = 0;
        setup.rules = MatchRules::tamo();
        setup.active_event_id = CUP_ID;
        service<NetworkManager>().match_id = "made up"; // otherwise, the match would count as lost
        service<NavStack>().reset(std::string(NavStack::MATCH_SCENE));
    }

    static void _play(BackEnd& back_end, const std::string& player)
    {
        auto& scores = back_end.part<EventScores>();
        const std::int64_t now = back_end.clock.unix_milliseconds();
        // Three matches for each event. Integer division gives the places 1, 1 and 2: 1 + 0 / 2, 1
        // + 1 / 2 and 1 + 2 / 2.
        for (const char* event : {CUP_ID, FESTIVAL_ID})
            for (int match = 0; match < 3; match++)
                scores.count({.id = event, .ends_at = now, .people = 1},
                    {.began_at_ms = now, .players = {{.user_id = player, .place = 1 + match / 2, .turns = 20}}},
                    player);
    }

    const Place _place;
};

}

void open_gallery_events(Tree& tree)
{
    // Returns a function that makes the visitor when the scene is opened, not when it is
    // registered. place is copied, because the function outlives this call.
    const auto build = [&tree](FairVisitor::Place place) {
        return [&tree, place] {
            tree.root().add<FairVisitor>(place);
            return std::make_unique<Control>();
        };
    };
    const auto add = [build](const char* path, FairVisitor::Place place) { scenes::add(path, build(place)); };
    // The list is added as an errand because it understands the word "event=". _moment() reads
    // that word, and the other places would follow it too.
    errand::add("scenes/test/events", "event=first_snow", "the events, on the first day of the given one",
        build(FairVisitor::LIST));
    add("scenes/test/event_cup", FairVisitor::CUP);
    add("scenes/test/event_festival", FairVisitor::FESTIVAL);
    add("scenes/test/event_home", FairVisitor::HOME);
    add("scenes/test/event_match", FairVisitor::MATCH);
    scenes::add<ArenaOverlaySponsorTest>(ArenaOverlaySponsorTest::SCENE, {.is_part = true});
}
