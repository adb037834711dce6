/*
 * Exercises the main menu: choosing a mode, leaving and returning, layout at several window sizes,
 * the wheel prompt, the chip with live news, and the terms. Most tests start from Home, which
 * opens the menu in its constructor, and then act through the helpers of Desk. Anything that the
 * menu picks up while it opens has to be prepared first, or the menu has to be opened again.
 */
#include "engine/files/config_file.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/remote_config.h"
#include "game/home/menus/home/wheel_news.h"
#include "game/home/menus/terms/terms_acceptance.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "tests/home/menus/desk.h"

namespace {

struct Home : Desk {
    Home() { go(MainMenu::SCENE); }
};

}

TEST_F(Home, RemembersTheSelectedMode)
{
    EXPECT_EQ(part<Button>("PlayButton").text(), "JOUER · LOCAL");
    choose("ModeTabs", 1);
    EXPECT_EQ(part<Button>("PlayButton").text(), "JOUER · VS IA");
    // Leaving for the shop and coming back shows that the selection survives the change of scene.
    press("BoutiqueTile");
    EXPECT_EQ(nav->current_scene_path(), "scenes/ui/shop/shop_screen");
    press("BackButton");
    EXPECT_EQ(nav->current_scene_path(), MainMenu::SCENE);
    EXPECT_EQ(part<SegmentedTabs>("ModeTabs").selected(), 1);
    press("PlayButton");
    EXPECT_EQ(nav->current_scene_path(), ModeSelectVsComputer::SCENE);
}

TEST_F(Home, TheButtonOpensWhatItShowedWhenPressed)
{
    // The second tap follows before the transition has had its 60 frames. The mode at the first
    // tap counts, so the late tap on the other tab must change neither the destination nor
    // selected_mode.
    tap(part<Button>("PlayButton").center());
    tap(part<SegmentedTabs>("ModeTabs").find<Button>("Tab1")->center());
    step(60);
    EXPECT_EQ(nav->current_scene_path(), ModeSelectLocal::SCENE);
    EXPECT_EQ(MainMenu::selected_mode, 0);
}

TEST_F(Home, StaysOpenIfAnotherScreenCannotOpen)
{
    // Opening fails after the button was pressed, so the menu must take back its preparations for
    // leaving: the button works again and the screen is fully opaque.
    break_scene(ModeSelectLocal::SCENE);
    press("PlayButton");
    EXPECT_EQ(nav->current_scene_path(), MainMenu::SCENE);
    EXPECT_FALSE(part<Button>("PlayButton").is_disabled());
    EXPECT_EQ(static_cast<Control*>(tree.current_scene())->opacity(), 1);
}

/// Checks that all buttons are on the screen, are large enough, and don't overlap.
static void _expect_free_buttons(const Control& screen, Vec2 room)
{
    std::vector<Button*> buttons = screen.all<Button>();
    // Hidden buttons are dropped first, since some tiles are shown only in one orientation and
    // their places don't matter in the other.
    std::erase_if(buttons, [](const Button* button) { return !button->is_shown(); });
    for (const Button* button : buttons) {
        const Rect place = button->interface_rect();
        SCOPED_TRACE(fmt::format("{} in {} x {}", button->name(), room.x, room.y));
        EXPECT_GE(std::min(place.size.x, place.size.y), 47);
        EXPECT_TRUE(place.position.x >= -1 && place.position.y >= -1 && place.end().x <= room.x + 1
            && place.end().y <= room.y + 1)
            << place.position.x << ", " << place.position.y;
        // Comparing addresses visits each pair once. A button inside another may overlap it.
        // Shrinking by 1 lets neighbours touch: a button that ends at 100 counts as ending at 99,
        // so one that starts at 100 is free.
        for (const Button* other : buttons)
            if (other < button && !other->is_ancestor_of(*button) && !button->is_ancestor_of(*other))
                EXPECT_TRUE(place.grown(-1).intersection(other->interface_rect()).is_empty()) << other->name();
    }
}

