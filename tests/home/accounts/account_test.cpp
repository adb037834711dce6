/*
 * Tests accounts from the player's side: the form, the dialog for the name, logging out and
 * deleting an account, and the wiping of a profile folder. Most tests use a simulated desk on
 * which the screens, the network manager and a back end work together. They start an asynchronous
 * call or press a button, let the game run some steps, and then look at the screens, the manager
 * or the files. The steps matter, since replies and dialogs arrive only while the game runs.
 */
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/home/accounts/account_logout.h"
#include "game/home/accounts/account_screen.h"
#include "game/home/accounts/display_name_modal.h"
#include "game/home/accounts/local_profile_wiper.h"
#include "game/home/accounts/open.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/home/menus/online/player_account.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "server/accounts/accounts.h"
#include "tests/home/menus/desk.h"

namespace {

struct AccountTest : Desk {
    AccountTest()
    {
        open_accounts(tree);
        manager = &service<NetworkManager>();
        nav->push(std::string(ModeSelectOnline::SCENE));
        step(30);
    }
    // Emits `changed` itself after setting the text, so that the screen reacts as it does to
    // typing, for example by removing the error below the field.
    void write(const char* field, const std::string& text)
    {
        auto& edit = part<TextField>(field);
        edit.set_text(text);
        edit.changed.emit(text);
    }
    // A hidden label counts as empty, so a test can check with one comparison that no error is
    // shown.
    std::string text(const char* label)
    {
        auto& found = part<Label>(label);
        return found.is_visible() ? found.text() : "";
    }
    /// Presses a button of the open dialog, and returns the dialog's title.
    std::string answer(std::string_view button)
    {
        auto* dialog = nav->topmost_popup();
        if (!dialog)
            return "";
        // The title is read before the press, because the dialog may be gone after the steps.
        const std::string title = dialog->find<Label>(ModalBase::TITLE_NODE)->text();
        dialog->find<Button>(button)->press();
        step(60);
        return title;
    }
    bool is_at(std::string_view scene) const { return nav->current_scene_path() == scene; }

    FreshUserFolder folder;
    NetworkManager* manager;
};

}

TEST_F(AccountTest, ChecksTheForm)
{
    // Each address breaks one rule: no @, nothing before it, two of them, a space, no dot in the
    // domain, and a dot at the domain's start or end.
    for (const char* wrong : {"zoe", "@a.fr", "a@b@c.fr", "a b@c.fr", "a@cfr", "a@.fr", "a@c.fr."})
        EXPECT_EQ(AccountScreen::email_error(wrong), "Adresse e-mail invalide (ex. zoe@exemple.fr)") << wrong;
    EXPECT_EQ(AccountScreen::email_error("  "), "Entre ton adresse e-mail.");
    EXPECT_EQ(AccountScreen::email_error("  zoe@exemple.fr "), "");
    // Five characters are there, so 8 - 5 = 3 are missing. With `false` the length doesn't matter,
    // so a short password can still be tried.
    EXPECT_EQ(AccountScreen::password_error("12345", true), "8 caractères minimum (encore 3).");
    EXPECT_EQ(AccountScreen::password_error("12345", false), "");
    // An empty confirmation is no error here, as the player may not have reached that field yet.
    // Submitting the form is stricter, as the next test shows.
    EXPECT_EQ(AccountScreen::confirm_error("a", ""), "");
    EXPECT_EQ(AccountScreen::confirm_error("a", "b"), "Les deux mots de passe ne correspondent pas.");
}

