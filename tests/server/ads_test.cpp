/*
 * Puts advertisements and lists of address ranges into the player's folder and checks what the
 * back end makes of them. Each campaign is a JSON file beside its picture; the back end publishes
 * it in a manifest, serves the picture, and collects figures from the games. The tests send
 * requests as a game would and step the back end, because changes to the files are noticed with a
 * delay.
 */
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include "game/shared/campaigns/house_ad_manifest.h"
#include "game/shared/campaigns/house_ad_video_file.h"
#include "server/ads/house_ads.h"
#include "tests/server/client.h"

namespace {

/// A back end whose folder contains advertisements.
struct Town {
    // The path is taken from the player's folder right here, so the fresh folder must be declared,
    // and thus created, before this member.
    Town() : ads(folder().path_of("ads"))
    {
        ads.write("bakery.png", encode_png(Image(90, 160)));
        ads.write("bakery.json", R"({"media_url": "bakery.png", "reward_amount": 20})");
        // Created after the files are written: a campaign that exists at the start is published
        // without a step.
        direct = std::make_unique<Direct>(ServerSettings{.folder = folder().path_of("")});
    }
    static const Folder& folder() { return user_folder(); }
    Page ask(const std::string& target, const std::string& body = "")
    {
        // A request without a body becomes a GET, any other a POST.
        return page_of(direct->back_end, {body.empty() ? "GET" : "POST", target, body, "203.0.113.7"});
    }
    house_ad_manifest::Campaigns campaigns() { return house_ad_manifest::parse(ask("/ads/manifest").text); }

    const FreshUserFolder fresh;
    const Folder ads;
    std::unique_ptr<Direct> direct;
};

}

