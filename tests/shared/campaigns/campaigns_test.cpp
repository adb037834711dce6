/*
 * Checks how house ad campaigns, their lists, their films and their configuration are read and
 * judged. The campaign tests start from one valid JSON entry and replace a few of its fields, so
 * that a fault can only come from the change. Lists go from parse, which yields campaigns, to
 * validate, which yields messages, and to accepted, which keeps the usable ones. The tests of
 * films and folder names work with short made-up bytes, addresses and names instead of real media.
 */
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "game/shared/campaigns/house_ad_config.h"
#include "game/shared/campaigns/house_ad_manifest.h"
#include "game/shared/campaigns/house_ad_video_file.h"
#include <gtest/gtest.h>

// It has the form of a SHA-256 hash, which is 64 hexadecimal digits. A letter is used because
// upper() must change it for the test of capitals below.
static const std::string PRINT(64, 'a');

/// Returns a campaign that is valid except for `changes`.
static HouseAdCampaign _campaign(const Json& changes)
{
    Json entry{{"campaign_id", "bakery"}, {"media_url", "https://example.com/a.png"}, {"reward_amount", 20}};
    // Fields in `changes` replace those of the valid entry or are added to it, so
    // {"reward_amount": 0} leaves the name and the address valid.
    entry.update(changes);
    return HouseAdCampaign::from_dict(entry);
}

TEST(Campaigns, ExplainWhatIsWrong)
{
    // Each faulty row must cause exactly one message. A row therefore also sets the fields that
    // would cause a second one: the valid banner has an event_id, and the unknown exclusivity
    // comes with a sector.
    const struct {
        Json changes;
        const char* fault; ///< a part of the only message; nullptr if the campaign is valid
    } CASES[] = {
        {Json::object(), nullptr},
        {{{"campaign_id", " "}}, "campaign_id vide"},
        {{{"campaign_id", 12}}, nullptr},
        {{{"media_type", "Image"}}, "media_type inconnu 'Image'"},
        {{{"media_url", " "}}, "media_url vide"},
        {{{"media_type", "video"}}, "empreinte SHA-256"},
        {{{"media_type", "video"}, {"media_url", "https://example.com/" + PRINT + ".ogv?a#b"}}, nullptr},
        {{{"media_orientation", " Portrait "}}, nullptr},
        {{{"media_orientation", "round"}}, "media_orientation inconnue"},
        {{{"placement", " Event_Banner "}, {"event_id", "cup"}, {"reward_amount", 0}}, nullptr},
        {{{"placement", "event_banner"}}, "sans event_id"},
        {{{"placement", "nowhere"}}, "placement inconnu"},
        {{{"reward_type", "gems"}}, "non autorisé"},
        {{{"reward_amount", 0}}, "reward_amount doit être > 0 (obtenu 0)"},
        {{{"min_watch_seconds", -1}}, "min_watch_seconds"},
        {{{"weight", -1}}, "weight"},
        {{{"daily_cap", -1}}, "daily_cap"},
        {{{"platforms", {"PC", "toaster"}}}, "plateforme inconnue 'toaster'"},
        {{{"platforms", "pc"}}, nullptr},
        {{{"starts_at", 20}, {"ends_at", 10}}, "fenêtre inversée (ends_at 10 < starts_at 20)"},
        {{{"starts_at", -5}}, "négatifs"},
        {{{"sector", "guns"}}, "secteur inconnu"},
        {{{"exclusivity", "total"}}, "rien à garantir"},
        {{{"exclusivity", ""}}, nullptr},
        {{{"exclusivity", "some"}, {"sector", "boisson"}}, "exclusivity inconnue"},
    };
    for (const auto& [changes, fault] : CASES) {
        const auto faults = _campaign(changes).validate();
        // This has to be an ASSERT, because the next check reads faults[0], which doesn't exist if
        // the list is empty.
        ASSERT_EQ(faults.size(), fault ? 1u : 0u) << to_text(changes);
        if (fault)
            EXPECT_NE(faults[0].find(fault), std::string::npos) << faults[0];
    }
    const auto faults = _campaign({{"reward_amount", 0}}).validate(HouseAdCampaign::LogLanguage::ENGLISH);
    EXPECT_EQ(faults, std::vector<std::string>{"reward_amount must be greater than 0, but is 0"});
}