TEST_F(AccountTest, AGuestWhoCreatesAnAccountKeepsEverything)
{
    const auto online = manager->ensure_online_ready_async();
    step(30);
    // Kept for later comparisons: signing up must turn this guest into an account instead of
    // creating another user, and a failed login must not change the user either.
    const std::string guest = manager->get_user_id();
    press("AccountButton");
    ASSERT_TRUE(is_at(AccountScreen::SCENE));
    EXPECT_EQ(text("HintLabel"), "Ta progression d'invité sera liée à ce compte.");

    press("SubmitButton");
    EXPECT_TRUE(part<TextField>("EmailEdit").has_focus()) << "the first invalid field gets the focus";
    EXPECT_EQ(text("EmailError"), "Entre ton adresse e-mail.");
    write("EmailEdit", " zoe@exemple.fr ");
    write("PasswordEdit", "12345678");
    EXPECT_EQ(text("EmailError") + text("PasswordError"), "");
    press("SubmitButton");
    EXPECT_TRUE(part<TextField>("ConfirmationEdit").has_focus());
    EXPECT_EQ(text("ConfirmationError"), "Les deux mots de passe ne correspondent pas.");
    write("ConfirmationEdit", "12345678");

    // No step follows this press, so the request is still under way and the locked form can be
    // seen.
    part<Button>("SubmitButton").press();
    EXPECT_TRUE(part<Button>("LoginTab").is_disabled());
    EXPECT_FALSE(part<TextField>("EmailEdit").is_editable());
    step(60);
    EXPECT_TRUE(is_at(ModeSelectOnline::SCENE));
    auto& names = dynamic_cast<DisplayNameModal&>(*nav->topmost_popup());
    names.find<TextField>("NameEdit")->set_text("Zoé");
    names.primary_button()->press();
    step(60);
    EXPECT_EQ(manager->get_display_name(), "Zoé");
    EXPECT_FALSE(manager->is_guest());
    EXPECT_EQ(manager->get_user_id(), guest);
    EXPECT_EQ(manager->get_account_email(), "zoe@exemple.fr");
    EXPECT_TRUE(manager->is_socket_connected());

    go(AccountScreen::SCENE);
    EXPECT_TRUE(part<Button>("LoginTab").is_on());
    write("EmailEdit", "zoe@exemple.fr");
    // A login that fails must leave the current session alone and unlock the form for another try.
    write("PasswordEdit", "another one");
    press("SubmitButton");
    EXPECT_EQ(text("ErrorLabel"), "E-mail ou mot de passe incorrect.");
    EXPECT_FALSE(part<Button>("SubmitButton").is_disabled());
    EXPECT_EQ(manager->get_user_id(), guest);
}

TEST_F(AccountTest, TheFormIsBesideTheProvidersOnWideScreens)
{
    go(AccountScreen::SCENE);
    struct Case {
        Vec2 window;
        float card;
        bool is_wide;
    };
    for (const Case& each : {Case{{1000, 600}, 760, true}, {{600, 1000}, 440, false}, {{360, 800}, 328, false}}) {
        turn_to(each.window);
        // The card leaves 32 free in total. A viewport 360 wide has room for 360 - 32 = 328, which
        // is less than the 440 of the narrow layout.
        const float room = metrics->viewport_size.x - 32;
        EXPECT_FLOAT_EQ(part("Card").size().x, std::min(room, each.card));
        EXPECT_EQ(part("Heading").parent(), &part(each.is_wide ? "SideColumn" : "MainColumn"));
        EXPECT_EQ(part("SubtitleLabel").is_visible(), !each.is_wide);
    }
}

TEST_F(AccountTest, ANameHasThreeToTwentyCharacters)
{
    const auto answer = service<PlayerAccount>().ask_for_name();
    step(30);
    auto& modal = dynamic_cast<DisplayNameModal&>(*nav->topmost_popup());
    auto& field = *modal.find<TextField>("NameEdit");
    // The first name has six characters but only two without the spaces around it, so trimming
    // comes before counting.
    for (const std::string wrong : {"  ab  ", "ééééééééééééééééééééé"}) {
        field.set_text(wrong);
        modal.primary_button()->press();
        step(30);
        EXPECT_EQ(modal.find<Label>("ErrorLabel")->text(), "Entre 3 et 20 caractères.");
    }
    field.set_text("  Zoé B ");
    // The signal carries an empty text, yet the result is the name in the field: the dialog reads
    // its field and not the signal's argument.
    field.submitted.emit("");
    step(60);
    EXPECT_EQ(answer.result(), "Zoé B");
    const auto again = service<PlayerAccount>().ask_for_name();
    step(30);
    // `field` still refers to the same dialog, which is used again and must not show the previous
    // name.
    EXPECT_EQ(field.text(), "");
    modal.dismiss();
    step(60);
    // Closing the dialog must also finish the call, with an empty name, or its caller would wait
    // forever.
    EXPECT_EQ(again.result(), "");
}

