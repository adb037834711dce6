/*
 * Checks that club links can be written and read back: the tag and the recruit code are found in
 * pasted text, links are built from loosely spelled parts, and an invitation made by ClubManager
 * can be read by the same functions. The web host is static and outlives a test, so tests that
 * depend on it set it themselves.
 */
#include "game/community/clubs/club_link.h"
#include "game/community/clubs/club_manager.h"
#include "game/connections/invitations/invite_link.h"
#include <gtest/gtest.h>

TEST(ClubLink, IsFoundInPastedText)
{
    InviteLink::web_host = "ludo.example";
    // Letter case does not matter and escapes are decoded, so R=%41B2C3 gives AB2C3. A tag in the
    // path wins over the parameter c. A space ends the link: "r=ab-c2 3" leaves only ABC2, which
    // is too short for a code.
    static constexpr std::tuple<const char*, const char*, const char*> TEXTS[] = {
        {"https://ludo.example/club/?c=lion&r=ab2c3", "LION", "AB2C3"},
        {"Viens ! HTTPS://WWW.LUDO.EXAMPLE/CLUB/?R=%41B2C3&C=LION vite", "LION", "AB2C3"},
        {"https://ludo.example/club/LION", "LION", ""},
        {"https://ludo.example/club/LION?c=L1", "LION", ""},
        {"https://ludo.example/club/?c=L1&c=LION", "", ""}, // the first one counts
        {"https://ludo.example/club/?c=LION.", "", ""},
        {"https://ludo.example/club/?c=LION&r=AB2C3.", "LION", "AB2C3"},
        {"tamoludo://club/LION?r=ab-c2 3", "LION", ""},
        {"tamoludo://club/LION?r=ab-c23#top", "LION", "ABC23"},
        {"tamoludo://club", "", ""},
        {"tamoludo://join/LION", "", ""},
        {"https://evil.example/club/?c=LION", "", ""},
        {"LION", "", ""},
        {"", "", ""},
    };
    for (const auto& [text, tag, code] : TEXTS) {
        EXPECT_EQ(ClubLink::extract_tag(text), tag) << text;
        EXPECT_EQ(ClubLink::extract_ref(text), code) << text;
    }
    // A link without a tag still counts as a club link, although extract_tag() finds nothing in
    // it.
    EXPECT_TRUE(ClubLink::looks_like_link("tamoludo://club"));
    EXPECT_FALSE(ClubLink::looks_like_link("tamoludo://join/LION"));

    // An unusable code is left out and the link still works, whereas an unusable tag, as in "li
    // on" below, gives no link at all.
    EXPECT_EQ(ClubLink::web_url(" lion ", "nothing"), "https://ludo.example/club/?c=LION");
    EXPECT_EQ(ClubLink::app_url("lion", "abc23"), "tamoludo://club/LION?r=ABC23");
    EXPECT_EQ(ClubLink::app_url("li on"), "");
}

TEST(ClubLink, AcceptsCodesInAnySpelling)
{
    // Separators are dropped before the five characters are counted. ABCO2 has the right length
    // but is refused for its O, which is not read as a zero.
    static constexpr std::pair<const char*, const char*> CODES[] = {
        {"ab-c2.3", "ABC23"},
        {" a b c\t2_3 ", "ABC23"},
        {"Mon code : ABC23", "ABC23"}, // the text in front of the code was copied, too
        {"Entre ce code : ABC23", ""}, // too much other text
        {"ABCO2", ""},
        {"ABC2", ""},
        {"é", ""},
    };
    for (const auto& [text, code] : CODES)
        EXPECT_EQ(ClubLink::normalize_ref(text), code) << text;
}

TEST(ClubLink, IsPartOfInvitations)
{
    ClubRecord club;
    EXPECT_EQ(ClubManager::share_text(club), "");
    club.tag = "LION";
    for (const char* host : {"ludo.example", ""}) { // "" if the game has not been published yet
        InviteLink::web_host = host;
        club.recruit_code = "abc-23";
        const std::string text = ClubManager::share_text(club);
        EXPECT_EQ(ClubLink::extract_tag(text), "LION");
        EXPECT_EQ(ClubLink::extract_ref(text), "ABC23");
        EXPECT_NE(text.find("« LION » [LION]"), text.npos);
        // With an unusable code, the text ends by telling the reader to search for the tag, with
        // or without a web host.
        club.recruit_code = "ABC2O";
        EXPECT_TRUE(ClubManager::share_text(club).ends_with("\nOu cherche le tag LION dans « Clubs ».")) << text;
    }
}
