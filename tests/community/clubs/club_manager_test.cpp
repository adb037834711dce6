/*
 * Tests ClubManager without screens, with two people whose games talk to one simulated back end. A
 * call is started for the person who is current and done() waits for its reply, while step() lets
 * time pass so that the other person's game hears of the change. The later tests need no people:
 * they check texts and rules that are static functions.
 */
#include "engine/base/translation.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/open.h"
#include "game/community/lobby/link_targets.h"
#include "game/community/social_hub/club_entry.h"
#include "game/interface/navigation/doors.h"
#include "server/clubs/club_weeks.h"
#include "tests/connections/friends/company.h"

namespace {

// Two people whose club managers have already loaded, so that a test can start with any action.
struct Members : Company {
    Members() : Company{"Zoe", "Max"}
    {
        for (Person* person : {&zoe, &max}) {
            person->act().tree.start_service<EconomyManager>();
            scenes::forget_all(); // the next person registers the same scenes
            open_clubs(person->tree);
            of(*person).device_id_provider = [person] { return "the device of " + person->id; };
            // Without this first load, is_loaded() would not be true at the start of a test.
            done(*person, of(*person).refresh_async());
        }
    }
    // service() finds the manager of whoever is current, so each access goes through here instead
    // of keeping the person in mind.
    static ClubManager& of(Person& person)
    {
        person.act();
        return service<ClubManager>();
    }
    /// Calls `act` three times: without a network, with a lost reply, and successfully. Returns the last reply.
    template <class Result> Result insist(Person& person, std::function<Task<Result>()> act)
    {
        // The prepared 503 stands for a request that fails, the lost reply for one that may have
        // taken effect although the caller sees an error. The repetition has to cope with both.
        person.act().network.answers = {{503}};
        EXPECT_EQ(done(person, act()).error, "rpc_failed");
        person.act().network.lost_answers = 1;
        EXPECT_FALSE(done(person, act()).ok);
        // person.act() makes the person current, then the parameter act starts the call. The reply
        // is not checked here, so the caller has to check it or the state that it leaves.
        return done(person, (person.act(), act()));
    }

    // Initialized after Company and before the constructor's body, which already uses both.
    Person &zoe = (*this)[0], &max = (*this)[1];
};

}

TEST(ClubManager, EveryActionCanBeRepeatedAfterANetworkError)
{
    Members m;
    m.insist<CallResult>(m.zoe, [&] {
        // This mode turns joining into a request, which Zoe has to accept further down.
        return m.of(m.zoe).create_async({.tag = "LION", .name = "Les Lions", .mode = ClubRules::MODE_REQUEST});
    });
    ASSERT_EQ(m.of(m.zoe).get_club().role, ClubRules::ROLE_OWNER);
    const auto found = m.insist<FoundClubs>(m.max, [&] { return m.of(m.max).search_async(" lion ", true); });
    ASSERT_EQ(found.clubs.size(), 1u);
    const std::string club = found.clubs[0].group_id, code = m.of(m.zoe).get_club().recruit_code;
    // The club is looked up by its id, by its tag and by its own member. Only a member is given
    // the list of members, which the loop compares with the flag.
    for (const FoundClub& reply : {m.done(m.max, m.of(m.max).fetch_async(club)),
             m.done(m.max, m.of(m.max).fetch_async("", "lion")), m.done(m.zoe, m.of(m.zoe).fetch_async(club))}) {
        EXPECT_EQ(reply.club.name, "Les Lions");
        EXPECT_EQ(reply.member, !reply.club.members.empty());
    }
    EXPECT_EQ(m.done(m.max, m.of(m.max).fetch_async("")).error, "club_not_found");
    const std::string invitation = ClubManager::share_text(m.of(m.zoe).get_club());
    // The whole invitation can be pasted, and the code is found in it.
    EXPECT_EQ(m.done(m.max, m.of(m.max).resolve_code_async(invitation)).code, code) << invitation;
    // Even with a code, Max only gets a pending request. The code is not forgotten, as Zoe is
    // named as his recruiter once he is accepted.
    m.insist<JoinedClub>(m.max, [&] { return m.of(m.max).join_async(club, code); });
    EXPECT_EQ(m.of(m.max).get_pending().tag, "LION");
    // Zoe does nothing herself: the news has to reach her game during this time.
    m.step(0.5);
    ASSERT_EQ(m.of(m.zoe).get_club().requests.size(), 1u) << "Zoe's club was updated";
    m.insist<CallResult>(m.zoe, [&] { return m.of(m.zoe).respond_request_async(club, m.max.id, true); });
    m.step(0.5);
    EXPECT_EQ(m.of(m.max).get_club_id(), club);
    ASSERT_TRUE(m.of(m.max).get_club().my_recruit);
    EXPECT_EQ(m.of(m.max).get_club().my_recruit->recruiter_name, "Zoe");

    m.insist<CallResult>(m.zoe, [&] { return m.of(m.zoe).set_role_async(club, m.max.id, ClubRules::ROLE_ADMIN); });
    // Handing over the club swaps more than one role: Max becomes owner and Zoe a plain member, no
    // longer bound to the club as its owner, so she can leave next.
    m.insist<CallResult>(m.zoe, [&] { return m.of(m.zoe).transfer_async(club, m.max.id); });
    m.step(0.5);
    EXPECT_EQ(m.of(m.zoe).get_club().role, ClubRules::ROLE_MEMBER);
    EXPECT_EQ(m.of(m.max).get_club().role, ClubRules::ROLE_OWNER);
    m.insist<CallResult>(m.zoe, [&] { return m.of(m.zoe).leave_async(); });
    EXPECT_FALSE(m.of(m.zoe).has_club());
    m.insist<CallResult>(m.max, [&] { return m.of(m.max).disband_async(club); });
    EXPECT_FALSE(m.of(m.max).has_club());
}

