/*
 * Operates the group and safety screens as a player would, against a server in the same process.
 * The fixture signs Zoé up and gives her two friends, who act through plain clients without
 * screens. Tests tap rows, fill in dialogs and step time, then compare the visible labels with
 * what the parts of the server have stored. Many of them delay, lose or replace replies through
 * the network object, to check that a screen neither repeats a request nor applies a reply to the
 * wrong dialog.
 */
#include "engine/ui/widgets/check_box.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/community/groups/create_group_modal.h"
#include "game/community/groups/group_manager.h"
#include "game/community/groups/invite_friends_modal.h"
#include "game/community/groups/open.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/connections/safety/blocked_screen.h"
#include "game/connections/safety/open.h"
#include "game/connections/safety/privacy_screen.h"
#include "game/connections/safety/report_modal.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/widgets/kit/list_row.h"
#include "server/friends/privacy.h"
#include "server/groups/groups.h"
#include "server/safety/reports.h"
#include "tests/home/menus/desk.h"
#include "tests/server/client.h"

namespace {

/// Zoé, who has an account, with her friends Max and Ada.
struct AmongFriends : Desk {
    AmongFriends()
    {
        open_groups(tree);
        open_safety(tree);
        turn_to({390, 844});
        nav->push(std::string(NavStack::MAIN_MENU_SCENE));
        done(manager.signup_email_async("zoe@example.com", "12345678"));
        done(manager.ensure_online_ready_async());
        // The id is read once the player is online, and the friendships below need it.
        me = manager.get_user_id();
        for (Client* other : {&max, &ada}) {
            other->open_accounts();
            // The friendship is entered on the server in both directions, which spares the tests
            // the exchange of requests.
            back_end.part<Friends>().add(other->user_id, me);
            back_end.part<Friends>().add(me, other->user_id);
        }
        max.call("update_account", {{"display_name", "Max"}});
        ada.call("update_account", {{"display_name", "Ada"}});
        step(60);
    }
    // GoogleTest leaves this method abstract. The empty body lets a test create the fixture as a
    // local variable.
    void TestBody() override { }
    template <class T> void done(const Task<T>& task)
    {
        // Gives up after 600 steps, so a task that never ends fails the test instead of hanging
        // it. The result of the task is left to the caller.
        for (int i = 0; task.is_running() && i < 600; i++)
            step();
        EXPECT_TRUE(task.is_done());
    }
    std::string token_of(const char* device)
    {
        std::string token;
        // The token is returned right after this call, so the callback has to run before take()
        // returns.
        back_end.calls.take({"sign_in_device", Json{{"device", device}}.dump(), "", "", "127.0.0.1"},
            [&](int, const std::string& answer) { token = text_in(*parse_json(answer), "token"); });
        return token;
    }

    /// Returns the row that contains the text; `which` chooses among several.
    ListRow& row(std::string_view text, int which = 0)
    {
        // `which` is lowered only when a shown label matches, because && stops at the first false
        // condition. With which = 1, the first match lowers it to 0 and the second one is
        // returned. Only the current scene is searched.
        for (ListRow* row : tree.current_scene()->all<ListRow>())
            for (const Label* label : row->all<Label>())
                if (label->is_shown() && label->text() == text && which-- == 0)
                    return *row;
        throw std::runtime_error("there is no row " + std::string(text));
    }
    void tap(std::string_view text, int which = 0)
    {
        row(text, which).press();
        step(60);
    }
    bool sees(std::string_view text)
    {
        // Unlike row(), this searches the whole tree, dialogs included, and accepts a part of a
        // label: "INVITATIONS (" also finds "INVITATIONS (1)".
        const auto labels = tree.root().all<Label>();
        return std::ranges::any_of(labels,
            [&](const Label* label) { return label->is_shown() && label->text().find(text) != std::string::npos; });
    }
    // A popup must be open, since the pointer is not checked.
    ModalBase& dialog() { return *nav->topmost_popup(); }
    void answer(bool yes = true)
    {
        (yes ? dialog().primary_button() : dialog().tertiary_button())->press();
        // Leaves time for the reply and for the dialog to close.
        step(90);
    }
    void write(std::string_view text)
    {
        auto& field = *dialog().all<TextField>()[0];
        field.set_text(text);
        // The signal is emitted by hand after the text is set, so that listeners find the new text
        // in the field.
        field.changed.emit(std::string(text));
    }
    void open_group(const std::string& id)
    {
        // The screen learns which group to show from this static field, so it must be set before
        // the scene is opened.
        GroupInfoDoor::pending_group_id = id;
        go(GroupInfoDoor::SCENE);
        step(60);
    }