TEST(Campaigns, RunDuringTheirPeriod)
{
    // Dates count as UTC: 2027-02-14 is day 20863 since 1970, and 20863 * 86400 = 1802563200. With
    // 18:30, 66600 seconds are added. Fractions are cut off, and whatever can't be read becomes 0.
    const struct {
        Json written;
        std::int64_t seconds;
    } CASES[] = {{1'800'000'000, 1'800'000'000}, {1.9, 1}, {" +77 ", 77}, {"2027-02-14", 1'802'563'200},
        {"2027-02-14 18:30:00", 1'802'629'800}, {"2027-02-14T18:30:00.5Z", 1'802'629'800},
        {"2027-02-14 18:30", 1'802'629'800}, {"soon", 0}, {"", 0}, {true, 0}, {nullptr, 0}};
    for (const auto& [written, seconds] : CASES)
        EXPECT_EQ(_campaign({{"starts_at", written}}).starts_at, seconds) << to_text(written);
    const auto campaign = _campaign({{"starts_at", 100}, {"ends_at", 200}});
    // Both ends belong to the period. The first pair is spelled out because the type of the list
    // is deduced from it; the others are converted to it.
    for (const auto& [now, is_in] : {std::pair(99, false), {100, true}, {200, true}, {201, false}})
        EXPECT_EQ(campaign.is_in_window(now), is_in) << now;
}

TEST(Campaigns, AreReadFromAnyListWithoutDuplicates)
{
    for (const char* const nothing : {"", "  ", "[]", "{}", "{\"campaigns\": 3}", "12", "nonsense", "[1, \"a\"]"})
        EXPECT_TRUE(house_ad_manifest::parse(nothing).empty()) << nothing;
    const std::string good =
                          R"({"campaign_id": "a", "media_url": "https://b/c.png", "reward_amount": 20, "weight": 7})",
                      bad = R"({"campaign_id": "a"})";
    // The list has four entries, but the 3 is no object and is skipped. The remaining three share
    // the name "a", and the last two only differ in their weight.
    const auto campaigns = house_ad_manifest::parse(
        "{\"version\": 1, \"campaigns\": [" + bad + ", 3, " + good + ", " + replaced(good, "7", "8") + "]}");
    EXPECT_EQ(campaigns.size(), 3u);
    EXPECT_EQ(house_ad_manifest::validate(campaigns).size(), 4u); // two faults of the first one, and a duplicate name
    // The invalid campaign doesn't reserve its name, so the first valid one is kept. The weight of
    // 7 shows that its duplicate, which has 8, was dropped.
    const auto accepted = house_ad_manifest::accepted(campaigns);
    ASSERT_EQ(accepted.size(), 1u);
    EXPECT_EQ(accepted[0].weight, 7);
}

TEST(Campaigns, SurviveInvalidLists)
{
    // The undamaged list already has awkward values: a name of two bytes that damage can split
    // into invalid UTF-8, a date beyond 64 bits and a fractional weight.
    const std::string list =
        R"({"campaigns": [{"campaign_id": "é", "media_url": "/ads/media/x.png", "reward_amount": 20,
        "platforms": ["pc"], "starts_at": "2027-02-14", "ends_at": 1e99, "weight": 2.5, "sector": "boisson"}]})";
    // The fixed seed gives the same damaged lists in each run, so that a failure can be repeated.
    Random random(3);
    for (int i = 0; i < 20'000; i++) {
        std::string spoilt = list;
        for (int changes = random.between(1, 6); changes > 0; changes--) {
            // The text never gets shorter, as bytes are only inserted or overwritten. So its size
            // is never 0 here.
            const std::size_t place = random.below(std::uint32_t(spoilt.size()));
            // One change in three inserts up to 39 bytes of the original list, which can repeat
            // fields or nest objects. The others overwrite one byte with one of 12 characters that
            // matter in JSON.
            if (random.below(3) == 0)
                spoilt.insert(place, list.substr(random.below(std::uint32_t(list.size())), random.below(40)));
            else
                spoilt[place] = "{}[]\",:0-9e."[random.below(12)];
        }
        // No result is compared. The test fails if one of the three steps crashes or throws.
        house_ad_manifest::validate(house_ad_manifest::accepted(house_ad_manifest::parse(spoilt)));
    }
    // A parser that calls itself for each bracket would run out of stack here.
    EXPECT_TRUE(house_ad_manifest::parse(std::string(1'000'000, '[')).empty());
}

