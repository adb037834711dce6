/*
 * Sets up single rows for players and groups, reads their texts back and presses their buttons. A
 * row only emits its id and the name of an action, which the fixture collects in one string;
 * carrying the action out is left to the owner. After most actions the row is busy and ignores
 * further ones until set_busy(false). offered() starts with an empty collection, whereas press()
 * adds to it, so checks after several presses see the whole sequence.
 */
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/groups/group_row.h"
#include "game/community/people/friend_row.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "tests/connections/friends/company.h"

namespace {

/// A row with buttons, for a player or a group with the id "3f9c".
template <class Row> struct Rows : testing::Test {
    Rows()
    {
        row.action_pressed.connect([this](const std::string& id, const std::string& action) {
            EXPECT_EQ(id, "3f9c");
            actions += action + " ";
        });
    }
    /// Returns the texts, then the tooltips of the buttons in brackets. "-" marks disabled buttons.
    std::string seen() const
    {
        std::string all;
        for (const Label* label : row.template all<Label>())
            if (label->is_shown() && !label->text().empty())
                all += label->text() + " ";
        for (const Button* button : row.template all<Button>())
            if (button->is_shown())
                all += fmt::format("{}[{}]{}", button->is_disabled() ? "-" : "", button->text(), button->tooltip());
        return all;
    }
    /// Presses each button and returns the actions that the row emits. No action succeeds.
    std::string offered()
    {
        actions.clear();
        for (Button* button : row.template all<Button>()) {
            if (button->is_shown())
                button->press();
            // Stands in for an owner whose action failed. Without it, the first action could keep
            // the later buttons from emitting theirs.
            row.set_busy(false);
        }
        return actions;
    }
    void press(const char* button) { row.template find<Button>(button)->press(); }

    // Has to be declared before the row, which is created in its tree.
    Person player{nullptr, {}};
    Row& row = player.tree.root().add<Row>();
    std::string actions;
};
using FriendRows = Rows<FriendRow>;
using GroupRows = Rows<GroupRow>;

}

TEST_F(FriendRows, OfferActionsForAPlayer)
{
    // A blocked reason disables playing, adding and joining, but never refusing or removing. The
    // flag for related players matters only in search results, where it replaces the button's text
    // and drops the reason.
    struct Case {
        FriendRow::Context context;
        bool already_related;
        const char *blocked_reason, *seen, *offered;
    };
    for (const Case& one : {Case{FriendRow::FRIEND, false, "", "Max En partie [Retirer][Jouer][]", "remove play more "},
             {FriendRow::FRIEND, true, "Non", "Max En partie [Retirer]-[Jouer]Non[]", "remove more "},
             {FriendRow::INCOMING, true, "Non", "Max [Refuser][Accepter]", "reject accept "},
             {FriendRow::OUTGOING, true, "Non", "Max [Annuler]", "cancel "},
             {FriendRow::SEARCH_RESULT, false, "", "Max @max [Ajouter]", "add "},
             {FriendRow::SEARCH_RESULT, false, "Non", "Max @max -[Indisponible]Non", ""},
             {FriendRow::SEARCH_RESULT, true, "Non", "Max @max -[En attente]", ""},
             {FriendRow::GAME_INVITATION, true, "", "Max @max [Refuser][Rejoindre]", "invite_decline invite_accept "},
             {FriendRow::GAME_INVITATION, true, "Non", "Max @max [Refuser]-[Rejoindre]Non", "invite_decline "}}) {
        row.setup(
            "3f9c", "Max", one.context, PresenceManager::IN_GAME, one.already_related, "@max", one.blocked_reason);
        EXPECT_EQ(seen(), one.seen);
        EXPECT_EQ(offered(), one.offered) << one.seen;
    }
    // Without a name, the row makes one up from the id in capitals.
    row.setup("3f9c", "", FriendRow::OUTGOING);
    EXPECT_EQ(row.get_display_name(), "Joueur 3F9C");
}

