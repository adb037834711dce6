/*
 * Saves, interrupts, reloads and finishes matches, and checks which files remain and what a
 * restored match contains. A test usually opens a match close to its end, emits turn_ended so that
 * there is progress to save, and then saves through the dialog or lets a pause of the device do
 * it. To continue a match it opens the list of saves, presses a row and waits for the new scene.
 * The fixture's match and hud point into the current scene, so they have to be cleared and found
 * again whenever a match is loaded. Saves made by the player and automatic ones follow different
 * rules about when they are replaced or deleted.
 */
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/table/pause/load_game_screen.h"
#include "tests/table/pause/paused_match.h"

namespace {

// Adds to the paused match some positions worth saving and the steps for loading one. Whoever
// calls await_match() must have set hud to null, because a hud that is still set ends the wait
// before it begins.
struct Saves : PausedMatch {
    /// Blue needs a six and a five to win. The other seats are far from home.
    std::vector<Pawn> nearly_won() const
    {
        std::vector<Pawn> pawns;
        // A seat owns four ids in a row, so seat 2 has pawns 8 to 11, and each starts at a
        // progress equal to its id. The lines below index pawns 0 to 3 and rely on seat 0 being
        // the first active one.
        for (const int seat : setup->get_active_players())
            for (int id = 4 * seat; id < 4 * seat + 4; id++)
                pawns.push_back({id, -1, PawnState::RING, id});
        // Both pawns receive the same value, including id 0, so the second needs its own id back.
        pawns[0] = pawns[1] = {0, -1, PawnState::FINI, BoardConfig::FINISH_PROGRESS};
        pawns[1].id = 1;
        // Pawn 2 reaches the end with the five (51 + 5 = 56) and pawn 3 with the six (50 + 6 =
        // 56). Exchanging the dice would not work, since 51 + 6 is too far.
        pawns[2] = {2, -1, PawnState::HOME_LANE, 51};
        pawns[3].progress = 50;
        return pawns;
    }
    void play_computers()
    {
        setup->mode = GameSetup::VS_COMPUTER;
        setup->player_count = 4;
        setup->player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    }
    /// Imitates the setup after a restart of the game and a visit to the screen for online play.
    void start_again()
    {
        // These values differ from those of play_computers(), so a restored match can have the
        // right ones only if they come from the save.
        setup->mode = GameSetup::ONLINE;
        setup->player_count = 3;
        setup->player_types.fill(GameSetup::HUMAN);
        setup->freestyle_variant = "runner";
        // The scene is about to be replaced. await_match() finds the new one.
        match = nullptr;
    }
    LoadGameScreen& list()
    {
        nav->reset(std::string(LoadGameScreen::SCENE));
        step(5);
        // The cast to a reference throws if another scene has been opened, so a test can't go on
        // with the wrong screen.
        return dynamic_cast<LoadGameScreen&>(*tree.current_scene());
    }
    /// Returns the match as a saved game contains it, without names and dates.
    static Json as_it_stands()
    {
        const auto game = service<SaveManager>().current_game();
        // Without a current game the result is an empty Json, which tests can still compare.
        return game ? game->to_dict() : Json();
    }
    void await_match()
    {
        // Gives the match up to 600 frames to appear. The HUD is looked up only once MatchMenu
        // exists, and finding it ends the loop.
        for (int frame = 0; frame < 600 && !hud; frame++) {
            step();
            match = dynamic_cast<MatchScene*>(tree.current_scene());
            if (match && match->interface_layer().find("MatchMenu"))
                hud = match->interface_layer().find<PlayerHUD>("PlayerHUD");
        }
        // A failed assertion leaves this helper and is reported, but the calling test continues.
        ASSERT_TRUE(hud);
    }
};

}

