/*
 * Covers the screens on which a match is set up, for players on one device, against the computer
 * and, for layout only, online. Setup reads rules, seats and summary pills from the current scene,
 * while choices are checked both there and in GameSetup. Several tests leave a screen and open it
 * again to find out what is remembered. The last ones follow the way from the menu into a running
 * match.
 */
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/switch.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/home/menus/setup/match_setup_kit.h"
#include "game/ludo/match/rules_preference.h"
#include "game/ludo/match/save_manager.h"
#include "game/ludo/rules/rules_summary.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/match_scene.h"
#include "tests/home/menus/desk.h"

namespace {

// The helpers look their controls up anew on each call, so they keep working after the test opens
// another scene.
struct Setup : Desk {
    RulesSetupPanel& rules() const { return part<RulesSetupPanel>("RulesSetupPanel"); }
    void pick(std::string_view card) { press(card); }
    bool is_on(std::string_view rule) const { return part<Switch>(rule).is_on(); }
    bool is_off_limits(std::string_view rule) const { return part<Switch>(rule).is_disabled(); }
    std::string pill(const std::string& key) const
    {
        return part<MatchSetupSummary>("MatchSetupSummary").pill_text(key);
    }
    std::vector<int> shown_seats() const
    {
        std::vector<int> seats;
        for (int seat = 0; seat < 4; seat++)
            if (part(fmt::format("Seat{}", seat)).is_shown())
                seats.push_back(seat);
        return seats;
    }
    // Turns a person's seat into a computer's, or back again.
    void swap(int seat) { part(fmt::format("Seat{}", seat)).find<Button>("ActionButton")->press(); }
    // Levels are tabs within the seat, counted from 0 (Facile) to 2 (Difficile).
    void set_level(int seat, int level)
    {
        part(fmt::format("Seat{}", seat)).find<Button>(fmt::format("Tab{}", level))->press();
    }
};

}

TEST_F(Setup, RulesComeFromAPresetOrAreCustom)
{
    go(ModeSelectLocal::SCENE);
    EXPECT_TRUE(setup->rules.is_tamo());
    EXPECT_FALSE(part("CustomBlocks").is_shown());
    EXPECT_EQ(rules_summary::rules_text(setup->rules),
        "2 dés, on rejoue sur double 6 · aucune case protégée · barrières, le double 6 brise la porte · capturé gardé "
        "en otage");

    // The win format is chosen before the preset, to check that picking a preset doesn't reset it.
    pick("FullRankingCard");
    pick("ClassicCard");
    EXPECT_EQ(rules_summary::recap_text(setup->rules),
        "1 dé, on rejoue après un 6 · cases sûres et départs protégés · barrières · capturé renvoyé à la Maison · "
        "classement complet");
    EXPECT_EQ(pill("rules") + pill("win"), "ClassiqueClassement complet");

    // Custom rules start with those of the preset.
    pick("CustomCard");
    EXPECT_TRUE(part("CustomBlocks").is_shown() && is_on("SafeCheck"));
    // These rules don't fit a single die, so their switches are locked rather than merely off.
    EXPECT_TRUE(is_off_limits("MergeCheck") && is_off_limits("GateCheck") && is_off_limits("HostageCheck"));
    EXPECT_TRUE(part("RerollTabs").find<Button>("Tab2")->is_disabled());
    choose("RerollTabs", 0);
    // Hidden labels may keep their old text, so only the shown ones count.
    for (const Label* label : part("DiceBlock").all<Label>())
        EXPECT_FALSE(label->is_shown() && label->text().find("PUIS on rejoue") != std::string::npos)
            << "nobody rolls again";
    // Changing the number of dice replaces the reroll rule, even though "none" was chosen just
    // before: two dice give a reroll on double six, one die a reroll on six. Merging is switched
    // on and off along with it. Back at one die, the rules equal the classic preset again.
    choose("DiceTabs", 1);
    EXPECT_TRUE(is_on("MergeCheck") && is_on("GateCheck") && !is_off_limits("GateCheck"));
    EXPECT_EQ(setup->rules.reroll_rule, RerollRule::ON_DOUBLE_SIX);
    choose("DiceTabs", 0);
    EXPECT_EQ(setup->rules.reroll_rule, RerollRule::ON_SIX);
    EXPECT_FALSE(is_on("MergeCheck"));
    EXPECT_EQ(RulesSetupPanel::preset_of(setup->rules), RulesSetupPanel::CLASSIC);
    EXPECT_EQ(pill("rules"), "Personnalisé") << "custom rules stay custom, even if they match a preset";
}

