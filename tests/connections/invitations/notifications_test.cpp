/*
 * Creates a friendship, a request and an invitation on the back end, and reads the resulting
 * notifications in English. The game receives their subjects in French, and translates them with
 * the name of the player concerned.
 */
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/interface/settings/localization.h"
#include "tests/connections/friends/company.h"

TEST(Notifications, AreTranslated)
{
    Company all{"Zoe", "Max", "Tom"};
    Person &zoe = all[0], &max = all[1], &tom = all[2];
    all.befriend(zoe, max);
    EXPECT_TRUE(all.done(tom, tom.act().social->send_friend_request_async(max.id)).ok);
    EXPECT_NE(all.done(zoe, zoe.act().manager->create_private_match_async(2)), "");
    EXPECT_TRUE(all.done(zoe, zoe.manager->create_game_invitation_async(max.id, zoe.manager->match_id)).ok);
    std::string texts;
    for (Person* person : {&zoe, &max}) {
        const auto page = all.done(*person, person->act().manager->list_notifications_async());
        Localization::apply("en");
        for (const NotificationRecord& one : page.notifications)
            texts += Localization::server_text(one.subject, {GameInvitationManager::content_actor_name(one)}) + ". ";
        // The language applies to the whole process, so it is set back after each player.
        Localization::apply("fr");
    }
    // Zoe's page comes first. Max's page starts with the newest, so the invitation precedes Tom's
    // earlier request.
    EXPECT_EQ(texts, "Max is your friend now. Zoe invites you to play. Tom would like to be your friend. ");
}