    NetworkManager& manager = service<NetworkManager>();
    // Must stay above max and ada: members are initialised in the order of their declaration, and
    // both clients need the back end, directly and through token_of().
    BackEnd& back_end = network->back_end();
    Client max{back_end, token_of("the device of Max")}, ada{back_end, token_of("the device of Ada")};
    std::string me;
};

}

TEST(GroupScreens, AnInvitationLeadsToTheGroup)
{
    AmongFriends f;
    f.go(GroupsDoor::SCENE);
    f.step(60);
    EXPECT_TRUE(f.sees("Aucun groupe"));
    // The request comes from Max's client while Zoé's screen is open, so the screen has to update
    // by itself.
    f.max.call("rpc_create_group", {{"name", "Les Dés"}, {"user_ids", {f.me}}});
    f.step(60);
    EXPECT_TRUE(f.sees("INVITATIONS (1)"));
    f.tap("Les Dés");
    EXPECT_TRUE(f.sees("Vous êtes invité à rejoindre « Les Dés »."));
    f.answer();
    EXPECT_TRUE(f.sees("MES GROUPES (1)"));
    // The heading disappears along with the last invitation, rather than showing a zero.
    EXPECT_FALSE(f.sees("INVITATIONS ("));
}

TEST(GroupScreens, AFailedInvitationCreatesNoSecondGroup)
{
    AmongFriends f;
    // Ada's invitation will be refused while Max's succeeds, which gives the one unsent invitation
    // reported below.
    f.ada.call("rpc_set_privacy_settings", {{"groupInvites", "NOBODY"}});
    f.go(GroupsDoor::SCENE);
    f.step(60);
    f.tree.current_scene()->find<EmptyState>("Empty")->action_pressed.emit();
    f.step(30);
    Button& create = *f.dialog().primary_button();
    // One letter between spaces is too short, so the spaces don't count towards the length of the
    // name.
    f.write(" D ");
    EXPECT_TRUE(create.is_disabled());
    f.write(" Les Dés ");
    for (CheckBox* box : f.dialog().all<CheckBox>())
        box->press();
    create.press();
    // Writing while the request is under way emits `changed` again, and answer() presses the
    // button a second time. Neither may lead to another group.
    f.write("Les Dés");
    f.answer();
    EXPECT_TRUE(f.sees("Groupe créé. 1 invitation(s) non envoyée(s) : invitation impossible"));
    // The form stays open to show the message, but the group exists already, so a new name must
    // not enable the button again.
    f.write("Les Pions");
    EXPECT_TRUE(create.is_disabled());
    f.dialog().dismiss();
    f.step(60);
    EXPECT_TRUE(f.sees("MES GROUPES (1)"));
}

TEST(GroupScreens, ALostReplyCreatesNoSecondGroup)
{
    AmongFriends f;
    f.go(GroupsDoor::SCENE);
    f.step(60);
    const auto create = [&] {
        f.dialog().primary_button()->press();
        // Waits much longer than the other tests, so that the form can give up on the reply that
        // never comes.
        f.step(60 * 60);
    };
    f.tree.current_scene()->find<EmptyState>("Empty")->action_pressed.emit();
    f.step(30);
    f.write("Les Dés");
    for (CheckBox* box : f.dialog().all<CheckBox>())
        box->press();
    // Set just before the press, so that the answer to this request is lost and not that of an
    // earlier one.
    f.network->lost_answers = 1;
    create();
    // The server may have created the group although the form heard nothing. Trying again with
    // another name must end with a single group, which bears the new name.
    f.write("Les Pions");
    create();
    EXPECT_TRUE(f.sees("MES GROUPES (1)"));
    EXPECT_TRUE(f.sees("Les Pions"));
    EXPECT_FALSE(f.nav->topmost_popup()) << "all friends are invited";
}

