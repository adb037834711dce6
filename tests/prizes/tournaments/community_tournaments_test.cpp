/*
 * Checks the service behind the tournament pages, with prepared replies in place of a real back
 * end. A test sets the reply for a call by its name, starts the call and looks at both the request
 * that was recorded and the result. Several tests depend on order: when a reply is delivered,
 * whether the event list is loaded again, and what stays cached after a change of player.
 */
#include "engine/base/base64.h"
#include "engine/files/folder.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/images/edit.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "tools/gallery/prizes/tournaments/prepared_back_end.h"
#include <gtest/gtest.h>

using Tournaments = CommunityTournaments;

namespace {

struct TournamentServiceTest : testing::Test {
    TournamentServiceTest()
    {
        tree.provide_service<BackendTransport>(back_end);
        tree.start_service<Worker>(0);
        tree.start_service<EconomyManager>();
        events = &tree.start_service<EventManager>();
        tournaments = &tree.start_service<Tournaments>();
        tournaments->device_id_provider = [] { return "phone"; };
        back_end.replies["rpc_events_list"] = {{"ok", true}, {"events", {_cup()}}};
    }
    static Json _cup()
    {
        return {{"id", "cup"}, {"starts_at", 1}, {"ends_at", 2}, {"community", {{"is_member", true}}}};
    }
    /// Returns the last request, except for lists of events.
    Json asked()
    {
        // Searches from the newest call backwards. Event lists are skipped because joining and
        // founding load the list again, which would hide the request under test. Without a match,
        // the result is a JSON null.
        for (auto [name, with] : std::views::reverse(back_end.calls))
            if (name != "rpc_events_list")
                return with;
        return nullptr;
    }

    // Declared before the tree, so the folder still exists while the services are being destroyed.
    FreshUserFolder folder;
    Tree tree;
    // Belongs to the tree and is started before the constructor's body, which already needs it.
    PreparedBackEnd& back_end = tree.start_service<PreparedBackEnd>();
    EventManager* events;
    Tournaments* tournaments;
};

}

TEST_F(TournamentServiceTest, SendTheDeviceWhenJoining)
{
    back_end.replies["rpc_community_tournament_join"] = {{"ok", true}, {"event_id", "cup"}, {"entry_fee", 50}};
    // Without a delay the reply arrives at once, so no time has to pass. The request holds the
    // code alone, and below it holds the event alone; the empty value isn't sent.
    const auto by_code = tournaments->join_async("ABC234");
    EXPECT_EQ(asked(), (Json{{"code", "ABC234"}, {"device", "phone"}}));
    ASSERT_TRUE(by_code.is_done());
    EXPECT_EQ(by_code.result().entry_fee, 50);
    EXPECT_TRUE(events->get_event("cup")) << "the tournament was added to the list of events";
    const auto by_event = tournaments->join_async("", "cup");
    EXPECT_EQ(asked(), (Json{{"event_id", "cup"}, {"device", "phone"}}));
}

TEST_F(TournamentServiceTest, ANewTournamentIsListedBeforeItsPageOpens)
{
    // An older request for the list is still running. Its reply doesn't contain the new tournament.
    back_end.replies["rpc_events_list"] = {{"ok", true}, {"events", Json::array()}};
    back_end.delay = 1;
    // Starts under the old settings: it takes a second and brings an empty list. The new delay and
    // replies apply to later calls.
    const auto older = events->refresh_remote_async();
    back_end.delay = 0;
    back_end.replies["rpc_events_list"] = {{"ok", true}, {"events", {_cup()}}};
    back_end.replies["rpc_community_tournament_create"] = {{"ok", true}, {"event_id", "cup"}};
    // The empty round_minutes must be missing from the request, not sent as null or 0.
    const auto founded = tournaments->create_async({.display_name = "Coupe", .round_minutes = {}});
    EXPECT_FALSE(asked().contains("round_minutes"));
    // After 0.5 seconds the older list is still on its way, and founding must wait for it. At 1.5
    // seconds it has arrived, and a newer list with the cup has been loaded too. Ending earlier
    // would open a page for an unknown event.
    tree.run_for(0.5);
    EXPECT_FALSE(founded.is_done());
    tree.run_for(1);
    ASSERT_TRUE(founded.is_done());
    EXPECT_TRUE(events->get_event("cup"));
}

TEST_F(TournamentServiceTest, SendNothingWithoutASession)
{
    // The task must end with an error of its own, without a call that can't succeed.
    back_end.has_session = false;
    const auto left = tournaments->leave_async("cup");
    ASSERT_TRUE(left.is_done());
    EXPECT_EQ(left.result().error, "offline");
    EXPECT_TRUE(back_end.calls.empty());
}

// ---------------------------------------------------------------------------------------------------------------------

TEST(SponsorBanners, AreCroppedFromAnyPicture)
{
    struct Case {
        int width, height;
        const char* error;
        int banner_width, banner_height;
    };
    // The tall picture keeps its width and is cut to 3:1, 768 / 3 = 256. The very wide one keeps
    // its height and is cut to 5:1, 100 * 5 = 500. At 900 by 300 nothing needs cutting.
    for (const Case& c : {Case{768, 1024, "", 768, 256}, {200, 150, "banner_too_small", 0, 0},
             {1024, 100, "", 500, 100}, {900, 300, "", 900, 300}}) {
        Image photo(c.width, c.height);
        fill(photo, Color::hex("#2bd9c6"));
        const auto banner = Tournaments::prepare_sponsor_banner(encode_png(photo));
        EXPECT_EQ(banner.error, c.error) << c.width;
        EXPECT_EQ(banner.width, c.banner_width);
        EXPECT_EQ(banner.height, c.banner_height);
        EXPECT_EQ(banner.ok, banner.error.empty());
        // After an error there is no picture, which measures 0 wide like the expected value.
        EXPECT_EQ(measure_image(banner.webp).width, c.banner_width);
    }
    EXPECT_EQ(Tournaments::prepare_sponsor_banner("no picture at all").error, "unsupported_format");
}

TEST_F(TournamentServiceTest, FetchEachBannerOnce)
{
    const std::string file = encode_webp(Image(300, 100));
    back_end.replies["rpc_community_sponsor_banner"] = {{"ok", true}, {"ref", "b2"}, {"banner", to_base64(file)}};
    const auto fetch = [&](const char* ref) {
        // Gives null both for a refused banner and for one that hasn't arrived after 0.1 seconds.
        const auto fetched = tournaments->fetch_sponsor_banner_async("cup", ref);
        tree.run_for(0.1);
        return fetched.is_done() ? fetched.result() : nullptr;
    };
    // The reply is for b2. Keeping it under b1 would show the wrong sponsor, so it is neither
    // returned nor cached.
    EXPECT_FALSE(fetch("b1")) << "the sponsor has changed";
    EXPECT_FALSE(tournaments->cached_sponsor_banner("b1"));
    EXPECT_TRUE(fetch("b2"));
    // From here on, no further call may be made, which the last line checks.
    back_end.calls.clear();
    EXPECT_EQ(fetch("b2"), tournaments->cached_sponsor_banner("b2"));
    // A new player empties the cache in memory but not the files, so the next fetch works without
    // the back end.
    back_end.player_changed.emit();
    EXPECT_FALSE(tournaments->cached_sponsor_banner("b2"));
    EXPECT_TRUE(fetch("b2")) << "the picture was cached on the device";
    EXPECT_TRUE(back_end.calls.empty());
}
