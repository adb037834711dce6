/*
 * Checks what the game does with the configuration and the live statistics that its back end
 * sends, including damaged, outdated and missing data. `ConfiguredGame` lets a test write the back
 * end's configuration file and run the shared clock until it is noticed. Some tests skip the
 * network and hand documents straight to `RemoteConfig` or `LiveStats`. A restart is simulated by
 * freeing the service and starting a new one over the same user folder.
 */
#include "game/connections/online/live_stats.h"
#include "game/connections/online/remote_config.h"
#include "server/configuration/configuration.h"
#include "tests/connections/online/online_game.h"

namespace {

/// A game whose back end has a folder.
struct ConfiguredGame : OnlineGame {
    // The base class is initialized first, so the path is taken from `folder` before the folder is
    // moved into `back_end`.
    explicit ConfiguredGame(Folder folder) : OnlineGame({.folder = folder.path_of("")}), back_end(std::move(folder))
    {
        tree.provide_service<BackendTransport>(*manager);
        config = &tree.start_service<RemoteConfig>();
    }
    // Replaces the configuration file, then lets three seconds pass for the game and the back end
    // alike, so that the new text has been read on return.
    void publish(std::string_view text)
    {
        back_end.write("configuration.json", text);
        tree.run_for(3);
    }
    const Folder back_end;
    RemoteConfig* config;
};

}

TEST(RemoteConfig, FollowsTheBackEnd)
{
    const FreshUserFolder folder;
    // The argument is evaluated before the game creates its own fresh folder. The back end thus
    // gets the outer folder, apart from the files the game saves.
    ConfiguredGame game(user_folder());
    // Nothing has been loaded yet, and a feature counts as enabled until a configuration says
    // otherwise.
    EXPECT_TRUE(game.config->is_enabled("shop"));
    game.publish(R"({"revision": 7, "features": {"shop": {"enabled": false, "message": " "}}})");
    game.done(game.manager->ensure_online_ready_async());
    game.tree.run_for(1);
    EXPECT_EQ(game.config->get_revision(), 7);
    EXPECT_FALSE(game.config->is_enabled("shop"));
    // A message of blanks counts as none, so the shop's own default text is shown. A feature
    // without such a text gets the general one.
    EXPECT_EQ(game.config->disabled_message("shop"), "La boutique est momentanément fermée. Reviens un peu plus tard.");
    EXPECT_EQ(game.config->disabled_message("else"), "Cette fonction est momentanément indisponible.");

    // A refusal takes effect immediately, and makes the game load the configuration again.
    EXPECT_EQ(game.config->note_server_refusal({{"feature", "ranked"}, {"message", "Pause"}}), "Pause");
    EXPECT_FALSE(game.config->is_enabled("ranked"));
    game.tree.run_for(1);
    // The published file doesn't mention this feature, so loading it again lifts the refusal.
    EXPECT_TRUE(game.config->is_enabled("ranked"));
    // A damaged file changes nothing.
    game.publish("{\"features\":");
    EXPECT_NE(game.network.back_end().part<Configuration>().why_off("shop"), nullptr);
    // Without the file, the defaults apply again.
    game.back_end.remove("configuration.json");
    game.tree.run_for(5);
    EXPECT_EQ(game.network.back_end().part<Configuration>().why_off("shop"), nullptr);
}

TEST(RemoteConfig, ComparesVersions)
{
    // Parts are compared as numbers, so 1.10 comes after 1.9, and absent parts count as zero. An
    // empty version comes before 0.1.
    for (const auto& [a, b, order] :
        {std::tuple("1.2", "1.2.0", 0), {"1.10", "1.9", 1}, {"1.2-beta", "1.3", -1}, {"", "0.1", -1}})
        EXPECT_EQ(RemoteConfig::compare_versions(a, b), order) << a << " " << b;
    const FreshUserFolder folder;
    ConfiguredGame game(user_folder());
    game.config->apply_config({{"platforms", {{"pc", {{"min_version", "1.4"}, {"recommended_version", "1.5"}}}}}});
    // Version 1.3.9 is below the minimum of 1.4. Version 1.4 meets it but is below the recommended
    // 1.5. An unknown version asks for no update, although the comparison alone would rank it
    // lowest.
    for (const auto& [version, state] :
        {std::pair("1.3.9", RemoteConfig::UpdateState::REQUIRED), {"1.4", RemoteConfig::UpdateState::RECOMMENDED},
            {"1.5", RemoteConfig::UpdateState::OK}, {"", RemoteConfig::UpdateState::OK}}) {
        game.config->set_overrides_for_tests("pc", version);
        EXPECT_EQ(game.config->update_status().state, state) << version;
    }
}