TEST_F(Saves, AMatchCanBeSavedContinuedAndWonWithTheKeyboard)
{
    for (const Vec2 window : {Vec2(390, 844), Vec2(844, 390)}) {
        play_computers();
        hold(window);
        open(nearly_won());
        // Without a finished turn the match counts as having nothing to lose.
        service<GameEvents>().turn_ended.emit(3, 0);
        key(Key::ESCAPE);
        EXPECT_EQ(question(), "Quitter la partie ?");
        // Two steps up move the focus to the button that saves first, and Enter presses it.
        key(Key::UP);
        key(Key::UP);
        key(Key::ENTER);
        EXPECT_EQ(question(), "Sauvegarder la partie");
        // Enter accepts the dialog without a name being typed. Since the player was leaving,
        // saving leads on to the main menu.
        key(Key::ENTER);
        EXPECT_EQ(nav->current_scene_path(), NavStack::MAIN_MENU_SCENE);

        start_again();
        // Must happen before await_match(), which would otherwise return with the old HUD.
        hud = nullptr;
        list();
        key(Key::TAB);
        key(Key::ENTER);
        await_match();
        EXPECT_EQ(setup->mode, GameSetup::VS_COMPUTER);
        EXPECT_TRUE(setup->is_ai(3));
        int winner = -1;
        // Connected after loading, because match now points to the restored scene.
        service<GameEvents>().victory.connect(match, [&](int seat) { winner = seat; });
        // The dice must be fixed before the space bar rolls them.
        match->dice().set_forced_pair(6, 5);
        key(Key::SPACE);
        show();
        // The second press of P reaches pawn 3, the one that needs the six. No key is pressed for
        // the five: it fits only pawn 2, and the match is won without further input.
        key(Key::P);
        key(Key::P);
        EXPECT_EQ(turns().get_active_pawn_id(), 3);
        key(Key::DIGIT_6);
        show();
        EXPECT_EQ(winner, 0);
    }
}

TEST_F(Saves, ClosingTheWindowAsksBeforeAMatchIsLost)
{
    play_computers();
    open(nearly_won());
    auto& menu = *match->interface_layer().find<MatchMenu>("MatchMenu");
    EXPECT_FALSE(menu.asks_before_closing()) << "no turn has been played yet";
    service<GameEvents>().turn_ended.emit(3, 0);
    // The first call opens the question and returns true, which keeps the window open. Calling
    // again while the question is still there returns false, so a second attempt closes the
    // window.
    EXPECT_TRUE(menu.asks_before_closing());
    EXPECT_FALSE(menu.asks_before_closing()) << "closing the window a second time confirms it";
    answer(false);
    // A save dialog that the player opened also holds the window back, and it must stay instead of
    // being replaced by the question.
    choose("SaveButton");
    EXPECT_TRUE(menu.asks_before_closing()) << "the player is about to save";
    EXPECT_EQ(question(), "Sauvegarder la partie");
    answer(false);
    EXPECT_TRUE(menu.asks_before_closing());
    // The first yes leads to the save dialog and the second saves. As closing the window started
    // this, the game then quits by itself.
    answer(true);
    answer(true);
    EXPECT_TRUE(service<Device>().wants_quit());
    EXPECT_EQ(service<SaveManager>().list_saves().size(), 1u);
    EXPECT_FALSE(menu.asks_before_closing());
    // The match was saved a moment ago, so the race alone must cause the question. The flag is
    // reset before the online mode is tried for the same reason.
    turns().runner_active = true;
    EXPECT_TRUE(menu.asks_before_closing()) << "a race can't be saved";
    answer(false);
    turns().runner_active = false;
    setup->mode = GameSetup::ONLINE;
    EXPECT_TRUE(menu.asks_before_closing()) << "leaving would let the other players win";
    answer(false);
    service<GameEvents>().game_over.emit({});
    EXPECT_FALSE(menu.asks_before_closing());
    key(Key::ESCAPE);
    EXPECT_FALSE(dialog().content_box()->all<Label>().front()->is_shown()) << "a match that is over can't be lost";
}