TEST(ClubManager, NewMembersAppearEvenAfterAFailedRequest)
{
    Members m;
    // In an open club Max is a member at once, without a request that Zoe would have to answer.
    m.done(m.zoe, m.of(m.zoe).create_async({.tag = "LION", .name = "Les Lions", .mode = ClubRules::MODE_OPEN}));
    const std::string club = m.of(m.zoe).get_club_id();
    // Prepared before Max joins, so that it meets the request that Zoe's game sends on hearing of
    // him.
    m.zoe.network.answers = {{503}};
    m.done(m.max, m.of(m.max).join_async(club));
    m.step(1);
    ASSERT_TRUE(m.zoe.network.answers.empty()) << "Zoe's game asked the back end who has joined";
    // Nothing else happens in this time, so the second member can only appear if Zoe's game asks
    // again by itself.
    m.step(31);
    EXPECT_EQ(m.of(m.zoe).get_club().members.size(), 2u);
}

TEST(ClubManager, ChestsCanBeOpenedAndAreCountedInTheHub)
{
    Members m;
    m.done(m.zoe, m.of(m.zoe).create_async({.tag = "LION", .name = "Les Lions"}));
    const auto row = [&] {
        // Zoe is made current before the row is made. Each label ends with "|", so a check for
        // "Chef|" also proves that nothing follows in that label.
        const auto row = (m.zoe.act(), service<ClubEntry>().make_row());
        std::string text;
        for (const Label* label : row->all<Label>())
            text += label->text() + "|";
        return text;
    };
    EXPECT_NE(row().find("[LION]  ·  Niv. 1  ·  1 membre  ·  Chef|"), std::string::npos) << row();
    // Max plays along but is in no club. The matches are reported straight to the back end,
    // without being played.
    for (int i = 0; i < 6; i++) {
        const MatchFacts match{.id = std::to_string(i),
            .mode = "quick",
            .players = {{.user_id = m.zoe.id, .seat = 0, .place = 1, .turns = 20},
                {.user_id = m.max.id, .seat = 1, .place = 2}}};
        if (i == 5) { // on another day of the same week
            Clock& clock = m.back_end().clock;
            // Weeks start on Monday, so the day after a Sunday would fall into the next week. In
            // that case the clock goes back to Saturday, otherwise forward by 24 * 3600'000 ms.
            const bool is_sunday = calendar(clock.unix_seconds()).weekday == 0;
            clock.set_unix_milliseconds(clock.unix_milliseconds() + (is_sunday ? -1 : 1) * 24 * 3600'000);
        }
        for (MatchExtra* extra : m.back_end().all<MatchExtra>())
            extra->ended(match);
    }
    m.step(0.5);
    EXPECT_EQ(m.of(m.zoe).claimable_chest_count(), 1) << "Zoe's club was updated";
    EXPECT_NE(row().find("Coffre prêt"), std::string::npos);
    // Reads Zoe's coins, because row() has just made her current. Another person's call in between
    // would change whose coins these are.
    const int coins = service<EconomyManager>().get_coins();
    // A chest is named by its week and its tier, and the week is taken from the club's own
    // progress.
    const OpenedChest opened =
        m.done(m.zoe, m.of(m.zoe).claim_chest_async(m.of(m.zoe).get_club().progress->week.week, "bronze"));
    EXPECT_EQ(ClubManager::reward_text(opened.reward), "15 pièces + 5 gemmes");
    EXPECT_EQ(service<EconomyManager>().get_coins(), coins + 15);
    EXPECT_EQ(m.of(m.zoe).claimable_chest_count(), 0);
}

TEST(ClubManager, ForgetsThePreviousPlayersClub)
{
    Members m;
    // Loaded does not mean that there is a club: here it says that the back end has answered that
    // there is none.
    EXPECT_TRUE(m.of(m.zoe).is_loaded());
    m.done(m.zoe, m.of(m.zoe).create_async({.tag = "LION", .name = "Les Lions"}));
    int updates = 0;
    // Connected after the founding, so that only the logout is counted.
    m.of(m.zoe).club_updated.connect([&] { updates++; });
    m.done(m.zoe, m.zoe.act().manager->logout_async());
    EXPECT_FALSE(m.of(m.zoe).has_club());
    EXPECT_FALSE(m.of(m.zoe).is_loaded());
    EXPECT_EQ(updates, 1);
    EXPECT_EQ(service<ClubEntry>().make_row(), nullptr);
    // Without an account, even a refresh does not count as loaded.
    m.done(m.zoe, m.of(m.zoe).refresh_async());
    EXPECT_FALSE(m.of(m.zoe).is_loaded());
    EXPECT_EQ(m.done(m.zoe, m.of(m.zoe).create_async({})).error, "account_required");
    // An unreadable code is reported as such, even though nobody is logged in.
    EXPECT_EQ(m.done(m.zoe, m.of(m.zoe).resolve_code_async("ABC2O")).error, "invalid_code");
}

TEST(ClubManager, GeneratedNamesAreTranslated)
{
    // The names are translated while the record is read, so the language has to be set before. The
    // language is global and is set back before the checks, which shows that the record keeps the
    // English names.
    set_locale("en", "msgid \"Joueur\"\nmsgstr \"Player\"\n");
    const Json member{{"user_id", "3f9c0de1"}, {"display_name", "Joueur 3F9C"}};
    const ClubRecord club = club_record_in({{"leader_name", "Joueur AB32"}, {"members", Json::array({member})}});
    set_locale("fr");
    EXPECT_EQ(club.leader_name, "Player AB32");
    EXPECT_EQ(club.members.at(0).display_name, "Player 3F9C");
}

TEST(ClubManager, LinksOpenTheClubScreen)
{
    Members m;
    m.zoe.act();
    const auto& links = service<ClubLinks>();
    // For a club, the "code" of a link is its tag, not the recruit code. Links for joining a game
    // are left to others.
    EXPECT_EQ(links.code_in("tamoludo://club/lion?r=abc23"), "LION");
    EXPECT_EQ(links.code_in("tamoludo://join/ABC234"), "");
    service<ClubLinks>().open_link("tamoludo://club/lion?r=abc23");
    // The link leaves its tag and code in static fields for the screen. They are emptied here so
    // that no later test finds them.
    EXPECT_EQ(std::exchange(ClubDoor::pending_tag, ""), "LION");
    EXPECT_EQ(std::exchange(ClubDoor::pending_ref, ""), "ABC23");
}

// ---------------------------------------------------------------------------------------------------------------------

TEST(ClubManager, DescribesTheRemainingTime)
{
    constexpr std::int64_t HOUR = 3'600'000;
    // The end comes first, then the current time. An end that has passed still gives one minute,
    // as do 59 seconds.
    EXPECT_EQ(ClubManager::time_left_text(0, HOUR), "1 min");
    EXPECT_EQ(ClubManager::time_left_text(59'000, 0), "1 min");
    EXPECT_EQ(ClubManager::time_left_text(HOUR, 0), "1 h 00");
    EXPECT_EQ(ClubManager::time_left_text(25 * HOUR, 0), "1 j 1 h");
}

TEST(ClubManager, RolesDecideWhoCanRemoveWhom)
{
    using Rules = ClubRules;
    // An owner may remove even an equal, unless the third argument forbids it, whereas an admin
    // may remove a member but not another admin.
    EXPECT_TRUE(ClubManager::can_kick(Rules::ROLE_OWNER, Rules::ROLE_OWNER, false));
    EXPECT_FALSE(ClubManager::can_kick(Rules::ROLE_OWNER, Rules::ROLE_OWNER, true));
    EXPECT_FALSE(ClubManager::can_kick(Rules::ROLE_ADMIN, Rules::ROLE_ADMIN, false));
    EXPECT_TRUE(ClubManager::can_kick(Rules::ROLE_ADMIN, Rules::ROLE_MEMBER, false));
}

TEST(ClubManager, ExplainsWhyARecruitIsNotRewarded)
{
    const auto note = [](ClubRecruit recruit) { return ClubManager::recruit_note(recruit); };
    // A validated recruit is explained by prime_skipped, a rejected one by reason, and a pending
    // one needs no explanation.
    EXPECT_EQ(note({.status = "validated", .prime_skipped = "weekly_cap", .kind = "transfer"}),
        "Validée, mais tu avais déjà touché 10 primes cette semaine.");
    EXPECT_EQ(note({.status = "rejected", .reason = "shared_device"}),
        "Même téléphone que toi ou qu'une autre recrue : pas de prime.");
    EXPECT_EQ(note({.status = "pending"}), "");
    EXPECT_EQ(ClubManager::recruit_status_label("validated", "not_eligible"), "Sans prime");
    EXPECT_EQ(ClubManager::tier_label("black_gold"), "Black Gold");
    // An error without a name still gives the player a message.
    EXPECT_EQ(ClubManager::map_error(""), "Une erreur est survenue. Réessaie.");
}
