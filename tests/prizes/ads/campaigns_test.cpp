/*
 * Puts the house advertisements through their whole life against a pretended site: choosing a
 * campaign, limiting how often it is shown, matching it to its audience, caching its pictures and
 * reporting what was seen. Most tests publish a manifest, move the clock and then look at the
 * choice, the media folder or the requests the site received. The last test covers the guard that
 * remembers, across restarts, which films ended a run of the game.
 */
#include "game/ludo/match/game_events.h"
#include "tests/prizes/ads/cinema.h"

static constexpr std::int64_t DAY_MS = 86'400'000;

TEST_F(Cinema, ChoosesByWeightAndNeverRepeatsTheLast)
{
    publish({poster("a", {{"weight", 8}}), poster("b"), poster("c"), poster("never", {{"weight", 0}})});
    std::string last;
    std::map<std::string, int> chosen;
    for (int i = 0; i < 1000; i++) {
        const std::string next = ads->select_campaign()->campaign_id;
        EXPECT_NE(next, last);
        chosen[last = next]++;
    }
    EXPECT_EQ(chosen["never"], 0);
    // As no campaign follows itself, "a" can come up 500 times at most; more than 400 shows that
    // its weight counts.
    EXPECT_GT(chosen["a"], 400) << "nearly every second time";
    publish({poster("a")});
    // The rule against repeating gives way when there is only one campaign, or nothing could be
    // shown.
    EXPECT_EQ(ads->select_campaign()->campaign_id, "a");
    EXPECT_EQ(ads->select_campaign()->campaign_id, "a");
}