TEST_F(Saves, AMatchEndedByTheSystemCanBeContinued)
{
    play_computers();
    open(nearly_won());
    auto& device = service<Device>();
    auto& saves = service<SaveManager>();
    // Emitting paused imitates the system sending the game to the background, from where it may
    // never return.
    device.paused.emit();
    EXPECT_TRUE(saves.list_saves().empty()) << "no turn has been played yet";
    // The second interruption must overwrite the save of the first, so the count stays at 1.
    for (int call = 0; call < 2; call++) {
        service<GameEvents>().turn_ended.emit(3, 0);
        device.paused.emit();
        EXPECT_EQ(saves.list_saves().size(), 1u);
    }
    EXPECT_TRUE(saves.save_game("Famille", *saves.current_game()));
    ASSERT_EQ(saves.list_saves().size(), 1u) << "the player's own save replaces the automatic one";
    EXPECT_EQ(saves.list_saves()[0].name, "Famille");
    // Progress after the player's own save goes into a new automatic one beside it, hence two. The
    // end of the match removes the automatic one and leaves "Famille".
    service<GameEvents>().turn_ended.emit(3, 0);
    device.paused.emit();
    EXPECT_EQ(saves.list_saves().size(), 2u);
    service<GameEvents>().game_over.emit({});
    EXPECT_EQ(saves.list_saves().size(), 1u) << "the interrupted match has been finished";
}

TEST_F(Saves, AMatchIsSavedEveryMinuteInCaseTheDeviceFails)
{
    open(nearly_won());
    auto& saves = service<SaveManager>();
    // Collects the names of saves that are announced. It must stay empty, because the automatic
    // ones are made silently.
    std::string announced;
    service<GameEvents>().game_saved.connect([&](const std::string& name) { announced += name; });
    for (int minute = 1; minute <= 3; minute++) {
        // After 61 seconds the next turn to end triggers a save. Another turn only 10 seconds
        // later must leave the save under its name, and in each of the three rounds there is still
        // just one.
        tree.run_for(61);
        service<GameEvents>().turn_ended.emit(3, 0);
        ASSERT_EQ(saves.list_saves().size(), 1u);
        const std::string name = saves.list_saves()[0].name;
        tree.run_for(10);
        service<GameEvents>().turn_ended.emit(3, 0);
        EXPECT_EQ(saves.list_saves()[0].name, name);
    }
    EXPECT_TRUE(saves.is_dirty()) << "the player hasn't saved the match yet";
    EXPECT_EQ(announced, "");

    // Saving under the name of the automatic save turns it into the player's own, so the end of
    // the match may no longer delete it.
    const std::string name = saves.list_saves()[0].name;
    EXPECT_TRUE(saves.save_game(name, *saves.current_game()));
    service<GameEvents>().game_over.emit({});
    EXPECT_EQ(saves.list_saves().size(), 1u) << "the player has chosen the automatic save as the one to replace";
}

TEST_F(Saves, AnInterruptedMatchHasOneSaveUntilItIsOver)
{
    play_computers();
    open(nearly_won());
    auto& saves = service<SaveManager>();
    const auto interrupt = [&] {
        service<GameEvents>().turn_ended.emit(3, 0);
        service<Device>().paused.emit();
        // Moves the clock on by an hour (3,600,000 ms), so that the next save gets a different
        // name.
        tree.clock().set_unix_milliseconds(tree.clock().unix_milliseconds() + 3'600'000);
    };
    interrupt();
    for (int call = 0; call < 3; call++) {
        // Copied before the match is loaded, because the next interruption replaces this save. A
        // loaded match must remember which save it came from, or a second one would appear here.
        const std::string former = saves.list_saves().at(0).name;
        hud = nullptr;
        list().all<ListRow>().at(0)->press();
        await_match();
        interrupt();
        ASSERT_EQ(saves.list_saves().size(), 1u);
        EXPECT_NE(saves.list_saves()[0].name, former) << "the name contains the time of the last interruption";
    }
    service<GameEvents>().game_over.emit({});
    EXPECT_TRUE(saves.list_saves().empty());
}

TEST_F(Saves, QuittingWithoutSavingKeepsThePreviousSave)
{
    play_computers();
    open(nearly_won());
    auto& saves = service<SaveManager>();
    const auto interrupt_and_quit = [&] {
        service<GameEvents>().turn_ended.emit(3, 0);
        service<Device>().paused.emit();
        EXPECT_EQ(saves.list_saves().size(), 1u);
        // Another turn ends after the automatic save, so that quitting really gives up some
        // progress.
        service<GameEvents>().turn_ended.emit(3, 0);
        choose("QuitButton");
        dialog().find<Button>("QuitUnsavedButton")->press();
        step(5);
    };
    // Taken from the fresh match, before quitting ends it, and reused below as the content of a
    // save.
    const SavedGame game = *saves.current_game();
    interrupt_and_quit();
    EXPECT_TRUE(saves.list_saves().empty()) << "the player gives up a match that was never saved";

    SavedGame interrupted = game;
    // The flag marks the save as an automatic one. Since this match is loaded from it, quitting
    // unsaved must leave it in place, whereas the match above had no save before it began.
    interrupted.is_interrupted = true;
    ASSERT_TRUE(saves.save_game("Interrompue", interrupted));
    hud = nullptr;
    list().all<ListRow>().at(0)->press();
    await_match();
    interrupt_and_quit();
    EXPECT_EQ(saves.list_saves().size(), 1u);
}