TEST(RemoteConfig, ShowsTheMessageOfTheDayUntilItIsDismissed)
{
    const FreshUserFolder folder;
    ConfiguredGame game(user_folder());
    // By the device's clock the message begins in an hour. By the server's time, two hours ahead,
    // it is halfway through its two hours.
    const std::int64_t now = game.tree.clock().unix_milliseconds(), hour = 3600 * 1000;
    // The device's clock is two hours slow.
    const Json document = {{"serverTimeMs", now + 2 * hour},
        {"motd",
            {{"enabled", true}, {"title", "Tournoi"}, {"starts_at_ms", now + hour}, {"ends_at_ms", now + 3 * hour}}}};
    game.config->apply_config(document);
    EXPECT_EQ(text_in(game.config->current_motd(), "title"), "Tournoi");
    game.config->dismiss_motd();
    EXPECT_TRUE(game.config->current_motd().empty());
    // The new service has received no document, so both the configuration and the dismissal must
    // have been saved.
    game.config->queue_free();
    game.config = &game.tree.start_service<RemoteConfig>();
    EXPECT_TRUE(game.config->has_config());
    EXPECT_TRUE(game.config->current_motd().empty());
    Json changed = document;
    // A dismissal applies to the message that was shown. Another title makes it a new message.
    changed["motd"]["title"] = "Grand tournoi";
    game.config->apply_config(changed);
    EXPECT_FALSE(game.config->current_motd().empty());
    // The device now shows one hour later, which with the two hours of difference is exactly the
    // end. The end itself no longer belongs to the period.
    game.tree.clock().set_unix_milliseconds(now + hour);
    EXPECT_TRUE(game.config->current_motd().empty());
}

TEST(RemoteConfig, SurvivesAnInvalidFile)
{
    const FreshUserFolder folder;
    ConfiguredGame game(user_folder());
    // The features are a list where an object is expected. The game exists by now, so this is its
    // own folder, which the restarted service reads.
    user_folder().write("remote_config.json", R"({"config": {"features": ["shop"]}})");
    game.config->queue_free();
    game.config = &game.tree.start_service<RemoteConfig>();
    EXPECT_TRUE(game.config->is_enabled("shop"));
    // A refusal must be noted even though the loaded features have the wrong shape.
    EXPECT_EQ(game.config->note_server_refusal({{"feature", "shop"}, {"message", "Pause"}}), "Pause");
}

TEST(LiveStats, AreReadAndDescribed)
{
    // Event "b" is dropped because nobody takes part, although it asks to be shown. The feed's
    // only entry has nothing but a name, and the feed ends up hidden.
    const LiveRecord record = LiveStats::parse({{"ok", true}, {"online", {{"show", true}, {"count", 12.0}}},
        {"events",
            {{{"id", "a"}, {"show", true}, {"participants", 3}}, {{"id", "b"}, {"show", true}, {"participants", 0}}}},
        {"feed", {{"show", true}, {"entries", {{{"name", "Zoé"}}}}}}});
    EXPECT_EQ(record.online.count, 12);
    EXPECT_EQ(record.events.size(), 1u);
    EXPECT_FALSE(record.feed.show);
    EXPECT_FALSE(LiveStats::parse({{"ok", true}, {"online", {{"show", true}, {"count", 0}}}}).online.show);
    EXPECT_EQ(LiveStats::online_text(15000, true), "15\u00a0000+ en ligne");
    // Groups of three are counted from the right without the sign. The spaces between them don't
    // break, so a number stays on one line.
    EXPECT_EQ(LiveStats::format_count(-1234567), "-1\u00a0234\u00a0567");
    // Times are rounded down: 3599 seconds are 59 full minutes, and the next second makes an hour.
    for (const auto& [seconds, text] :
        {std::pair(59, "à l'instant"), {60, "il y a 1 min"}, {3599, "il y a 59 min"}, {3600, "il y a 1 h"}})
        EXPECT_EQ(LiveStats::ago_text(seconds), text);
    EXPECT_EQ(LiveStats::feed_line({"", 0}), "Un joueur a gagné · à l'instant");
}

TEST(LiveStats, AreFetchedOnceForAllScreensAndExpire)
{
    OnlineGame game;
    game.tree.provide_service<BackendTransport>(*game.manager);
    game.tree.start_service<LiveStats>();
    game.done(game.manager->ensure_online_ready_async());
    // Connecting has made requests of its own, which must not be counted below.
    game.requests.clear();
    auto& screen = game.tree.root().add<Node>();
    auto& first = screen.add<LiveStatsPoller>();
    screen.add<LiveStatsPoller>();
    LiveRecord shown;
    first.updated.connect([&](const LiveRecord& record) { shown = record; });
    game.tree.run_for(5);
    EXPECT_EQ(game.requests.size(), 1u);
    EXPECT_TRUE(shown.ok);
    game.network.set_cut(true);
    // A record outlives a short interruption: after 85 seconds it is still shown, and after 60
    // more it has expired.
    game.tree.run_for(85);
    EXPECT_TRUE(shown.ok);
    for (int i = 0; i < 60; i++)
        game.tree.step(1);
    EXPECT_FALSE(shown.ok);
}
