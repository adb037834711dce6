/*
 * Operates the settings menu as a player would, through its switches, lists, sliders and buttons,
 * and checks the settings, the file and the device behind them. The fixture opens the menu over
 * the main menu and fills in the features that the rest of the game may offer. Account deletion is
 * a coroutine that waits for a signal, so a test decides when the server answers and what the
 * player does until then. The same menu is also tested as a dialog, and two small buttons outside
 * it are checked against the same settings.
 */
#include "engine/files/config_file.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/slider.h"
#include "engine/ui/widgets/switch.h"
#include "game/interface/settings_screen/account_removal.h"
#include "game/interface/settings_screen/audio_mute_button.h"
#include "game/interface/settings_screen/open.h"
#include "game/interface/settings_screen/settings_menu.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/interface/settings_screen/view_mode_toggle_button.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/ludo/match/game_setup.h"
#include "tests/interface/navigation/navigation_stage.h"

namespace {

struct SettingsScreen : NavigationStage {
    SettingsScreen()
    {
        tree.start_service<GameSetup>();
        open_settings_screen(tree);
        offers = &service<SettingsOffers>();
    }
    // Starts from the main menu each time, so every call builds a new settings menu with the
    // offers and the language of that moment. The steps let the change of screens finish. If
    // another screen is current, the cast throws and the test fails.
    SettingsMenu& push()
    {
        nav->reset("scenes/ui/main_menu");
        step(3);
        nav->push(std::string(SettingsMenu::SCENE));
        step(3);
        return dynamic_cast<SettingsMenu&>(*tree.current_scene());
    }
    // Call this before push() so that the menu is built with these features. No address for a
    // privacy policy is given, which one test relies on.
    void offer_all()
    {
        offers->has_commentary = offers->has_mission_feedback = offers->has_friend_notices = true;
        offers->reset_tutorial_tips = [] { };
        offers->delete_account = [this] { return _delete(this); };
        offers->wipe_local_profile = [this] { wipes++; };
        offers->terms_url = "https://example.org/conditions/";
    }
    // The reply must be complete before the signal is emitted, because the waiting coroutine reads
    // it when it resumes.
    void answer(bool ok)
    {
        reply = {ok, ok ? "" : "La suppression a échoué."};
        replied.emit();
        step(2);
    }
    /// Presses the main button of the open question or notice, and returns its title.
    std::string confirm()
    {
        auto* dialog = dynamic_cast<ConfirmModal*>(nav->topmost_popup());
        // An empty title means that no dialog was open, so comparing the result with a title also
        // proves that the dialog appeared.
        if (!dialog)
            return "";
        // The title is copied before the press, since pressing the button may close the dialog.
        const std::string title = dialog->find<Label>(ModalBase::TITLE_NODE)->text();
        // The steps afterwards give the dialog time to close and a following one time to open.
        dialog->primary_button()->press();
        step(30);
        return title;
    }

    SettingsOffers* offers;
    SettingsOffers::Answer reply;
    Signal<> replied;
    int wipes = 0;

private:
    // A static function with a pointer, not a coroutine lambda: the parameter is copied into the
    // coroutine frame, while the captures of a lambda would be lost if the lambda were destroyed
    // during the wait.
    static Task<SettingsOffers::Answer> _delete(SettingsScreen* self)
    {
        co_await self->replied;
        co_return self->reply;
    }
};

}