TEST(GroupScreens, ALateReplyLeavesTheNextGroupAlone)
{
    AmongFriends f;
    f.go(GroupsDoor::SCENE);
    f.step(60);
    // The form belongs to the scene and is opened twice, so a reply to its first use can arrive
    // during the second.
    auto& form = *f.tree.current_scene()->find<CreateGroupModal>("CreateGroupModal");
    form.open();
    f.write("Les Dés");
    f.network->delay = 1;
    form.primary_button()->press();
    f.step(30);
    form.dismiss();
    f.step(30);
    form.open();
    f.write("Les Pions");
    // The reply about "Les Dés" arrives in this time. It must not close the form or block its
    // button, now that the player is naming another group.
    f.step(5 * 60);
    EXPECT_TRUE(form.is_visible());
    EXPECT_FALSE(form.primary_button()->is_disabled());
}

TEST(GroupScreens, ALateReplyLeavesTheNextInvitationsAlone)
{
    AmongFriends f;
    const std::string group = f.back_end.part<Groups>().create(f.me, "Les Dés", "🎲");
    f.open_group(group);
    auto& form = *f.tree.current_scene()->find<InviteFriendsModal>("InviteFriendsModal");
    const auto open = [&] {
        form.open(group, {f.me}, 5);
        // Ticks a friend at both openings, so that there is someone to invite.
        form.all<CheckBox>()[0]->press();
    };
    open();
    f.network->delay = 1;
    form.primary_button()->press();
    f.step(30);
    form.dismiss();
    f.step(30);
    open();
    // The first reply arrives while the form is open for the second time, and must not close it.
    f.step(5 * 60);
    EXPECT_TRUE(form.is_visible());
}

TEST(GroupScreens, ALateReplyLeavesTheNextMembersActionsAlone)
{
    AmongFriends f;
    auto& groups = f.back_end.part<Groups>();
    const std::string group = groups.create(f.me, "Les Dés", "🎲");
    groups.join(group, f.max.user_id);
    groups.join(group, f.ada.user_id);
    f.open_group(group);
    f.row("Max").overflow_pressed.emit();
    // The same dialog serves Max and then Ada, so this reference stays in use after the dismissal.
    auto& actions = f.dialog();
    f.network->delay = 1;
    actions.find<Button>("PromoteButton")->press();
    f.step(30);
    actions.dismiss();
    f.step(30);
    f.row("Ada").overflow_pressed.emit();
    // Whatever the first press did to the button must not carry over to the actions for Ada.
    EXPECT_FALSE(actions.find<Button>("PromoteButton")->is_disabled());
    f.step(5 * 60);
    EXPECT_TRUE(actions.is_visible());
}