TEST_F(Setup, RulesAreRememberedButVariantsAreNot)
{
    // Variants can be chosen only if they are playable, so they are enabled before the screen
    // opens.
    setup->playable_variants = {"arsenal", "runner"};
    go(ModeSelectLocal::SCENE);
    pick("ClassicCard");
    pick("ArsenalCard");
    EXPECT_EQ(setup->freestyle_variant, "arsenal");
    EXPECT_EQ(pill("rules"), "Classique · Arsenal");
    EXPECT_TRUE(part<Button>("RunnerCard").is_disabled()) << "a race can't be played by several people on one device";
    // Seats 3, 2 and 1 go to the computer one by one. The race is locked until seat 0 is the only
    // person left.
    swap(3);
    swap(2);
    EXPECT_TRUE(part<Button>("RunnerCard").is_disabled());
    swap(1);
    EXPECT_FALSE(part<Button>("RunnerCard").is_disabled());
    pick("RunnerCard");
    // A race brings its own win format, and the summary and the cards must agree on it.
    EXPECT_EQ(pill("rules") + ", " + pill("win"), "Runner, Classement complet");
    EXPECT_EQ(part<ChoiceGroup>("WinCards").selected(), int(WinFormat::FULL_RANKING));
    // A second person joins, so the race that was already chosen has to be given up.
    swap(3);
    EXPECT_EQ(setup->freestyle_variant, "");

    // Changes only the rules in memory. Reopening the screen restores the stored choice, the
    // classic rules, and the variant is gone from the pill.
    setup->rules = MatchRules::tamo();
    go("a");
    go(ModeSelectLocal::SCENE);
    EXPECT_TRUE(setup->rules.equals(MatchRules::classic()));
    EXPECT_EQ(pill("rules"), "Classique");
    // The second value marks the rules as custom, so the pill doesn't name the preset although the
    // rules match one.
    RulesPreference{MatchRules::tamo(), true}.save_choice();
    go("a");
    go(ModeSelectLocal::SCENE);
    EXPECT_EQ(pill("rules"), "Personnalisé");
}

TEST_F(Setup, ATableOfPeopleMayHaveComputerPlayers)
{
    go(ModeSelectLocal::SCENE);
    EXPECT_EQ(pill("players"), "4 joueurs");
    // The pill names a level only if the computer players share it: with seat 1 at level 0 and
    // seat 2 at level 2 it is left out, and with both at 2 it reads "Difficile".
    swap(1);
    EXPECT_EQ(pill("players"), "4 joueurs · 1 IA (Facile)");
    swap(2);
    set_level(2, 2);
    EXPECT_EQ(pill("players"), "4 joueurs · 2 IA");
    set_level(1, 2);
    EXPECT_EQ(pill("players"), "4 joueurs · 2 IA (Difficile)");
    // Seat 2 goes back to a person because a table for two uses seats 0 and 2. Seat 1 still
    // belongs to the computer but is hidden, so it counts neither in the pill nor for the mode.
    swap(2);
    choose("PlayerCountTabs", 0);
    EXPECT_EQ(shown_seats(), (std::vector{0, 2}));
    EXPECT_EQ(pill("players"), "2 joueurs");
    press("PlayButton");
    EXPECT_EQ(setup->mode, GameSetup::LOCAL) << "the computer's seat is not used";

    go(ModeSelectLocal::SCENE);
    // With three players, seat 1 returns and is still the computer's, so the same screen now
    // starts a match against the computer.
    choose("PlayerCountTabs", 1);
    EXPECT_EQ(shown_seats(), (std::vector{0, 1, 2}));
    press("PlayButton");
    EXPECT_EQ(setup->mode, GameSetup::VS_COMPUTER);
}

TEST_F(Setup, EachTableKeepsItsOwnSeats)
{
    // The second round shows that visiting one table hasn't changed the seats of the other.
    for (int visit = 0; visit < 2; visit++) {
        go(ModeSelectVsComputer::SCENE);
        EXPECT_EQ(pill("players"), "4 joueurs · 3 IA (Facile)");
        go(ModeSelectLocal::SCENE);
        EXPECT_EQ(pill("players"), "4 joueurs");
    }
    // The local table must take its seats from its own last choice, not from whatever is left in
    // GameSetup.
    setup->player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI}; // set by a continued match
    go("a");
    go(ModeSelectLocal::SCENE);
    EXPECT_EQ(pill("players"), "4 joueurs");
}

