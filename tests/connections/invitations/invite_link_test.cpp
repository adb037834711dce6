/*
 * Checks how a room's code is found in whatever a player pastes, and how links with a code are
 * written. Both directions are joined by reading the shared text back. The host of web links is a
 * static setting that the first test changes on its way, so the order of its checks matters. The
 * second test feeds random bytes to the reader.
 */
#include "engine/base/random.h"
#include "game/connections/invitations/invite_link.h"
#include <gtest/gtest.h>

TEST(InviteLink, IsFoundInPastedText)
{
    InviteLink::web_host = "ludo.example";
    static constexpr std::pair<const char*, const char*> TEXTS[] = {
        {" abc234\n", "ABC234"},
        {"abc 234", "ABC234"}, // as the room's screen shows it
        {"ABC-234", "ABC234"},
        {"ABC23", ""},
        {"ABCDEO", ""}, // codes contain no O
        {"tamoludo://join/abc234", "ABC234"},
        {"Viens ! HTTPS://www.Ludo.Example/join/?x=1&C=%61bc234#top vite", "ABC234"},
        {"http://ludo.example/join/ABC234/", "ABC234"},
        {"http://ludo.example/join?c=nothing&d=ABC234", ""},
        {"https://ludo.example/join/?c=ABC234.", ""}, // a seventh character
        {"https://ludo.example.evil.org/join/?c=ABC234", ""},
        {"https://ludoxexample/join/?c=ABC234", ""},
        {"https://ludo.example/shop/?c=ABC234", ""},
        {"https://evil.org/?to=https://ludo.example/join/?c=%41BC23%34", "ABC234"}, // the first of our links
        {"tamoludo://join/?c=%", ""},
        {"tamoludo://", ""},
        {"tamoludo://join/ABC234\x01", ""},
        {"", ""},
    };
    for (const auto& [text, code] : TEXTS)
        EXPECT_EQ(InviteLink::extract_code(text), code) << text;
    EXPECT_FALSE(InviteLink::looks_like_link("ABC234"));

    EXPECT_EQ(InviteLink::extract_code(InviteLink::share_text(" abc234 ")), "ABC234");
    EXPECT_EQ(InviteLink::web_url("abc234"), "https://ludo.example/join/?c=ABC234");
    EXPECT_EQ(InviteLink::share_text("ABC23O"), "");
    // A server's name becomes the host of the links. An address with a port or an empty name gives
    // no web link, and replaces the host chosen before.
    for (const auto& [server, link] : {std::pair("ludo.friends.example", "https://ludo.friends.example/join/?c=ABC234"),
             {"127.0.0.1:7350", ""}, {"", ""}}) {
        InviteLink::choose_web_host(server); // the game has not been published yet
        EXPECT_EQ(InviteLink::web_url("ABC234"), link) << server;
    }
    // Even without a web host, the shared text must contain something that leads to the room.
    EXPECT_EQ(InviteLink::extract_code(InviteLink::share_text("ABC234")), "ABC234");
    // An empty host in the link must not match the empty setting.
    EXPECT_FALSE(InviteLink::looks_like_link("https:///join/?c=ABC234"));
}

TEST(InviteLink, SurvivesInvalidLinks)
{
    // The fixed seed gives the same texts in each run, so a failure can be repeated.
    Random random(7);
    for (int i = 0; i < 10'000; i++) {
        std::string text = "tamoludo://";
        for (int length = random.between(0, 30); length > 0; length--)
            text += char(random.between(0, 255));
        const std::string code = InviteLink::extract_code(text);
        EXPECT_TRUE(code.empty() || InviteLink::is_valid_code(code));
    }
    EXPECT_EQ(InviteLink::extract_code(std::string(1'000'000, '%') + " tamoludo://join/ABC234"), "ABC234");
}
