/*
 * Checks the web pages that open the game from an invitation. Each test passes a request straight
 * to the page builder and looks at the status, text or file it gives back. The first test follows
 * links for matches, clubs and tournaments, including malformed ones, and the second shows when
 * the page of a club may reveal its name.
 */
#include "server/base/pages.h"
#include "server/clubs/clubs.h"
#include "tests/server/client.h"
#include <gtest/gtest.h>

static bool _has(const Page& page, std::string_view text)
{
    return page.text.find(text) != std::string::npos;
}

TEST(Welcome, ThePageOpensTheGameWithTheInvitation)
{
    Direct direct;
    const auto shown = [&](const std::string& target, const std::string& languages = "") {
        return page_of(direct.back_end,
            {.method = "GET", .target = target, .body = "", .site = "https://ludo.example", .languages = languages});
    };
    // Codes work as a parameter or as part of the path, and come out in capitals: abc234 becomes
    // ABC234. Unrelated parameters are skipped. A malformed r is dropped while the link to the
    // club stays.
    constexpr std::pair<const char*, const char*> LINKS[] = {
        {"/join/?c=ABC234", "tamoludo://join/ABC234"},
        {"/join?fbclid=1&c=abc234", "tamoludo://join/ABC234"},
        {"/join/abc234/", "tamoludo://join/ABC234"},
        {"/club/?c=lion&r=abc23", "tamoludo://club/LION?r=ABC23"},
        {"/club/LION?r=%22%3E%3Cb%3E", "tamoludo://club/LION"},
        {"/tournoi/?c=ABC234", "tamoludo://tournoi/ABC234"},
    };
    for (const auto& [target, link] : LINKS) {
        const Page page = shown(target);
        EXPECT_EQ(page.status, 200) << target;
        EXPECT_TRUE(_has(page, fmt::format("href=\"{}\"", link))) << target;
        EXPECT_TRUE(_has(page, "\"https://ludo.example/welcome/board.jpg\"")) << "messengers need the whole address";
    }
    // A known kind of page with a missing or malformed code gives 400 and no link into the game.
    // ABC23 is one character short, and ABC23O differs from a valid code just by its letter O.
    for (const char* target :
        {"/join/", "/join/?c=ABC23", "/join/?c=\"><script>", "/club/?c=1234", "/tournoi/ABC23O"}) {
        EXPECT_EQ(shown(target).status, 400) << target;
        EXPECT_FALSE(_has(shown(target), "tamoludo://")) << target;
    }
    // The code in it is valid, so the length alone causes the 404.
    const std::string too_long = "/join/ABC234?" + std::string(1000, '&');
    for (const char* target : {"/", "/joins/ABC234", "/welcome/", "/welcome/../../server.cfg", too_long.c_str()})
        EXPECT_EQ(shown(target).status, 404) << target;
    EXPECT_TRUE(_has(shown("/"), "not_found"));
    EXPECT_FALSE(shown("/welcome/board.jpg").file.empty());
    EXPECT_FALSE(shown("/welcome/title.otf").file.empty());
    EXPECT_TRUE(_has(shown("/join/ABC234"), "Rejoindre la partie"));
    // German isn't offered, so the next preference, English, wins over French with its lower
    // weight. Without a preference the page is French.
    EXPECT_TRUE(_has(shown("/join/ABC234", "de, en-GB;q=0.9, fr;q=0.5"), "Join the match"));
}

TEST(Welcome, ShowsAClubOnlyWithItsCode)
{
    Direct direct;
    Client zoe(direct, "the phone of Zoé here");
    direct.back_end.part<Clubs>().create({.tag = "LION", .name = "A & <b>\"B\"</b>", .owner_id = zoe.user_id});
    const auto shown = [&](const std::string& tag) {
        return page_of(direct.back_end, {.method = "GET", .target = "/club/" + tag, .body = "", .address = "1.2.3.4"});
    };
    // The name is chosen by a player, so its markup must arrive escaped.
    EXPECT_TRUE(_has(shown("LION"), "Le club « A &amp; &lt;b&gt;&quot;B&quot;&lt;/b&gt; » t'attend !"));
    EXPECT_TRUE(_has(shown("LIO"), "Un club t'attend !"));
    for (int i = 0; i < 100; i++) // addresses of other clubs, one after another
        shown("AAA");
    // Too many lookups from one address hide the name even for a correct code; the page then looks
    // the same as for an unknown club.
    EXPECT_TRUE(_has(shown("LION"), "Un club t'attend !"));
}