TEST_F(Setup, AllSetupScreensFitSmallPhonesInLandscape)
{
    hold({568, 320});
    for (const std::string_view scene :
        {ModeSelectLocal::SCENE, ModeSelectVsComputer::SCENE, ModeSelectOnline::SCENE}) {
        go(scene);
        // Cards must end before the margin at the right edge; a card that is too wide would be cut
        // off on this narrow window.
        for (const PanelBox* card : tree.current_scene()->all<PanelBox>())
            if (card->is_shown())
                EXPECT_LE(card->interface_rect().end().x, 568 - ScreenFrame::SCREEN_MARGIN) << scene;
    }
}

TEST_F(Setup, ThePlayButtonIsCompletelyVisibleInLandscape)
{
    // With a save, the screen also has a button for loading, which takes up room and must fit too.
    user_folder().write("saves/a.json", R"({"version": 1, "name": "a", "pawns": [{"id": 0, "state": 0}]})");
    scenes::add<Control>(ModeSelectLocal::LOAD_SCENE);
    for (const Vec2 window : {Vec2(568, 320), {640, 320}, {640, 360}, {740, 360}, {812, 375}, {844, 390}})
        for (const std::string_view scene : {ModeSelectLocal::SCENE, ModeSelectVsComputer::SCENE}) {
            hold(window);
            // The notch takes 47 on both sides and another 21 are lost at the bottom: 812 x 375
            // leaves 718 x 354.
            if (window.x > 800) // these have a notch
                device.script().safe_area = {{47, 0}, window - Vec2(94, 21)};
            device.announce();
            go(scene);
            EXPECT_LE(part("PlayButton").interface_rect().end().y, window.y) << scene << window.x << " " << window.y;
            EXPECT_LE(part("LoadGameButton").interface_rect().end().y, window.y)
                << scene << window.x << " " << window.y;
        }
}

TEST_F(Setup, ComputerPlayersShareALevelOrHaveTheirOwn)
{
    // Starts with the wrong mode to check that opening the screen corrects it.
    setup->mode = GameSetup::LOCAL;
    go(ModeSelectVsComputer::SCENE);
    EXPECT_EQ(setup->mode, GameSetup::VS_COMPUTER);
    EXPECT_EQ(setup->player_types, (std::array{GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI}));
    // A shared level is written to seat 0 too, so a seat that changes hands later already has it.
    choose("DifficultyTabs", 1);
    EXPECT_EQ(setup->ai_difficulties[0], AiDifficulty::GREEDY) << "also for seats that are played by people now";
    EXPECT_FALSE(part("Seat1").find<Control>("Difficulty")->is_shown());

    part<Switch>("PerSeatToggle").press();
    // Seat 3 now differs from the other two, which are still at level 1, so no shared tab is
    // selected (-1) and the pill names no level.
    set_level(3, 2);
    EXPECT_EQ(part<SegmentedTabs>("DifficultyTabs").selected(), -1);
    EXPECT_EQ(pill("players"), "4 joueurs · 3 IA");
    go("a");
    go(ModeSelectVsComputer::SCENE);
    EXPECT_TRUE(part<Switch>("PerSeatToggle").is_on());

    // With two seats, only seat 2 is an opponent. Giving it to a person leaves no computer player,
    // so the level can't be chosen any more.
    choose("SeatCountTabs", 0);
    EXPECT_FALSE(part("PerSeatRow").is_shown()) << "there is only one opponent";
    swap(2);
    EXPECT_TRUE(part("DifficultyTabs").find<Button>("Tab0")->is_disabled());
}

TEST_F(Setup, SavedMatchesAreOfferedIfThereAreAny)
{
    go(ModeSelectLocal::SCENE);
    // The button is missing from the scene altogether, not just hidden, so it can't be looked up
    // with part(), which would throw.
    EXPECT_FALSE(tree.current_scene()->find("LoadGameButton"));
    user_folder().write("saves/a.json", R"({"version": 1, "name": "a", "pawns": [{"id": 0, "state": 0}]})");
    ASSERT_EQ(service<SaveManager>().list_saves().size(), 1u);
    scenes::add<Control>(ModeSelectLocal::LOAD_SCENE);
    for (const std::string_view screen : {ModeSelectLocal::SCENE, ModeSelectVsComputer::SCENE}) {
        // The screen is left and opened again so that it notices the save.
        go("a");
        go(screen);
        press("LoadGameButton");
        EXPECT_EQ(nav->current_scene_path(), ModeSelectLocal::LOAD_SCENE);
    }
}

