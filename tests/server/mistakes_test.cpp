/*
 * Feeds short settings documents to the checker and compares its messages with the expected
 * beginnings. Each JSON sample is parsed, passed to mistakes_in and must yield either no message
 * or exactly one, which names the place by its path and proposes a correction. A limits file in
 * "name = value" form takes the other route: ServerSettings reads it, and the file then returns
 * the mistakes. A refused limit must leave the default in place.
 */
#include "server/base/settings.h"
#include "server/configuration/mistakes.h"
#include <gtest/gtest.h>

TEST(Mistakes, AreLoggedWithTheirPlaceAndACorrection)
{
    // Each faulty sample holds a single mistake, so a second message would mean that one error is
    // reported twice or that a valid neighbour is refused. The times show how units are told
    // apart: 1802563200 seconds is midnight UTC on 2027-02-14, so a field in milliseconds proposes
    // 1802563200000, and a field in seconds proposes the reverse.
    const struct {
        const char* written;
        const char* message; ///< the beginning of the message; nullptr if there is none
    } CASES[] = {
        {R"({"revision": 3, "features": {"shop": {"enabled": false, "message": "À midi"}}, "motd": {"enabled": true,
             "starts_at_ms": 0, "ends_at_ms": 1802563200000}, "events": {"weekend_cup": {"sponsors": []},
             "fete": {"starts_at": 1813449600, "ends_at": 1813622399}}})",
            nullptr},
        {R"({"motd": null, "events": {"fete": null}})", nullptr},
        {R"({"features": []})", "features is []; it must be an object, which begins with {"},
        {R"({"motd": "Bonne année !"})", R"(motd is "Bonne année !"; it must be an object)"},
        {R"({"platforms": {"pc": "1.4.0"}})", R"(platforms.pc is "1.4.0"; it must be an object)"},
        {R"({"events": {"fete": 7}})", "events.fete is 7; it must be an object"},
        {R"({"feature": {}})", "feature is unknown and ignored; known names are revision, "},
        {R"({"features": {"shops": {"enabled": false}}})",
            "features.shops is unknown and ignored; known names are quick"},
        {R"({"features": {"shop": {"enabled": "false"}}})", R"(features.shop.enabled is "false"; write true or false)"},
        {R"({"features": {"shop": false}})", R"(features.shop is false; write {"enabled": false} to switch it off)"},
        {R"({"features": {"shop": {"enable": false}}})",
            "features.shop.enable is unknown and ignored; known names are en"},
        {R"({"platforms": {"pc": {"min_version": 1.4}}})", R"(platforms.pc.min_version is 1.4; write it in quotes)"},
        {R"({"platforms": {"ios": {"download_url": "example.org"}}})", "platforms.ios.download_url is example.org; it"},
        {R"({"motd": {"enabled": 1}})", "motd.enabled is 1; write true or false, without quotes"},
        {R"({"motd": {"starts_at_ms": 1802563200}})", "motd.starts_at_ms is 1802563200; write 1802563200000"},
        {R"({"events": {"fete": {"starts_at": "2027-02-14"}}})",
            R"(events.fete.starts_at is "2027-02-14"; write 1802563200)"},
        {R"({"events": {"fete": {"ends_at": 1802563200000}}})",
            "events.fete.ends_at is 1802563200000; write 1802563200"},
        {R"({"events": {"fete": {"ends_at": "14/02/2027"}}})",
            R"(events.fete.ends_at is "14/02/2027", which is not a valid time; write seconds since 1970)"},
        {R"({"events": {"fete": {"starts_at": 1813622399, "ends_at": 1813449600}}})",
            "events.fete.ends_at is before starts_at"},
        {R"({"events": {"fete": {"points_per_win": "3"}}})",
            R"(events.fete.points_per_win is "3"; write a number, without quotes)"},
        {R"({"events": {"fete": {"rewards": [{"tier_id": "10", "points_required": 10, "kind": "COINS", "amount": 30},
             {"tier_id": "20", "points_requird": 20}]}}})",
            "events.fete.rewards[1].points_requird is unknown and ignored; known names are tier_id, "},
        {R"({"events": {"fete": {"rank_rewards": [{"rank_from": 1, "reward": {"gems": "30"}}]}}})",
            R"(events.fete.rank_rewards.reward.gems is "30"; write a number)"},
    };
    for (const auto& [written, message] : CASES) {
        const auto mistakes = mistakes_in(*parse_json(written));
        // This has to be an ASSERT, because the next check reads mistakes[0], which doesn't exist
        // in an empty list.
        ASSERT_EQ(mistakes.size(), message ? 1u : 0u) << written;
        if (message)
            EXPECT_TRUE(mistakes[0].starts_with(message)) << mistakes[0];
    }
    // The bare word stands after the first line break, so the message must count lines from one.
    EXPECT_TRUE(why_no_json("{\n\"shop\": no\n}").starts_with("parse error at line 2"));
    // An array is valid JSON but can't hold named settings, so a reason is needed here too.
    EXPECT_NE(why_no_json("[]"), "");
}

TEST(Mistakes, InALimitChangeNothingElse)
{
    ServerSettings settings;
    LimitsFile file(
        "[limits]\n# many\nmost_lines = 50.000\nmost_connections: 9\nmost_bytes = 4096 # 4 KiB\nkey = 1234\n"
        "sign_ins_at_once = 1e9\r\nmost_line = 7\nsign_ins_a_second = 0.125");
    settings.read(file);
    EXPECT_EQ(settings.most_lines, ServerSettings().most_lines); // not 50
    EXPECT_EQ(settings.most_bytes, ServerSettings().most_bytes);
    EXPECT_EQ(settings.key, "1234"); // otherwise, everybody would have access
    EXPECT_EQ(settings.sign_ins.at_once, 1e9);
    EXPECT_EQ(settings.sign_ins.a_second, 0.125);
    const auto mistakes = file.mistakes();
    ASSERT_EQ(mistakes.size(), 4u);
    EXPECT_EQ(mistakes[0], "line 4 is ignored, as it is not \"name = value\"");
    EXPECT_TRUE(mistakes[1].starts_with("most_lines is 50.000, which is ignored; write only a number")) << mistakes[1];
    EXPECT_TRUE(mistakes[3].starts_with("most_line is unknown and ignored")) << mistakes[3];
}