TEST_F(Cinema, RespectsDailyLimitsUnlessThePlayerAsks)
{
    tree.clock().set_unix_milliseconds(DAY_MS * 20'000 + DAY_MS / 2);
    publish({poster("a", {{"daily_cap", 1}}), poster("b")});
    ads->record_impression("a");
    EXPECT_FALSE(ads->is_available()) << "too soon after the last one";
    tree.run_for(121);
    EXPECT_EQ(ads->select_campaign()->campaign_id, "b");
    // "a" has had its one impression for today, so it cannot be fetched by name either.
    EXPECT_EQ(ads->get_campaign("a"), nullptr);
    // With the impression of "a" above, these five make six for the day. Each wait of 121 seconds
    // outlasts the pause after an impression, so that only the daily limit remains as a reason.
    for (int i = 0; i < 5; i++) {
        ads->record_impression("b");
        tree.run_for(121);
    }
    EXPECT_FALSE(ads->is_available()) << "at most six a day";
    EXPECT_FALSE(HouseAdManager::is_builtin(ads->select_campaign_for_request()));
    // One second into the next day, the count starts afresh.
    tree.clock().set_unix_milliseconds(DAY_MS * 20'001 + 1000);
    EXPECT_TRUE(ads->is_available());

    service<GameEvents>().match_context_started.emit({}, {}, 2, {}, {});
    // During a match nothing is offered, yet a request by the player himself is still answered.
    EXPECT_FALSE(ads->is_available());
    EXPECT_NE(ads->select_campaign_for_request(), nullptr);
    go("a"); // the player leaves before the end
    EXPECT_TRUE(ads->is_available());

    publish({});
    EXPECT_TRUE(HouseAdManager::is_builtin(ads->select_campaign_for_request()));
}

TEST_F(Cinema, ShowsCampaignsOnlyToTheirAudience)
{
    // The reply is in lower case and has spaces around it, but must still match a campaign for
    // "sn".
    site->files["/ads/country"] = R"({"country": " sn "})";
    tree.clock().set_unix_milliseconds(tree.clock().unix_milliseconds() + 8 * DAY_MS);
    service<NetworkManager>().online_ready.emit(true);
    step(30);
    const std::int64_t now = tree.clock().unix_seconds();
    // Each case adds fields to a plain poster and tells whether it is then seen. A start that is 5
    // seconds past is seen, one still 1000 seconds ahead is not.
    const std::pair<Json, bool> CASES[] = {{{{"countries", {"sn", "FR"}}}, true}, {{{"countries", {"FR"}}}, false},
        {{{"platforms", {"pc"}}}, true}, {{{"platforms", {"ios"}}}, false}, {{{"enabled", false}}, false},
        {{{"ends_at", now - 100}}, false}, {{{"starts_at", now + 1000}}, false}, {{{"starts_at", now - 5}}, true}};
    for (const auto& [more, is_seen] : CASES) {
        publish({poster("a", more)});
        EXPECT_EQ(ads->is_available(), is_seen) << to_text(more);
    }
    const auto banner = [&](const char* name, int weight) {
        return poster(name, {{"placement", "event_banner"}, {"event_id", "cup"}, {"weight", weight}});
    };
    publish({banner("a", 1), banner("b", 3), banner("c", 3), banner("d", 2), poster("e")});
    std::string order;
    for (const auto& campaign : ads->get_event_banner_campaigns(" cup "))
        order += campaign->campaign_id;
    // The heaviest come first, with b before c at equal weight; "e" is missing because it has no
    // banner placement. The spaces around the event's name do not matter.
    EXPECT_EQ(order, "bcda");
    EXPECT_TRUE(ads->load_cached_texture(ads->get_event_banner_campaign("cup")));
    EXPECT_TRUE(ads->get_event_banner_campaigns("").empty());
}

TEST_F(Cinema, TheCacheIsLimitedAndDeletesOnlyItsOwnFiles)
{
    user_folder().write("saves/match.json", "{}");
    user_folder().write("house_ads_media/stray.png", "x");
    std::vector<Json> campaigns;
    for (int i = 0; i < 40; i++)
        campaigns.push_back(poster("c" + std::to_string(i)));
    std::size_t most = 0;
    // The files are counted after every frame, since a cache that grew too large for a moment
    // would not show at the end.
    tree.drawn.connect([&] { most = std::max(most, media().size()); });
    site->files["/ads/manifest"] = to_text(Json(campaigns));
    for (int i = 0; i < 5; i++) {
        ads->notify_screen_opened();
        step(200);
    }
    EXPECT_EQ(media().size(), 12u);
    EXPECT_LE(most, 13u) << "including the stray file";
    EXPECT_TRUE(std::ranges::all_of(site->paths, [&](const std::string& path) {
        return !path.starts_with("/ads/media/") || site->count(path) == 1;
    })) << "each picture is downloaded once";

    // New campaigns replace the old ones gradually.
    publish({campaigns.begin() + 20, campaigns.end()});
    step(300);
    EXPECT_EQ(media().size(), 12u);
    publish({});
    EXPECT_TRUE(media().empty());
    EXPECT_TRUE(user_folder().exists("saves/match.json"));
}

TEST_F(Cinema, RefusesInvalidFiles)
{
    Json huge = poster("huge"), letter = poster("letter"), gone = poster("gone");
    // It begins like a PNG, so only a look at the rest or at its size can rule it out.
    site->files["/ads/media/huge.png"] = "\x89PNG" + std::string(5'000'000, ' ');
    site->files["/ads/media/letter.png"] = "Dear Zoe, this is a letter.";
    site->files.erase("/ads/media/gone.png");
    Json film = reel("OggS" + std::string(24, '\0') + "\x80theora" + std::string(99, '\0'));
    // The film is changed on the site after its campaign has been made.
    site->files[text_in(film, "media_url")] += "another end";
    const LogCapture unheard([](LogLevel, const std::string&) { });
    // Published three times to tell the two kinds of failure apart: one request for a file that is
    // wrong, three for one that is missing.
    for (int i = 0; i < 3; i++)
        publish({huge, letter, gone, film});
    EXPECT_TRUE(media().empty());
    EXPECT_EQ(site->count("/ads/media/letter.png"), 1) << "it will never be a picture, so it is not requested again";
    EXPECT_EQ(site->count(text_in(film, "media_url")), 1);
    EXPECT_EQ(site->count("/ads/media/gone.png"), 3) << "it may become available again";

    // An invalid reply of the site changes nothing.
    publish({poster("a")});
    site->files.erase("/ads/manifest");
    ads->refresh_async();
    step(60);
    EXPECT_TRUE(ads->get_campaign("a"));
    // Brackets that open two million times and never close must leave the known campaigns alone,
    // just as the missing manifest does.
    site->files["/ads/manifest"] = std::string(2'000'000, '[');
    ads->refresh_async();
    step(60);
    EXPECT_TRUE(ads->get_campaign("a"));
}

TEST_F(Cinema, ReportsImpressionsUntilTheyAreReceived)
{
    tree.clock().set_unix_milliseconds(DAY_MS * 20'000 + DAY_MS / 2);
    publish({poster("a")});
    const LogCapture unheard([](LogLevel, const std::string&) { });
    // Gives the days in the latest report. The search runs backwards, and the index into the paths
    // also finds the body of the same request.
    const auto told = [&] {
        step(30);
        for (std::size_t i = site->paths.size(); i-- > 0;)
            if (site->paths[i] == "/ads/telemetry")
                return dictionary_in(*parse_json(site->bodies[i]), "days");
        return Json();
    };
    // The report is sent but gets no good answer, so its numbers have to be kept for the next one.
    site->files.erase("/ads/telemetry");
    ads->record_impression("a");
    // The built-in campaign does not appear in the report below.
    ads->record_impression(std::string(HouseAdManager::BUILTIN_CAMPAIGN_ID));
    EXPECT_EQ(to_text(told()), R"({"2024-10-04":{"a":{"impressions":1,"completions":0,"clicks":0}}})");
    ads->record_completion("a");
    ads->record_watch_time("a", 3600);
    ads->record_watch_time("a", NAN);
    ads->notify_screen_opened();
    EXPECT_EQ(site->count("/ads/telemetry"), 1) << "it is too soon to try again";

    site->files["/ads/telemetry"] = "{}";
    tree.clock().set_unix_milliseconds(DAY_MS * 20'001 + DAY_MS / 2);
    ads->record_impression("a");
    EXPECT_EQ(told().size(), 2u);
    // The 3600 seconds are cut to 600, and the NAN adds nothing.
    EXPECT_EQ(int_in(told()["2024-10-04"]["a"], "watch_ms"), 600'000);
    tree.run_for(301);
    ads->notify_screen_opened();
    EXPECT_EQ(told().size(), 1u) << "the first day has been reported";
    EXPECT_EQ(ads->get_stats("a").impressions, 2);

    // Ten milliseconds before the end of day 20,002: the completion must be counted for that day,
    // and must not be lost with the numbers being sent.
    tree.clock().set_unix_milliseconds(DAY_MS * 20'003 - 10);
    ads->record_impression("a");
    ads->record_completion("a"); // while the impression is being reported, and just before midnight
    tree.run_for(301);
    ads->notify_screen_opened();
    EXPECT_EQ(int_in(told()["2024-10-06"]["a"], "completions"), 1);
    const Json state = *user_folder().read_json("house_ads_state.json");
    EXPECT_EQ(text_in(state, "device_id").size(), 36u);
    // A random UUID has 36 characters with its version, 4, at index 14.
    EXPECT_EQ(text_in(state, "device_id")[14], '4');
}

TEST(VideoGuard, SkipsFilmsThatCrashedTheGame)
{
    const FreshUserFolder folder;
    const LogCapture unheard([](LogLevel, const std::string&) { });
    // A begin() without an end() stands for a crash during the film; each new VideoGuard stands
    // for a restart and knows only what was stored.
    VideoGuard().begin("a.ogv");
    EXPECT_EQ(VideoGuard().recover(), "") << "a single crash may be a coincidence";
    // The crash has been dealt with by the first recover() and is not counted twice.
    EXPECT_EQ(VideoGuard().recover(), "");
    VideoGuard second;
    second.recover();
    second.begin("a.ogv");
    VideoGuard third;
    // The second crash with the same film puts it into quarantine, and recover() names it.
    EXPECT_EQ(third.recover(), "a.ogv");
    EXPECT_TRUE(third.is_quarantined("a.ogv"));
    third.begin("b.ogv");
    EXPECT_EQ(third.end(true), "");
    third.begin("c.ogv");
    // A film that reports failure itself is shut out at once, without a second chance.
    EXPECT_EQ(third.end(false), "c.ogv");
    VideoGuard last;
    last.recover();
    EXPECT_TRUE(last.is_quarantined("a.ogv") && last.is_quarantined("c.ogv") && !last.is_quarantined("b.ogv"));
}