TEST_F(FriendRows, ChangeOnlyWhenTheirOwnerUpdatesThem)
{
    row.setup("3f9c", "Max", FriendRow::FRIEND);
    // "more" leaves the row usable, "remove" makes it busy, and so the third press emits nothing.
    for (const char* button : {"MoreButton", "SecondaryButton", "PrimaryButton"})
        press(button);
    EXPECT_EQ(actions, "more remove ");
    EXPECT_EQ(seen(), "Max Hors ligne -[Retirer]-[Jouer][]");
    // The row is still busy here. Once it is released, removing is possible again, but playing
    // stays disabled for the new reason.
    row.update_presence(PresenceManager::AWAY, "Non");
    row.set_busy(false);
    EXPECT_EQ(seen(), "Max Absent [Retirer]-[Jouer]Non[]");
    // Leaving out the reason clears the earlier one.
    row.update_presence(PresenceManager::ONLINE);
    EXPECT_EQ(seen(), "Max En ligne [Retirer][Jouer][]");
    row.setup("3f9c", "Max", FriendRow::OUTGOING);
    // A sent request shows no presence, so this update must change nothing.
    row.update_presence(PresenceManager::ONLINE, "Non");
    EXPECT_EQ(seen(), "Max [Annuler]");
}

TEST_F(GroupRows, DescribeAGroupAndOpenIt)
{
    constexpr std::int64_t MINUTE = 60'000, DAY = 24 * 60 * MINUTE, NOW = 1'773'403'200'000; // 13/03/2026, 12:00
    player.tree.clock().set_unix_milliseconds(NOW);
    // Fixes the time zone, so that the dates below don't depend on the machine.
    player.tree.clock().set_zone_minutes(0);
    struct Case {
        GroupSummary group;
        const char *seen, *badge;
    };
    // Each case is copied, because the id is filled in inside the loop.
    for (Case one : {Case{{}, "Groupe Aucun message — lance la conversation ! 0 membre [Ouvrir]", ""},
             {{.name = "Dés", .member_count = 1, .role = "OWNER", .last_message_preview = "Ok", .unread_count = 9},
                 "Dés Ok 1 membre · Propriétaire [Ouvrir]", "9"},
             {{.name = "Dés",
                  .member_count = 2,
                  .role = "ADMIN",
                  .last_message_at_ms = NOW - MINUTE,
                  .last_message_preview = "Ok",
                  .last_message_sender_name = "Max",
                  .unread_count = 12},
                 "Dés Max : Ok 2 membres · il y a 1 min · Admin [Ouvrir]", "9+"}}) {
        one.group.group_id = "3f9c";
        row.setup(one.group);
        EXPECT_EQ(seen(), one.seen);
        EXPECT_EQ(offered(), "open ");
        const auto& badge = *row.find<NotificationBadge>("UnreadBadge");
        // A hidden badge counts as empty. Nine unread messages are shown as they are, twelve as
        // "9+".
        EXPECT_EQ(badge.is_visible() ? badge.text() : "", one.badge);
    }
    // Ages are rounded down: one second less than a day is still 23 hours, and one second less
    // than seven days is six days. Times in the future count as now, and eight days before 13/03
    // gives the date 05/03.
    for (const auto& [age, text] :
        {std::pair(-DAY, "à l'instant"), {MINUTE - 1000, "à l'instant"}, {DAY - 1000, "il y a 23 h"}, {DAY, "hier"},
            {2 * DAY, "il y a 2 j"}, {7 * DAY - 1000, "il y a 6 j"}, {8 * DAY, "05/03"}}) {
        row.setup(GroupSummary{.last_message_at_ms = NOW - age});
        EXPECT_EQ(row.find<Label>("MetaLabel")->text(), std::string("0 membre · ") + text);
    }
}

TEST_F(GroupRows, ShowWhoInvitesAndOfferBothAnswers)
{
    row.setup({.group_id = "3f9c", .group_name = "Dés", .invited_by_name = "Max", .member_count = 3, .joinable = true});
    EXPECT_EQ(seen(), "Dés Max vous a invité 3 / 20 membres [Refuser][Rejoindre]");
    EXPECT_EQ(offered(), "decline accept ");
    // offered() has already collected "decline accept ". This press adds the second "accept" and
    // makes the row busy, so the refusal after it is ignored.
    press("AcceptButton");
    press("DeclineButton");
    EXPECT_EQ(actions, "decline accept accept ") << "only the first answer counts";
    row.set_busy(false);
    // An invitation that isn't marked as joinable can only be refused.
    row.setup(GroupInvitation{.group_id = "3f9c", .group_name = "Dés"});
    EXPECT_EQ(seen(), "Dés Vous avez été invité Groupe indisponible [Refuser]-[Rejoindre]");
    EXPECT_EQ(offered(), "decline ");
}