TEST(GroupScreens, OfferOnlyActionsThatTheRoleAllows)
{
    AmongFriends f;
    auto& groups = f.back_end.part<Groups>();
    const std::string group = groups.create(f.max.user_id, "Les Dés", "🎲");
    groups.join(group, f.me);
    groups.join(group, f.ada.user_id);
    // Returns five marks, x for offered and - for not: rename, add members, delete the group, then
    // the buttons in the rows of Max and Ada. An admin gets "xx--x": no deletion, and no actions
    // on Max, who is the owner.
    const auto offered = [&] {
        f.step(60);
        std::string all;
        for (const char* text : {"Renommer", "Ajouter des membres", "Supprimer le groupe"})
            all += f.sees(text) ? 'x' : '-';
        for (const char* name : {"Max", "Ada"}) {
            const auto buttons = f.row(name).all<Button>();
            all += std::ranges::any_of(buttons, [](const Button* more) { return more->is_shown(); }) ? 'x' : '-';
        }
        return all;
    };
    f.open_group(group);
    EXPECT_EQ(offered(), "-----");
    groups.set_admin(group, f.me, true);
    EXPECT_EQ(offered(), "xx--x") << "the open screen is updated";
    groups.hand_over(group, f.me);
    EXPECT_EQ(offered(), "xxxxx");

    f.tap("Les Dés");
    // Max leaves while the dialog for renaming is open. The update of the screen must not disturb
    // the dialog, and the count falls from 3 to 2.
    f.max.call("rpc_leave_group", {{"group_id", group}});
    f.write("Les Pions");
    f.answer();
    EXPECT_TRUE(f.sees("Les Pions"));
    EXPECT_TRUE(f.sees("2 / 20 membres"));
    f.press("LeaveButton");
    EXPECT_TRUE(f.sees("Transférez d'abord la propriété"));
    f.answer();
    // An owner can't leave while others remain, so confirming the notice changes nothing on the
    // server.
    EXPECT_EQ(groups.role_of(f.me, group), Groups::OWNER);
    f.row("Ada").overflow_pressed.emit();
    f.step(30);
    f.dialog().find<Button>("RemoveButton")->press();
    f.step(30);
    f.dialog().find<Button>("ConfirmButton")->press();
    f.step(90);
    EXPECT_TRUE(f.sees("1 / 20 membres"));
    // With nobody else left, the owner may leave, but this deletes the group. The dialog has to
    // say so first.
    f.press("LeaveButton");
    EXPECT_TRUE(f.sees("SUPPRIMERA"));
    f.answer();
    EXPECT_FALSE(groups.find(group));
    EXPECT_EQ(f.nav->current_scene_path(), GroupsDoor::SCENE);
}

TEST(GroupScreens, CanBeLeftWhileARefusedRenamingCloses)
{
    AmongFriends f;
    f.open_group(f.back_end.part<Groups>().create(f.me, "Les Dés", "🎲"));
    f.tap("Les Dés");
    f.write("Les Pions");
    f.done(f.manager.logout_async()); // the request fails at once
    f.dialog().primary_button()->press();
    // No step comes after the press, so the scene changes before the dialog has had time to close.
    // The popup must not outlive its screen.
    f.go(GroupsDoor::SCENE);
    f.step(60);
    EXPECT_FALSE(f.nav->topmost_popup());
}

TEST(GroupScreens, SayWhenThePlayerWasRemovedMeanwhile)
{
    AmongFriends f;
    auto& groups = f.back_end.part<Groups>();
    const std::string group = groups.create(f.max.user_id, "Les Dés", "🎲");
    groups.join(group, f.me);
    f.open_group(group);
    const auto offers_to_leave = [&] { return f.tree.current_scene()->find<Button>("LeaveButton")->is_shown(); };
    EXPECT_TRUE(offers_to_leave());
    f.press("LeaveButton");
    EXPECT_TRUE(f.sees("Quitter « Les Dés » ?"));
    // Max removes Zoé while she is being asked whether to leave. The question has become
    // pointless, so the screen must replace it with the notice.
    groups.part(group, f.me, f.max.user_id);
    f.step(60);
    EXPECT_TRUE(f.sees("Tu ne fais plus partie de ce groupe."));
    EXPECT_FALSE(f.sees("Quitter « Les Dés » ?"));
    EXPECT_FALSE(offers_to_leave());
    groups.join(group, f.me);
    // The player's lists are fetched again, and the screen, which is still open, has to offer
    // leaving once more.
    f.done(service<GroupManager>().refresh_groups_async());
    f.step(60);
    EXPECT_TRUE(offers_to_leave()) << "the player was invited again";
    f.max.call("rpc_delete_group", {{"group_id", group}});
    f.step(60);
    // A deleted group gets another message than a removal from a group that still exists.
    EXPECT_TRUE(f.sees("Ce groupe n'existe plus."));
    f.press("ActionButton");
    EXPECT_EQ(f.nav->current_scene_path(), GroupsDoor::SCENE);
}