TEST_F(Setup, ANewMatchDoesNotContinueASaveWhoseLoadingWasInterrupted)
{
    // Loading takes an unknown number of frames, so this waits for the scene, but for 600 frames
    // at most, and then tells whether it was reached.
    const auto wait_for = [this](std::string_view scene) {
        for (int frame = 0; frame < 600 && nav->current_scene_path() != scene; frame++)
            step();
        return nav->current_scene_path() == scene;
    };
    user_folder().write("saves/a.json", R"({"version": 1, "name": "a", "pawns": [{"id": 0, "state": 0}]})");
    // The save is queued for the next match. Leaving during the loading screen means that this
    // match never starts, and the save must not stay queued for a later one.
    ASSERT_TRUE(service<SaveManager>().queue_load("a"));
    nav->reset(std::string(NavStack::MATCH_SCENE));
    ASSERT_TRUE(wait_for(NavStack::LOADING_SCENE));
    nav->reset(std::string(NavStack::MAIN_MENU_SCENE)); // or a room to which the player was invited
    ASSERT_TRUE(wait_for(NavStack::MAIN_MENU_SCENE));
    // Gives the interrupted loading time to finish; it must not pull the player out of the menu
    // afterwards.
    tree.run_for(3);
    ASSERT_EQ(nav->current_scene_path(), NavStack::MAIN_MENU_SCENE);
    go(ModeSelectLocal::SCENE);
    press("PlayButton");
    ASSERT_TRUE(wait_for(NavStack::MATCH_SCENE));
    EXPECT_FALSE(service<SaveManager>().is_resumed());
}

TEST_F(Setup, APillOpensItsSetting)
{
    hold({390, 844});
    go(ModeSelectLocal::SCENE);
    // Scrolling moves the sections, so their places are read again each time.
    const auto place = [&](const char* section) { return part(section).interface_rect().position.y; };
    press("Pill_win");
    EXPECT_LT(place("WinSection"), 400);
    press("Pill_players");
    EXPECT_GT(place("PlayersSection"), 60);
    // Without motion the section must be in place after 2 frames. The press() helper isn't used
    // here, because it would wait for 30 and hide a scroll that is still running.
    settings->reduce_motion_enabled = true;
    part<Button>("Pill_rules").press();
    step(2);
    EXPECT_NEAR(place("RulesSection"), 80, 1);
}

TEST_F(Setup, OpeningCustomRulesScrollsToThem)
{
    hold({360, 640});
    go(ModeSelectLocal::SCENE);
    part("PresetCards").all<ChoiceCard>()[RulesSetupPanel::CUSTOM]->press();
    step(30);
    // The dice must end up between the top bar and the decision card, since either of them could
    // cover them.
    const Rect dice = part("DiceTabs").interface_rect();
    EXPECT_GT(dice.position.y, part("TopBar").interface_rect().end().y);
    EXPECT_LT(dice.end().y, part("DecisionCard").interface_rect().position.y);
}

TEST_F(Setup, ThreeTapsLeadToTheFirstRoll)
{
    hold({390, 844});
    go(MainMenu::SCENE);
    const double start = double(tree.clock().milliseconds());
    // Taps at the place on the screen instead of calling the button, so a covered or misplaced
    // button would fail the test.
    const auto tap_button = [this](const char* name) { tap(part<Button>(name).center()); };
    const auto wait_for = [this](auto happened) {
        for (int frame = 0; frame < 600 && !happened(); frame++)
            step();
    };
    tap_button("PlayButton");
    wait_for([this] { return nav->current_scene_path() == ModeSelectLocal::SCENE; });
    tree.run_for(0.5); // the screen is not visible any sooner
    tap_button("PlayButton");
    const auto& turns = service<TurnManager>();
    // Having the turn isn't enough: the navigation may still be busy with its transition.
    wait_for([&] { return turns.can_local_player_roll() && !nav->read_state().busy; });
    auto& match = *dynamic_cast<MatchScene*>(tree.current_scene());
    const auto* die = match.find<Node3D>("Die0");
    const auto is_awake = [&] { return die->find<Node3D>("Light")->is_shown(); };
    wait_for(is_awake);
    // The die lies in the 3D world, so the camera converts its position into a point on the
    // screen.
    tap(match.camera().camera().project(die->global_position()));
    EXPECT_FALSE(turns.can_local_player_roll()) << "the dice are rolling";
    // The limit of 3.8 s covers the whole way, including the half second waited above.
    EXPECT_LT(double(tree.clock().milliseconds()) - start, 3800);
}