TEST_F(SettingsScreen, EachControlChangesItsSettingImmediatelyAndPermanently)
{
    offer_all();
    SettingsMenu& menu = push();
    const std::string before = *user_folder().read(SettingsManager::SETTINGS_PATH);
    step(10);
    EXPECT_EQ(*user_folder().read(SettingsManager::SETTINGS_PATH), before) << "opening the menu changes nothing";

    // Pointers to members let one loop compare each switch with its own setting. A new switch
    // needs only a line here.
    const std::pair<const char*, Setting<bool> SettingsManager::*> SWITCHES[] = {
        {"BoardPanZoomCheck", &SettingsManager::board_pan_zoom_enabled},
        {"CameraFocusCheck", &SettingsManager::camera_auto_focus_enabled},
        {"CameraShakeCheck", &SettingsManager::camera_shake_enabled},
        {"ReduceMotionCheck", &SettingsManager::reduce_motion_enabled},
        {"IdleDriftCheck", &SettingsManager::idle_drift_setting_enabled},
        {"MissionFeedbackCheck", &SettingsManager::mission_feedback_enabled},
        {"FriendOnlineCheck", &SettingsManager::friend_online_notifications_enabled},
        {"PieMenuCheck", &SettingsManager::pie_menu_enabled},
        {"ValidateMovesCheck", &SettingsManager::validate_moves_enabled},
    };
    for (const auto& [name, setting] : SWITCHES) {
        // Read before the press, so the test doesn't depend on the default of the setting.
        const bool was_on = settings->*setting;
        auto* control = menu.find<Switch>(name);
        ASSERT_TRUE(control) << name;
        EXPECT_EQ(control->is_on(), was_on) << name;
        control->press();
        EXPECT_EQ(settings->*setting, !was_on) << name;
    }
    // Each entry holds the list, the position of the item to choose, counted from 0, and a
    // function that reads the setting. The setting must afterwards equal the position. For the
    // language the function gives 1 for English, the second item.
    const std::tuple<const char*, int, std::function<int()>> CHOICES[] = {
        {"CommentatorOption", 1, [&] { return int(settings->commentator_mode); }},
        {"GraphicsQualityOption", 1, [&] { return int(settings->graphics_quality); }},
        {"BoardViewOption", 2, [&] { return int(settings->board_view_mode); }},
        {"DragMagnetOption", 2, [&] { return int(settings->drag_magnet_level); }},
        {"LanguageOption", 1, [&] { return int(settings->language_code.get() == "en"); }},
    };
    for (const auto& [name, item, now] : CHOICES) {
        menu.find<DropDown>(name)->press();
        // Pressing the list opens a popup menu elsewhere in the tree, so it is searched from the
        // root. The last one found is taken as the one just opened.
        tree.root().all<PopupMenu>().back()->all<Button>()[std::size_t(item)]->press();
        EXPECT_EQ(now(), item) << name;
    }
    // Muted before the sliders are moved, so that the check after the loop can show that moving
    // them ends it.
    settings->music_muted = true;
    const std::pair<const char*, Setting<double> SettingsManager::*> SLIDERS[] = {
        {"MusicVolumeSlider", &SettingsManager::music_volume},
        {"SfxVolumeSlider", &SettingsManager::sfx_volume},
        {"CommentatorVolumeSlider", &SettingsManager::commentator_volume},
    };
    for (const auto& [name, setting] : SLIDERS) {
        // One press of the left key lowers the volume by 0.05, for example from 0.8 to 0.75. The
        // comparison allows a tiny difference because such fractions are not exact.
        const double was = settings->*setting;
        menu.find<Slider>(name)->grab_focus();
        tree.input().push({.kind = InputEvent::Kind::KEY_DOWN, .key = Key::LEFT});
        step();
        EXPECT_NEAR(settings->*setting, was - 0.05, 1e-9) << name;
    }
    EXPECT_FALSE(settings->music_muted) << "moving the slider turns the sound on again";

    const ConfigFile file{std::string(SettingsManager::SETTINGS_PATH)};
    // The settings have different value types, so they are compared through their common base,
    // which knows the section, the key and the stored form. No further step is needed, because the
    // last slider was followed by one.
    for (const StoredSetting* setting : std::initializer_list<const StoredSetting*>{&settings->music_volume,
             &settings->pie_menu_enabled, &settings->language_code, &settings->board_view_mode})
        EXPECT_EQ(file.section(setting->section)[setting->key], setting->stored()) << setting->key;
}

/// Returns all texts on the screen as the player sees them.
static std::string _texts_on(const Node& screen)
{
    std::string texts;
    for (const Label* label : screen.all<Label>())
        texts += label->shown_text() + "\n";
    return texts;
}

TEST_F(SettingsScreen, AllTextsFollowTheLanguageAtOnce)
{
    offer_all();
    const SettingsMenu& menu = push();
    settings->language_code = "en";
    // Read without a step after the change, so the labels must already be translated.
    const std::string texts = _texts_on(menu);
    // Makes sure that the volume figures are among the collected texts.
    EXPECT_NE(texts.find("80%"), texts.npos) << texts;
    // A menu built in English is the reference. A label that missed the change of language would
    // still differ from it.
    EXPECT_EQ(texts, _texts_on(push()));
}

TEST_F(SettingsScreen, ChoicesMoveBelowTitlesThatAreLongerInAnotherLanguage)
{
    offer_all();
    // The screen must be this narrow for the longer French title to leave no room for the list
    // beside it.
    turn_to({320, 568});
    const SettingsMenu& menu = push();
    // The box around the list is a column when the title stands above it. The direction is read
    // anew at each call, because the same menu is checked in both languages.
    const auto is_below_title = [&menu] {
        return dynamic_cast<const Box&>(*menu.find<DropDown>("CommentatorOption")->parent()).direction() == Box::COLUMN;
    };
    settings->language_code = "en";
    step(3);
    EXPECT_FALSE(is_below_title());
    settings->language_code = "fr";
    step(3);
    EXPECT_TRUE(is_below_title());
}