TEST(SafetyScreens, PrivacySettingsAreSaved)
{
    AmongFriends f;
    auto& privacy = f.back_end.part<Privacy>();
    f.go(PrivacyScreen::SCENE);
    f.step(60);
    // Several rows may bear this text. The first one belongs to the friend requests, as the next
    // check shows.
    f.tap("Personne");
    EXPECT_EQ(privacy.answer(f.me, "friendRequests"), "NOBODY");
    EXPECT_TRUE(f.sees("Enregistré."));
    f.tap("Apparaître dans la recherche");
    EXPECT_EQ(privacy.answer(f.me, "searchable"), "NOBODY");
    // This reply stands in for the server's: the request is refused although its HTTP status is
    // 200. The stored value must remain NOBODY.
    f.network->answers = {{200, R"({"ok": false, "error": "invalid_value"})"}};
    f.tap("Apparaître dans la recherche");
    EXPECT_TRUE(f.sees("Réglage refusé par le serveur."));
    EXPECT_EQ(privacy.answer(f.me, "searchable"), "NOBODY");

    f.done(service<SocialManager>().block_user_async(f.max.user_id));
    EXPECT_TRUE(f.sees("1 joueur"));
    f.tap("Joueurs bloqués");
    f.step(60);
    f.tap("Max");
    // Declining keeps Max on the list of blocked players; the second time, the dialog is
    // confirmed.
    f.answer(false);
    EXPECT_TRUE(f.sees("Max"));
    f.tap("Max");
    f.answer();
    EXPECT_TRUE(f.sees("Vous n'avez bloqué personne"));
    // Blocking ended the friendship made by the fixture, and unblocking doesn't restore it.
    EXPECT_EQ(f.back_end.part<Friends>().relation(f.me, f.max.user_id), Friends::NOBODY);
    f.tree.current_scene()->find<EmptyState>("Empty")->action_pressed.emit();
    f.step(60);
    EXPECT_EQ(f.nav->current_scene_path(), PrivacyScreen::SCENE);
    EXPECT_EQ(f.nav->depth(), 1) << "back on the screen from which it was opened";

    // Nine failures in a row, so that repeated attempts to load the settings fail as well.
    f.network->answers = std::deque<HttpReply>(9, {500});
    f.go(PrivacyScreen::SCENE);
    f.step(60);
    EXPECT_TRUE(f.sees("Vos réglages n'ont pas pu être chargés. Réessayez plus tard."));
    EXPECT_FALSE(f.sees("Enregistrement impossible. Réessayez.")) << "no setting was changed";
}

TEST(SafetyScreens, SendAReportOnce)
{
    AmongFriends f;
    // The weak pointer becomes null when the modal is destroyed, which is checked after sending.
    const Weak<ReportModal> modal(f.tree.current_scene()->add<ReportModal>());
    modal->open_for_message(f.max.user_id, "Max", "somewhere", "1", std::string(61, 'a'));
    f.step(30);
    // The quotation is cut to 60 characters: 59 letters and the ellipsis. The report itself keeps
    // all 61.
    EXPECT_TRUE(f.sees("De Max : « " + std::string(59, 'a') + "… »"));
    Button& send = *modal->primary_button();
    EXPECT_TRUE(send.is_disabled());
    f.tap("Triche");
    // A second choice replaces the first, so the report says SPAM.
    f.tap("Spam");
    f.network->answers = {{200, R"({"ok": false, "error": "rate_limited"})"}};
    f.answer();
    EXPECT_TRUE(f.sees("Trop de signalements envoyés récemment."));
    // After the refusal, the same button sends again without a new choice of reason.
    send.press();
    // Pressed without tap(), which would step time, so that the request is still under way.
    // Neither the new reason nor the second press may affect it: one report arrives, for SPAM.
    f.row("Autre").press();
    send.press();
    f.step(60);
    EXPECT_FALSE(modal);
    const auto reports = f.back_end.part<Reports>().since(0);
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0].reason, "SPAM");
    EXPECT_EQ(reports[0].message_text, std::string(61, 'a'));
}