TEST_F(Home, FitsEveryScreen)
{
    for (const Vec2 window :
        {Vec2(320, 568), {360, 640}, {390, 844}, {568, 320}, {667, 375}, {844, 390}, {768, 1024}, {1280, 720}}) {
        hold(window);
        _expect_free_buttons(*static_cast<Control*>(tree.current_scene()), metrics->viewport_size);
        // Landscape shows the tutorial tile and captions, portrait the help button and the audio
        // rail instead. 844 x 390 is wide, 768 x 1024 is not.
        const bool is_wide = window.x > window.y;
        EXPECT_EQ(part("TutorielTile").is_shown(), is_wide);
        EXPECT_EQ(part("HelpButton").is_shown(), !is_wide);
        EXPECT_EQ(part("AudioRail").is_shown(), !is_wide);
        EXPECT_EQ(part("ClassementTile").find<Control>("CaptionLabel")->is_shown(), is_wide);
    }
}

TEST_F(Home, ChoosingAModeMovesNothing)
{
    struct Card : Button {
        Card() { set_minimum_size(Vec2(48)); }
    };
    // Home has already opened the menu by now, so the card appears only once change_scene below
    // builds the menu again.
    scenes::add<Card>(MainMenu::ACCOUNT_CARD);
    hold({390, 844});
    // The top 47 units are blocked, which leaves 844 - 47 = 797 of the height. The change is made
    // known by announce().
    device.script().safe_area = {{0, 47}, {390, 797}}; // below the camera
    device.announce();
    tree.change_scene(MainMenu::SCENE);
    step(10);
    // The mode changes the text of the play button, and that must not shift the tiles around it.
    const Rect tile = part("ClassementTile").interface_rect();
    choose("ModeTabs", 1);
    EXPECT_EQ(part("ClassementTile").interface_rect(), tile);
}

TEST_F(Home, TheTitleKeepsClearOfLongNames)
{
    hold({960, 600});
    auto& lead = part("Lead");
    // A block 300 wide takes the place of a long name and pushes against the title.
    lead.add<Control>().set_minimum_size({300, 40});
    step(2);
    EXPECT_TRUE(part("TitleLockup").interface_rect().intersection(lead.interface_rect()).is_empty());
}

TEST_F(Home, AnnouncesEachRewardOfTheWheelOnce)
{
    // Lets the test decide which prizes are waiting; without a free spin, only these can cause the
    // prompt.
    struct Wheel : WheelNews {
        bool has_free_spin_available() const override { return false; }
        std::vector<std::string> unrevealed_transactions() const override { return won; }
        std::vector<std::string> won;
    } wheel;
    tree.provide_service<WheelNews>(wheel);
    // The menu was opened before this service existed, so it is left and opened again.
    go("a");
    go(MainMenu::SCENE);
    // Reports a change and tells whether the prompt is shown. It doesn't answer the prompt, so an
    // open one stays open for the next call.
    const auto asks = [&] {
        wheel.unrevealed_changed.emit();
        step(30);
        const auto* prompt = tree.current_scene()->find<ConfirmModal>("WheelPrompt");
        return prompt && prompt->is_shown();
    };
    EXPECT_FALSE(asks());
    wheel.won = {"1", "2"};
    EXPECT_TRUE(asks());
    // The open prompt was raised for "1" and "2". The third prize must not count as announced
    // along with them, so it asks again after this prompt is closed.
    wheel.won.push_back("3"); // won while the question is open
    EXPECT_TRUE(asks());
    part<ConfirmModal>("WheelPrompt").tertiary_button()->press();
    step(30);
    EXPECT_TRUE(asks()) << "the third prize is new";
    part<ConfirmModal>("WheelPrompt").primary_button()->press();
    step(30);
    EXPECT_EQ(nav->current_scene_path(), "scenes/ui/fortune_wheel/fortune_wheel_screen");
    // All three prizes have been announced by now. They are still unrevealed, but returning to the
    // menu must not raise the question again.
    go(MainMenu::SCENE);
    EXPECT_FALSE(asks());
}

