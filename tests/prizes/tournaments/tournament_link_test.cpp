/*
 * Checks that a tournament code can be read from pasted text and links, and that links can be
 * built from a code. The first test sets the shared `InviteLink::web_host`, which decides which
 * web addresses count as ours, and clears it at the end so that later tests don't inherit it.
 */
#include "game/connections/invitations/invite_link.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/tournament_link.h"
#include <gtest/gtest.h>

TEST(TournamentLink, IsFoundInPastedText)
{
    InviteLink::web_host = "ludo.example";
    // A link with a bad code is still a link, so the code is empty while the flag is true. A code
    // in the path wins over `c`, and `%41bc234` decodes to `Abc234`, then becomes `ABC234`.
    static constexpr std::tuple<const char*, const char*, bool> TEXTS[] = {
        {"https://ludo.example/tournoi/?c=ABC234", "ABC234", true},
        {"Viens ! HTTPS://WWW.LUDO.EXAMPLE/TOURNOI/?X=1&C=%41bc234#top vite", "ABC234", true},
        {"https://ludo.example/tournoi/abc234?from=friend", "ABC234", true},
        {"https://ludo.example/tournoi/ABC234?c=ABC2", "ABC234", true},
        {"https://ludo.example/tournoi/?c=ABC2", "", true},
        {"https://ludo.example/tournoi/?c=ABC234.", "", true},
        {"tamoludo://tournoi/abc234", "ABC234", true},
        {"tamoludo://tournoi/ABC2 tamoludo://tournoi/ABC234", "", true}, // only the first link counts
        {"tamoludo://join/ABC234", "", false},
        {"https://evil.example/tournoi/?c=ABC234", "", false},
        {"ABC234", "", false},
        {"", "", false},
    };
    for (const auto& [text, code, is_link] : TEXTS) {
        EXPECT_EQ(TournamentLink::extract_code(text), code) << text;
        EXPECT_EQ(TournamentLink::looks_like_link(text), is_link) << text;
    }
    EXPECT_EQ(TournamentLink::web_url(" abc234 "), "https://ludo.example/tournoi/?c=ABC234");
    EXPECT_EQ(TournamentLink::web_url("ABC23"), "");
    EXPECT_EQ(TournamentLink::app_url("abc234"), "tamoludo://tournoi/ABC234");
    InviteLink::web_host.clear();
}

TEST(CommunityTournaments, AcceptCodesInAnySpelling)
{
    // Separators and lower case are accepted, but six characters aren't enough: `ABCDE1` is
    // refused.
    static constexpr std::pair<const char*, const char*> CODES[] = {
        {"abc-234", "ABC234"},
        {"  ABC 234 ", "ABC234"},
        {"https://ludo.example/tournoi/?c=ABC234&x=1", "ABC234"},
        {"https://ludo.example/tournoi/?c=ABC234\nCode : ABC234", ""},
        {"tamoludo://tournoi/ABC234", ""},
        {"ABCDE1", ""},
        {"é", ""},
    };
    for (const auto& [text, code] : CODES)
        EXPECT_EQ(CommunityTournaments::normalize_code(text), code) << text;
}