TEST_F(Saves, MatchesInterruptedInTheSameMinuteAreAllKept)
{
    for (std::size_t matches = 1; matches <= 3; matches++) {
        // Each round opens a new match without setting the clock forward, so names made from the
        // time may coincide. The two pauses within a match share one save, but different matches
        // must not overwrite each other.
        play_computers();
        open(nearly_won());
        for (int call = 0; call < 2; call++) {
            service<GameEvents>().turn_ended.emit(3, 0);
            service<Device>().paused.emit();
        }
        EXPECT_EQ(service<SaveManager>().list_saves().size(), matches);
    }
}

TEST_F(Saves, EverySavedMatchIsRestoredExactly)
{
    // Each function runs after play_computers() and may change that setup before it opens the
    // match. The second argument of open() is the seat whose turn it is.
    const std::pair<const char*, std::function<void()>> STATES[] = {
        {"a new match", [this] { open(); }},
        {"people only",
            [this] {
                seat(2);
                open(nearly_won(), 2);
            }},
        {"the computer is about to roll", [this] { open(nearly_won(), 1); }},
        {"a winner, and others play on",
            [this] {
                setup->rules.win_format = WinFormat::FULL_RANKING;
                auto pawns = nearly_won();
                // All of seat 0's pawns are home, and the full ranking lets seat 1 play on.
                for (int id = 0; id < 4; id++)
                    pawns[std::size_t(id)] = {id, -1, PawnState::FINI, BoardConfig::FINISH_PROGRESS};
                open(pawns, 1);
            }},
        {"a seat that the computer has taken over",
            [this] {
                seat(4);
                open(nearly_won());
                // The match must be open first, as the seat is handed over during play.
                turns().hand_seat_to_ai(2, AiDifficulty::HEURISTIC);
            }},
    };
    for (const auto& [name, begin] : STATES) {
        SCOPED_TRACE(name);
        play_computers();
        begin();
        // Taken before saving and compared after start_again() has changed the setup, so a value
        // that the save leaves out shows up as a difference.
        const Json before = as_it_stands();
        choose("SaveButton");
        answer(true);
        EXPECT_EQ(tree.current_scene(), match) << "the match continues after saving";
        start_again();
        list().all<ListRow>()[0]->press();
        // Clearing it after the press is early enough, since await_match() runs the frames in
        // which the match loads.
        hud = nullptr;
        await_match();
        EXPECT_EQ(as_it_stands(), before);
        const auto saves = service<SaveManager>().list_saves();
        ASSERT_EQ(saves.size(), 1U);
        // Leaves no save behind, so the next state again finds exactly one.
        service<SaveManager>().delete_save(saves[0].filename);
    }
}