TEST_F(Home, ShowsPlayersOnlineAndTheLatestWinners)
{
    auto& chip = tree.current_scene()->add<LiveOnlineChip>();
    const auto text = [&] { return chip.all<Label>().front()->text(); };
    // A count of 0 also sets the first value of `online` to false, so the chip has no number to
    // show and relies on the winners alone.
    const auto tell = [&](int online, std::initializer_list<const char*> winners) {
        LiveRecord record{.ok = true, .online = {online > 0, online}};
        for (const char* name : winners)
            record.feed.entries.push_back({.name = name});
        chip.apply(record);
    };
    EXPECT_FALSE(chip.is_shown());
    tell(100, {"a", "b", "c", "d"});
    EXPECT_TRUE(chip.is_shown());
    EXPECT_EQ(text(), "100 en ligne");
    tell(200, {"a", "b", "c", "d"});
    // After 20 frames the number is somewhere between 100 and 200; after 60 more it has arrived.
    step(20);
    EXPECT_NE(text(), "100 en ligne");
    EXPECT_NE(text(), "200 en ligne") << "the number counts up";
    step(60);
    EXPECT_EQ(text(), "200 en ligne");
    std::string letters;
    for (int i = 0; i < 5; i++) {
        // Collects the first letter of the text after each period. The chip goes through three
        // winners, then the count, then starts over: a, b, c, 2 (from "200 en ligne"), a. The
        // fourth winner, d, is never shown.
        tree.run_for(LiveOnlineChip::ROTATE_S);
        letters += text().front();
    }
    EXPECT_EQ(letters, "abc2a");
    // With no count, the winner appears at once instead of after a period; with neither, the chip
    // hides.
    tell(0, {"e"});
    EXPECT_EQ(text(), "e a gagné · à l'instant");
    tell(0, {});
    EXPECT_FALSE(chip.is_shown());
}

TEST_F(Home, StaysOpenIfTheShopIsDisabled)
{
    service<RemoteConfig>().apply_config({{"features", {{"shop", {{"enabled", false}}}}}});
    press("BoutiqueTile");
    EXPECT_EQ(nav->current_scene_path(), MainMenu::SCENE);
}

using FirstStart = Desk;

TEST_F(FirstStart, AsksForTheTermsUntilTheyAreAccepted)
{
    // This test uses Desk itself, because Home would open the menu before the display is set.
    device.script().has_display = true;
    const auto& online = service<BackendTransport>();
    // The question is raised when the menu opens, so each call leaves the menu and enters it
    // again. The result is null if nothing is asked.
    const auto question = [&] {
        go("a");
        go(MainMenu::SCENE);
        return nav->topmost_popup();
    };
    ASSERT_TRUE(question());
    nav->back_requested();
    tap({5, 5});
    step(30);
    ASSERT_TRUE(nav->topmost_popup()) << "only an answer closes the question";
    // Refusing asks the device to quit and must leave no trace: neither an acceptance nor a login.
    nav->topmost_popup()->tertiary_button()->press();
    step(30);
    EXPECT_TRUE(device.wants_quit());
    EXPECT_FALSE(TermsAcceptance::is_accepted());
    EXPECT_FALSE(online.is_authenticated());

    ASSERT_TRUE(question());
    nav->topmost_popup()->primary_button()->press();
    step(30);
    EXPECT_FALSE(nav->topmost_popup());
    EXPECT_TRUE(online.is_authenticated());
    // Read from the file after the answer, so this checks what was really stored. The time may
    // differ by one second.
    const ConfigFile record("legal.cfg");
    EXPECT_EQ(text_in(record.section("terms"), "accepted_version"), TermsAcceptance::CURRENT_VERSION);
    EXPECT_NEAR(double(int_in(record.section("terms"), "accepted_at")), double(tree.clock().unix_seconds()), 1);
    EXPECT_FALSE(question());

    // An acceptance counts only for the version it names. Overwriting it with another version must
    // bring the question back, although the player has accepted before.
    ConfigFile older("legal.cfg");
    older.set("terms", "accepted_version", "2025-01-01");
    older.save();
    EXPECT_TRUE(question());
}