TEST_F(AccountTest, LoggingOutDeletesTheAccountsDataFromTheDevice)
{
    const auto online = manager->ensure_online_ready_async();
    step(30);
    EXPECT_FALSE(AccountLogout::can_logout());
    const auto account = manager->signup_email_async("zoe@exemple.fr", "12345678");
    step(30);
    const std::string zoe = manager->get_user_id();
    EXPECT_TRUE(AccountLogout::can_logout());
    const auto naming = manager->set_display_name_async("Zoé");
    step(30);
    settings->music_volume = 0.3;
    step(90);
    user_folder().write("saves/Noël.json", "{}");

    auto leaving = service<PlayerAccount>().sign_out();
    step(30);
    // The third button cancels: the call ends with false and the account stays.
    EXPECT_EQ(answer(ModalBase::TERTIARY_NODE), "Se déconnecter ?");
    EXPECT_FALSE(leaving.result());
    EXPECT_TRUE(manager->has_saved_account());

    leaving = service<PlayerAccount>().sign_out();
    step(30);
    // Logging out shows two dialogs, the question and then the confirmation, whose button quits
    // the program and asks for a restart. A file written between the two must be gone as well, so
    // deleting once before the second dialog is not enough.
    EXPECT_EQ(answer(ModalBase::PRIMARY_NODE), "Se déconnecter ?");
    user_folder().write("late.json", "{}"); // written by a service that has not noticed the logout
    EXPECT_EQ(answer(ModalBase::PRIMARY_NODE), "Déconnecté");
    EXPECT_TRUE(device.wants_quit());
    EXPECT_TRUE(device.restart_arguments());
    EXPECT_TRUE(user_folder().exists("saves/Noël.json")) << "this match can't be found anywhere else";
    for (const auto& entry : user_folder().list())
        EXPECT_TRUE(entry.name.starts_with(".") || entry.name == "settings.cfg" || entry.name == "saves") << entry.name;
    // With the saved account gone, authenticating must create a new guest and not return to the
    // previous user.
    const auto next = manager->ensure_authenticated_async();
    step(30);
    EXPECT_TRUE(manager->is_guest());
    EXPECT_NE(manager->get_user_id(), zoe);
}

TEST_F(AccountTest, TheAccountCanBeDeletedInTheSettings)
{
    const auto online = manager->ensure_online_ready_async();
    step(30);
    const std::string guest = manager->get_user_id();
    const auto deletion = service<SettingsOffers>().delete_account();
    step(30);
    EXPECT_TRUE(deletion.result().ok);
    // Asks the back end itself, because a positive reply alone doesn't prove that the account is
    // gone.
    EXPECT_FALSE(network->back_end().part<Accounts>().find(guest));
}

TEST(LocalProfileWiper, DoesNotFollowSymbolicLinks)
{
    namespace fs = std::filesystem;
    const FreshUserFolder folder;
    const fs::path root = user_folder().path_of("profile"), outside = user_folder().path_of("outside");
    for (const char* file : {"profile/settings.cfg", "profile/logs/today.log", "profile/account.cfg", "profile/.device",
             "profile/saves/settings.cfg", "profile/saves/old/1.json", "profile/kept/.hidden", "outside/diary.txt"})
        user_folder().write(file, "x");
    // Links to a folder at the top and deeper down, and one to a file. Each must be removed as a
    // link, without touching what it leads to.
    fs::create_directory_symlink(outside, root / "pictures");
    fs::create_directory_symlink(outside, root / "saves/old/more");
    fs::create_symlink(outside / "diary.txt", root / "legal.cfg");

    // The eight are `account.cfg`, the two files in `saves`, the three links, and the folders
    // `saves/old` and `saves`. `settings.cfg` is kept only at the top, and `kept` stays because
    // the hidden file in it does.
    EXPECT_EQ(LocalProfileWiper::wipe(root), 8);
    std::vector<std::string> left;
    for (const auto& entry : fs::recursive_directory_iterator(root))
        left.push_back(entry.path().lexically_relative(root));
    // The iterator's order is unspecified.
    std::ranges::sort(left);
    EXPECT_EQ(
        left, (std::vector<std::string>{".device", "kept", "kept/.hidden", "logs", "logs/today.log", "settings.cfg"}));
    EXPECT_TRUE(fs::exists(outside / "diary.txt"));
    EXPECT_EQ(LocalProfileWiper::wipe(root / "nowhere"), 0);
}