TEST(Ads, AreReadFromTheOperatorsFolder)
{
    Town town;
    ASSERT_EQ(town.campaigns().size(), 1u);
    const HouseAdCampaign bakery = town.campaigns()[0];
    // The JSON contains no id, so it comes from the file's name.
    EXPECT_EQ(bakery.campaign_id, "bakery");
    EXPECT_TRUE(bakery.media_url.starts_with("/ads/media/")) << bakery.media_url;
    EXPECT_EQ(town.ask(bakery.media_url).file, town.ads.path_of("bakery.png"));
    // The picture can't be reached by its own name, and a path can't lead out of the folder to the
    // database.
    for (const char* const other : {"/ads/media/", "/ads/media/bakery.png", "/ads/media/../ludo.db", "/ads/", "/"})
        EXPECT_EQ(town.ask(other).status, 404) << other;

    // A changed picture gets another address. Files are only published a while after their last change, as they may be
    // incomplete before.
    town.ads.write("bakery.png", encode_png(Image(160, 90)));
    town.ads.write("zoo.json", R"({"media_url": "https://example.com/zoo.webp", "reward_amount": 5})");
    // After 11 seconds the new campaign is still held back, after 21 it is listed.
    town.direct->back_end.step(11);
    EXPECT_EQ(town.campaigns().size(), 1u);
    town.direct->back_end.step(10);
    ASSERT_EQ(town.campaigns().size(), 2u);
    EXPECT_NE(town.campaigns()[0].media_url, bakery.media_url);
}

TEST(Ads, LeaveOutCampaignsThatGamesCannotShow)
{
    Town town;
    // The files "a" to "k" each have one flaw, such as a missing reward, an id that is already
    // taken, or text where another type is expected. Both letters are plain text named like media.
    // This gives 11 warnings, and only the bakery remains.
    const std::pair<const char*, const char*> FILES[] = {{"a.json", "nonsense"}, {"b.json", "[]"},
        {"c.json", R"({"media_url": "letter.png", "reward_amount": 20})"},
        {"d.json", R"({"media_url": "../ludo.db", "reward_amount": 20})"},
        {"e.json", R"({"media_url": "nothing.png", "reward_amount": 20})"},
        {"f.json", R"({"media_url": "bakery.png"})"}, {"g.json", R"({"media_url": "letter.ogv", "reward_amount": 20})"},
        {"h.json", R"({"campaign_id": "bakery", "media_url": "bakery.png", "reward_amount": 20})"},
        {"i.json", R"({"media_url": "bakery.png", "reward_amount": 20, "ends_at": "14/02/2027"})"},
        {"j.json", R"({"media_url": "bakery.png", "reward_amount": 20, "enabled": "false"})"},
        {"k.json", R"({"media_url": "bakery.png", "reward_amount": 20, "countries": "SN"})"},
        {"letter.png", "Dear Zoe,"}, {"letter.ogv", "Dear Max,"}};
    for (const auto& [name, content] : FILES)
        town.ads.write(name, content);
    std::vector<std::string> warnings;
    // Must exist before the step, as the warnings are logged while the files are read.
    const LogCapture capture([&](LogLevel, const std::string& line) { warnings.push_back(line); });
    town.direct->back_end.step(21);
    EXPECT_EQ(town.campaigns().size(), 1u);
    EXPECT_EQ(warnings.size(), 11u);
}

TEST(Ads, CountTheImpressionsOfEachDeviceOnce)
{
    Town town;
    // The first ten characters of the time are the day, which is the key of the figures.
    const std::string today = iso_time(town.direct->back_end.clock.unix_milliseconds()).substr(0, 10);
    const auto report = [&](const char* device, const Json& days) {
        return town.ask("/ads/telemetry", to_text({{"device_id", device}, {"platform", "pc"}, {"days", days}})).status;
    };
    const auto figures = [&] { return dictionary_in(town.direct->back_end.part<HouseAds>().figures(7), "bakery"); };
    EXPECT_EQ(report("a", {{today, {{"bakery", {{"impressions", 1}}}}}}), 200);
    // A report contains the totals of the day, so this one replaces the first: the device counts 3
    // impressions, not 4.
    EXPECT_EQ(report("a", {{today, {{"bakery", {{"impressions", 3}, {"watch_ms", 4000}}}}}}), 200);
    // Impossible figures don't spoil the report. The impressions are limited to 1000, the clicks
    // become 0, and the unknown campaign and both unusable days are left out.
    EXPECT_EQ(report("b",
                  {{today, {{"bakery", {{"impressions", 1e18}, {"clicks", -5}}}, {"nobody", 3}}},
                      {"1999-01-01", {{"bakery", {{"impressions", 9}}}}}, {"soon", 7}}),
        200);
    EXPECT_EQ(int_in(figures(), "devices"), 2);
    // 3 from the first device and 1000 from the second. The 9 of the old day are missing.
    EXPECT_EQ(int_in(figures(), "impressions"), 1003);
    EXPECT_EQ(int_in(figures(), "clicks"), 0);
    EXPECT_EQ(int_in(figures(), "watch_seconds"), 4);
    BackEnd& back_end = town.direct->back_end;
    back_end.step(1);
    const std::int64_t now = back_end.clock.unix_milliseconds();
    for (const std::int64_t days : {366, 0}) { // the clock runs ahead for a while
        // First 366 days ahead, then back to the real time. A report during the wrong year must
        // not make the back end drop the figures of today.
        back_end.clock.set_unix_milliseconds(now + days * 86'400'000);
        EXPECT_EQ(report("a", Json::object()), 200);
    }
    EXPECT_EQ(int_in(figures(), "devices"), 2);
    for (const char* const nonsense : {"nonsense", "[]", "{}", R"({"device_id": 3})"})
        EXPECT_EQ(town.ask("/ads/telemetry", nonsense).status, 400) << nonsense;
    int status = 200, reports = 0;
    // Each report comes from a new device, so each would need a new entry. The bound ends the loop
    // if no limit takes effect.
    for (; status == 200 && reports < 3000; reports++)
        status = report(std::to_string(reports).c_str(), {{today, {{"bakery", {{"impressions", 1}}}}}});
    EXPECT_EQ(status, 429) << "otherwise, the disk could be filled";
}

TEST(Ads, FindTheCountryOfAnAddress)
{
    user_folder().write("countries", "# ranges\n3405803776,3405804031,SN\n1.0.0.0,1.0.0.255,AU\n\nnonsense,,\n");
    user_folder().write("countries6", "2001:db8::,2001:db8::ffff,FR\n");
    CountriesByAddress countries;
    countries.read(user_folder().path_of("countries"));
    countries.read(user_folder().path_of("countries6"));
    // A missing file must leave the ranges read before in place.
    countries.read(user_folder().path_of("nothing"));
    for (const auto& [address, country] : {std::pair("203.0.113.7", "SN"), {"1.0.0.255", "AU"}, {"1.0.1.0", ""},
             {"0.0.0.1", ""}, {"2001:db8::7", "FR"}, {"2001:db9::", ""}, {"nobody", ""}})
        EXPECT_EQ(countries.country_of(address), country) << address;
}