TEST_F(SettingsScreen, SettingsOfMissingFeaturesAreHidden)
{
    const char* OFFERED[] = {"CommentatorOption", "CommentatorVolumeSlider", "MissionFeedbackCheck",
        "FriendOnlineCheck", "TutorialHintsResetButton", "AccountCaption", "DeleteAccountRow", "LegalSection"};
    // Each push builds a new menu, first without any offers and then, in the second loop, with all
    // of them.
    for (const char* name : OFFERED)
        EXPECT_FALSE(push().find(name)) << name;
    offer_all();
    for (const char* name : OFFERED)
        EXPECT_TRUE(push().find(name)) << name;
    // The legal section is shown, but without a button for the document whose address was not
    // given.
    EXPECT_FALSE(push().find("PrivacyPolicyButton"));
    push().find<Button>("TermsButton")->press();
    EXPECT_EQ(device.opened, std::vector<std::string>{"https://example.org/conditions/"});
}

TEST_F(SettingsScreen, IsAScreenOrADialogOverTheMatch)
{
    offer_all();
    SettingsMenu& menu = push();
    EXPECT_TRUE(menu.is_shown());
    tap({5, 400});
    EXPECT_EQ(screen(), SettingsMenu::SCENE) << "a tap outside the cards doesn't close the menu";
    menu.find<Button>("BackButton")->press();
    step(3);
    EXPECT_EQ(screen(), "scenes/ui/main_menu");

    // Added to a control instead of being pushed, the menu acts as a dialog. It stays hidden until
    // show() and leaves out the account and legal parts even though they are offered.
    auto& dialog = static_cast<Control*>(tree.current_scene())->add<SettingsMenu>();
    EXPECT_FALSE(dialog.is_shown());
    EXPECT_FALSE(dialog.find("DeleteAccountRow"));
    EXPECT_FALSE(dialog.find("LegalSection"));
    // Changed while the dialog is hidden, so its switch has to take over the new value when it is
    // shown.
    settings->pie_menu_enabled = true;
    // The main button, the closing button, a tap beside the card and the back request. The dialog
    // is shown again before each of them.
    const std::function<void()> WAYS_OUT[] = {[&] { dialog.primary_button()->press(); },
        [&] { dialog.find<Button>(ModalBase::CLOSE_NODE)->press(); }, [&] { tap({5, 400}); },
        [&] { nav->back_requested(); }};
    for (const auto& leave : WAYS_OUT) {
        dialog.show();
        step(30);
        EXPECT_TRUE(dialog.find<Switch>("PieMenuCheck")->is_on()) << "the setting was changed elsewhere";
        leave();
        step(30);
        EXPECT_FALSE(dialog.is_shown());
    }
}

TEST_F(SettingsScreen, DeletingTheAccountContinuesOnOtherScreens)
{
    offer_all();
    auto* button = push().find<Button>("DeleteAccountButton");
    button->press();
    step(30);
    EXPECT_EQ(confirm(), "Supprimer ton compte ?");
    // The button stays disabled while the answer is pending, so a second deletion can't be
    // started.
    EXPECT_TRUE(button->is_disabled());
    EXPECT_EQ(button->text(), "Suppression…");
    answer(false);
    EXPECT_FALSE(button->is_disabled());
    EXPECT_EQ(button->text(), "Supprimer");
    EXPECT_EQ(wipes, 0);
    // The failure is told in a notice, which has to be closed before the next attempt.
    EXPECT_EQ(confirm(), "Suppression impossible");

    button->press();
    step(30);
    confirm();
    // The menu is left while the deletion is still running, so the button is not used from here
    // on.
    nav->back();
    step(3);
    answer(true);
    // The local profile is wiped when the server agrees, before the player has closed the notice.
    // Closing it wipes the profile a second time and then quits with arguments for a restart.
    EXPECT_EQ(wipes, 1);
    EXPECT_FALSE(device.wants_quit());
    EXPECT_EQ(confirm(), "Compte supprimé");
    EXPECT_EQ(wipes, 2);
    EXPECT_TRUE(device.wants_quit());
    EXPECT_TRUE(device.restart_arguments());
}

TEST_F(SettingsScreen, TheSmallButtonsFollowTheSettings)
{
    auto& root = tree.root();
    auto& music = root.add<AudioMuteButton>();
    auto& other = root.add<AudioMuteButton>();
    auto& effects = root.add<AudioMuteButton>(AudioMuteButton::SFX);
    music.press();
    EXPECT_TRUE(settings->music_muted);
    // Only the first button was pressed. The other one on the same channel follows through the
    // setting, while the effects button keeps its own state.
    EXPECT_EQ(other.get_visual_state(), "music:muted");
    EXPECT_EQ(other.tooltip(), "Réactiver la musique");
    EXPECT_EQ(effects.get_visual_state(), "sfx:on");
    other.set_channel(AudioMuteButton::SFX);
    EXPECT_EQ(other.get_visual_state(), "sfx:on");

    service<GameSetup>().mode = GameSetup::LOCAL;
    auto& view = root.add<ViewModeToggleButton>();
    EXPECT_EQ(view.get_visual_state(), "2d");
    view.press();
    EXPECT_EQ(settings->board_view_mode, SettingsManager::IMMERSIVE);
    EXPECT_EQ(view.get_visual_state(), "3d");
    EXPECT_EQ(view.tooltip(), "Passer en 2D");
}