TEST_F(Saves, AnInterruptedTurnRestartsAndTheMatchCanContinueBehindTheDialog)
{
    open(nearly_won(), 1);
    // Seat 1, a computer or person, has not rolled yet, which is why the dialog has no note about
    // the turn.
    const Json before = as_it_stands();
    choose("SaveButton");
    EXPECT_FALSE(dialog().find("TurnLabel")->is_visible());
    // Lets the turn of seat 1 pass while the dialog is open. The file must still contain the pawns
    // from the moment at which the dialog was opened.
    while (turns().active_player() == 1)
        tree.step(0.1);
    answer(true);
    const std::string filename = service<SaveManager>().list_saves()[0].filename;
    EXPECT_EQ(parse_json(*user_folder().read("saves/" + filename + ".json"))->at("pawns"), before["pawns"]);
    service<SaveManager>().delete_save(filename);
    EXPECT_TRUE(service<SaveManager>().is_dirty()) << "the turn since then has not been saved";

    match->dice().set_forced_pair(1, 2);
    // Runs until the dice are rolled, so that the match is saved in the middle of a turn. The
    // dialog then shows its note, and the restored match must equal turn_start.
    while (turns().state() == TurnState::WAITING_FOR_ROLL)
        tree.step(0.1);
    const Json turn_start = as_it_stands();
    key(Key::ESCAPE);
    // The first yes opens the save dialog, the second saves and leaves.
    answer(true);
    EXPECT_TRUE(dialog().find("TurnLabel")->is_visible());
    answer(true);
    EXPECT_EQ(nav->current_scene_path(), NavStack::MAIN_MENU_SCENE);
    hud = nullptr;
    list().all<ListRow>()[0]->press();
    await_match();
    EXPECT_EQ(as_it_stands(), turn_start);
}

TEST_F(Saves, AFailedSaveKeepsTheMatchAndTheDialogOpen)
{
    open(nearly_won());
    service<GameEvents>().turn_ended.emit(3, 0);
    // A plain file with the folder's name makes each attempt to write a save fail.
    ASSERT_TRUE(user_folder().write("saves", "a file in the place of the folder"));
    choose("QuitButton");
    answer(true);
    EXPECT_FALSE(dialog().find("ErrorLabel")->is_visible());
    answer(true);
    EXPECT_TRUE(dialog().find("ErrorLabel")->is_visible());
    EXPECT_EQ(tree.current_scene(), match);

    // With the obstacle gone, the same dialog must succeed at the next try without being reopened.
    user_folder().remove("saves");
    answer(true);
    EXPECT_EQ(nav->current_scene_path(), NavStack::MAIN_MENU_SCENE);
}

TEST_F(Saves, SavesCanBeReplacedOrDeletedAndDamagedFilesAreKept)
{
    open(nearly_won());
    auto& manager = service<SaveManager>();
    for (const char* name : {"Mamie", "Tom"})
        ASSERT_TRUE(manager.save_game(name, *manager.current_game()));
    // A file cut off in the middle can't be parsed. It must neither appear in the list nor be
    // deleted.
    ASSERT_TRUE(user_folder().write("saves/Loulou.json", "{ \"pawns\": [ {"));
    choose("SaveButton");
    // The typed letter has to end up as the whole text of the field, whatever name was there
    // before.
    tree.input().push({.kind = InputEvent::Kind::TEXT, .text = "L"});
    step(2);
    EXPECT_EQ(dialog().find<TextField>("NameField")->text(), "L") << "a hardware keyboard can be used";
    dialog().find<DropDown>("ExistingSaves")->press();
    step(2);
    // Popup menus hang below the root of the tree, and the last one is the one just opened. Its
    // second entry is "Tom", so saving replaces that file and the count stays at 2.
    tree.root().all<PopupMenu>().back()->all<Button>()[1]->press();
    EXPECT_EQ(dialog().find<TextField>("NameField")->text(), "Tom");
    answer(true);
    EXPECT_EQ(manager.list_saves().size(), 2U);

    LoadGameScreen& screen = list();
    // Looks the rows up anew at each call, because deleting a save changes the list.
    const auto rows = [&] { return screen.all<ListRow>(); };
    ASSERT_EQ(rows().size(), 2U);
    // The file is damaged after the list was built, so its row still exists and pressing it must
    // fail gracefully.
    ASSERT_TRUE(user_folder().write("saves/Tom.json", "half a fi"));
    rows()[1]->press();
    step(5);
    EXPECT_EQ(tree.current_scene(), &screen) << "the file can no longer be read";
    rows()[0]->find<Button>("OverflowButton")->press();
    step(2);
    // The first entry of the row's menu deletes "Mamie". The list is then empty, although the
    // unreadable "Loulou" and "Tom" are still in the folder.
    tree.root().all<PopupMenu>().back()->all<Button>()[0]->press();
    step(2);
    EXPECT_TRUE(screen.find("Empty")->is_shown());
    EXPECT_EQ(user_folder().list("saves").size(), 2U);
}