TEST(Campaigns, CheckTheFormatAndHashOfFilms)
{
    // The signature of Theora follows after 4 + 24 = 28 bytes, and the whole head has 28 + 7 + 7 =
    // 42 bytes. With 41 bytes it is already too short.
    std::string head = "OggS" + std::string(24, '\0') + "\x80theora" + std::string(7, '\0');
    EXPECT_TRUE(HouseAdVideoFile::looks_like_ogg_theora(head));
    EXPECT_FALSE(HouseAdVideoFile::looks_like_ogg_theora(head.substr(0, 41)));
    // insert() changes `head` itself, so this check has to come last. It moves the signature back
    // by 1024 bytes, where it must not be accepted.
    EXPECT_FALSE(HouseAdVideoFile::looks_like_ogg_theora(head.insert(28, std::string(1024, '\0'))));

    const std::string capitals = upper(PRINT);
    // The hash is the file name before any query or fragment. Spaces around the address and
    // capitals are accepted, but the result is in small letters.
    for (const std::string& address : {"https://a/" + PRINT + ".ogv", " https://a/" + capitals + ".OGV?x=/b#c ",
             "https://a/" + PRINT + ".ogv#t=3", PRINT + ".ogv"}) {
        EXPECT_EQ(HouseAdVideoFile::pinned_hash_of_url(address), PRINT) << address;
        EXPECT_TRUE(HouseAdVideoFile::is_video_url(address)) << address;
    }
    // In turn: 65 digits instead of 64, another file type, a letter that is no hexadecimal digit,
    // and a hash that is only in the query.
    for (const std::string& address : {"https://a/b" + PRINT + ".ogv", "https://a/" + PRINT + ".mp4",
             "https://a/g" + PRINT.substr(1) + ".ogv", std::string("https://a/?") + PRINT + ".ogv"})
        EXPECT_EQ(HouseAdVideoFile::pinned_hash_of_url(address), "") << address;

    user_folder().write("letter", "abc");
    const auto letter = user_folder().path_of("letter");
    // This is the SHA-256 hash of "abc". Capitals match as well, but a hash that lacks a digit, an
    // empty one or a missing file doesn't.
    const std::string hash = "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad";
    EXPECT_TRUE(HouseAdVideoFile::file_matches_hash(letter, upper(hash)));
    EXPECT_FALSE(HouseAdVideoFile::file_matches_hash(letter, hash.substr(1)));
    EXPECT_FALSE(HouseAdVideoFile::file_matches_hash(letter, ""));
    EXPECT_FALSE(HouseAdVideoFile::file_matches_hash(letter.parent_path() / "nothing", hash));
}

TEST(Campaigns, CannotReadOtherFolders)
{
    // As a folder name, each of these is blank, leads out of the cache folder or contains a
    // separator. Each causes one message, and mend_names() then puts the default name in its
    // place.
    for (const char* const name : {"", "  ", ".", "..", "../saves", "a/b", "a\\b", "/tmp"}) {
        HouseAdConfig config;
        config.media_cache_dirname = name;
        EXPECT_EQ(config.validate().size(), 1u) << name;
        config.mend_names();
        EXPECT_EQ(config.media_cache_dirname, "house_ads_media") << name;
    }
    EXPECT_TRUE(HouseAdConfig::load().validate().empty());
    EXPECT_FALSE(HouseAdConfig().is_configured());
    EXPECT_TRUE(HouseAdConfig::load().is_configured());
}
