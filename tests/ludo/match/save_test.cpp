/*
 * Checks that a match can be saved, listed, replaced and loaded, and that a loaded match goes on
 * like the saved one. Saving takes a snapshot from SaveManager and writes it under a name. Loading
 * has two steps: a file is queued by its file name, then the pending game is consumed and applied
 * to the board, the turns and the computer. Tests that write files hold a FreshUserFolder for
 * their whole length, so that their lists contain only their own saves.
 */
#include "engine/files/folder.h"
#include "engine/scene/timer.h"
#include "game/ludo/match/rules_preference.h"
#include "game/ludo/match/scenario_state.h"
#include "tests/ludo/match/table.h"

using enum AiDifficulty;

// Returns false both when there is no match to save and when writing fails.
static bool _save(std::string_view name)
{
    auto& saves = service<SaveManager>();
    const auto game = saves.current_game();
    return game && saves.save_game(name, *game);
}

/// Opens the chosen saved game like the match scene.
static std::vector<std::string> _open_chosen(Table& table)
{
    const auto game = service<SaveManager>().consume_pending_load();
    EXPECT_TRUE(game);
    // EXPECT_TRUE doesn't leave the function, and ASSERT_TRUE can't be used in one that returns a
    // value. So this keeps an empty result from being dereferenced.
    if (!game)
        return {};
    // The order matters: the board gets its seats before the pawns are placed, and the turns start
    // only when dice, board and computer are connected.
    table.match.board.setup(table.setup.get_active_players());
    const auto warnings = table.match.board.apply_scenario(game->pawns);
    table.turns.setup(table.match.dice, table.match.board);
    table.match.computer.setup(table.turns);
    table.turns.start_from_save(game->active_player, game->ranking, game->rules);
    return warnings;
}

TEST(Saves, ContinueUnchanged)
{
    const FreshUserFolder fresh;
    for (int round = 0; round < 40; round++) {
        MatchRules rules = round % 2 ? MatchRules::classic() : MatchRules::tamo();
        rules.win_format = WinFormat(round / 2 % 2);
        // Plays on to the end with a fixed seed, so that equal positions give equal results. The
        // seed has to be set again here, because the first match has already used up random
        // numbers before it was saved and the loaded one hasn't.
        const auto end_of = [&](Table& table) {
            table.match.set_seed(77);
            table.match.computer.check_current_turn();
            const Seats ranking = table.match.run().ranking;
            return std::pair(ranking, table.match.board.all_pawns);
        };
        std::pair<Seats, PawnList> expected;
        {
            Table table;
            table.match.open({HEURISTIC, GREEDY, RANDOM, std::nullopt}, rules, std::uint64_t(round));
            // Takes at least round * 5 steps, 15 in round 3, and then goes on until a roll is
            // awaited. Loading restarts an interrupted turn, so only a match saved at the start of
            // a turn can continue identically.
            for (int steps = round * 5; steps > 0 || table.turns.state() != TurnState::WAITING_FOR_ROLL; steps--)
                table.tree.step(1);
            // The match continues while the player enters a name. Here, it even ends before the game is saved.
            const auto game = service<SaveManager>().current_game();
            expected = end_of(table);
            ASSERT_TRUE(game && service<SaveManager>().save_game("Été", *game));
            ASSERT_FALSE(service<SaveManager>().current_game());
        }
        Table table;
        table.setup.mode = GameSetup::ONLINE; // as left by an earlier match
        table.setup.spectating = true;
        table.setup.freestyle_variant = "runner";
        // This is the file name of "Été", in which each accented letter became an underscore.
        ASSERT_TRUE(service<SaveManager>().queue_load("_t_"));
        EXPECT_EQ(_open_chosen(table), std::vector<std::string>());
        EXPECT_FALSE(table.setup.spectating || table.setup.is_freestyle_selected());
        EXPECT_EQ(end_of(table), expected) << round;
    }
}

TEST(Saves, AreListedByNameAndKeptWhenANewOneFails)
{
    const FreshUserFolder fresh;
    Table table;
    table.tree.clock().set_zone_minutes(60);
    // This is 05:24:22 in UTC. The zone is 60 minutes ahead, so the list shows 06:24:22.
    table.tree.clock().set_unix_milliseconds(1798262662'000);
    auto& saves = service<SaveManager>();
    EXPECT_FALSE(saves.current_game());
    table.open(MatchRules::tamo());
    table.roll(1, 2);
    EXPECT_TRUE(saves.is_dirty());
    // A blank name is replaced by one made from the date and time. The next name loses its outer
    // spaces, and in its file name, the inner spaces, the slash and the colon become underscores.
    EXPECT_TRUE(_save("  "));
    EXPECT_TRUE(_save(" Partie du 26/12 06:24 "));
    EXPECT_FALSE(saves.is_dirty());
    // The two objects without a name are listed under their file names, with an empty time. The
    // last file holds an array instead of an object, so it is neither listed nor can it be queued.
    user_folder().write("saves/vide.json", R"({"pawns":[]})");
    user_folder().write("saves/vide-2.json", R"({"pawns":[]})");
    user_folder().write("saves/autre.json", "[]");
    std::string listed;
    for (const auto& save : saves.list_saves())
        listed += save.filename + " | " + save.name + " | " + save.timestamp + "\n";
    EXPECT_EQ(listed, R"(Partie_du_26_12_06_24 | Partie du 26/12 06:24 | 2026-12-26T06:24:22
partie_2026-12-26T06-24-22 | partie_2026-12-26T06-24-22 | 2026-12-26T06:24:22
vide | vide | 
vide-2 | vide-2 | 
)");
    EXPECT_FALSE(saves.queue_load("autre"));
    saves.delete_save("vide");
    EXPECT_EQ(saves.list_saves().size(), 3u);

    // The roll changes the match again. Then a plain file takes the place of the folder, so that
    // writing has to fail, and a failed save must leave the match dirty.
    table.roll(1, 2);
    user_folder().remove("saves");
    user_folder().write("saves", "a file where the folder should be");
    EXPECT_FALSE(_save("x"));
    EXPECT_TRUE(saves.is_dirty());
}

TEST(Saves, ReplaceOnlySavesOfTheSameName)
{
    const FreshUserFolder fresh;
    Table table;
    table.open(MatchRules::tamo());
    auto& saves = service<SaveManager>();
    // Common file systems accept at most 255 bytes in a file name, but saving under this name must
    // work too.
    const std::string long_name(300, 'a');
    // A run of other characters becomes a single underscore, and a number is added if another game
    // has that file. So 日本 gets "_" and 中国 gets "__2". "Partie 1" gets Partie_1, "Partie #1" would
    // get the same and becomes Partie_1_2, and "Partie 1_2" then has to become Partie_1_2_2.
    const std::string_view names[] = {"日本", "中国", "Partie 1", "Partie #1", "Partie 1_2", "Éva", "Ève", long_name};
    for (const std::string_view name : names)
        EXPECT_TRUE(_save(name));
    saves.delete_save("_"); // the game called 中国 keeps its file, although the simple name is free again
    table.roll(1, 2);
    EXPECT_TRUE(_save("中国"));
    std::string listed;
    for (const auto& save : saves.list_saves())
        listed += fmt::format("{:.12} {:.12}\n", save.filename, save.name);
    EXPECT_EQ(listed, R"(Partie_1 Partie 1
Partie_1_2 Partie #1
Partie_1_2_2 Partie 1_2
__2 中国
_va Éva
_ve Ève
aaaaaaaaaaaa aaaaaaaaaaaa
)");
    ASSERT_TRUE(saves.queue_load("__2"));
    // The first save of this name was made on the turn of seat 0. The roll of 1 and 2 can't bring
    // a pawn out of the yard, so the turn passed to seat 2, which shows that the file was
    // replaced.
    EXPECT_EQ(saves.consume_pending_load()->active_player, 2);
}

TEST(Saves, RestartTheInterruptedTurn)
{
    const FreshUserFolder fresh;
    Table table;
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10), on_ring(1, 20), on_ring(2, 30), on_ring(8, 38)});
    table.roll(2, 1);
    table.turns.play_pawn_to_landing(0, PawnState::RING, 12);
    table.turns.hand_seat_to_ai(2, AiDifficulty::GREEDY);
    EXPECT_TRUE(table.turns.can_save());
    ASSERT_TRUE(_save("x"));
    ASSERT_TRUE(service<SaveManager>().queue_load("x"));
    _open_chosen(table);
    // The save holds the position from the start of the turn. Pawn 0 had moved from 10 to 12 and
    // captured pawn 8, but after loading, it is back at 10 and pawn 8 is free at 38.
    EXPECT_EQ(table.turns.active_player(), 0);
    EXPECT_EQ(table.pawn(0).progress, 10);
    EXPECT_EQ(table.pawn(8).progress, 38);
}

TEST(Saves, AreOnlyMadeOfAMatchThatHasBegun)
{
    Table table;
    table.open(MatchRules::tamo());
    EXPECT_TRUE(table.turns.can_save());
    // After setup(), there is nothing to save until one of the start functions has been called.
    table.turns.setup(table.match.dice, table.match.board); // the board of the next match is being set up
    EXPECT_FALSE(service<SaveManager>().current_game()) << "this is still the previous match";
}

TEST(Saves, RememberSeatsThatTheComputerPlaysTemporarily)
{
    const FreshUserFolder fresh;
    // Returns nothing, because ASSERT_TRUE only works in functions without a result.
    const auto load_after_hand_off = [](Table& table, int seat) {
        table.open(MatchRules::tamo());
        table.turns.hand_seat_to_ai(seat, AiDifficulty::GREEDY);
        EXPECT_TRUE(_save("soir"));
        // With the hand-off removed from the setup, the one found after loading must come from the
        // file.
        table.setup.restore_seat_handoffs(); // this happens at the end of every match
        ASSERT_TRUE(service<SaveManager>().queue_load("soir"));
        _open_chosen(table);
        EXPECT_TRUE(table.setup.is_ai(seat) && table.setup.is_seat_handed_to_ai(seat));
        EXPECT_EQ(table.setup.difficulty_for(seat), AiDifficulty::GREEDY);
    };
    {
        Table friends;
        load_after_hand_off(friends, 2);
        EXPECT_EQ(friends.turns.reclaim_seat_from_ai(2), RequestAnswer::APPLIED);
        EXPECT_EQ(friends.setup.mode, GameSetup::LOCAL);
    }
    Table alone;
    alone.setup.mode = GameSetup::VS_COMPUTER;
    // A match of two uses the seats 0 and 2. Seat 2 belongs to the computer from the start and
    // seat 0 only for a while, so the restore may change seat 0 only.
    alone.setup.player_types = {GameSetup::HUMAN, GameSetup::HUMAN, GameSetup::AI, GameSetup::HUMAN};
    load_after_hand_off(alone, 0);
    alone.setup.restore_seat_handoffs();
    EXPECT_TRUE(alone.setup.is_local_player(0) && alone.setup.is_ai(2)) << "the next match has its own seats";
}

TEST(Saves, ReadOldAndDamagedFiles)
{
    const FreshUserFolder fresh;
    Table table;
    auto& saves = service<SaveManager>();
    // No seat has finished, although the file says so.
    user_folder().write("saves/old.json", R"({"player_count":3,"win_mode":1,"active_player":0,
        "finish_order":[0, 0, 7],"remaining_players":[2],
        "pawns":[{"id":4,"state":1.0,"progress":12.0},{"id":5,"state":9},{"id":6,"state":4,"captor_id":40},
        {"id":7,"state":1,"progress":-1},{"id":12,"state":0},{"id":4294967296,"state":0}]})");
    ASSERT_TRUE(saves.queue_load("old"));
    // State 9 and captor 40 don't exist, so these entries are skipped, while pawn 7 is placed
    // despite its progress. Pawn 12 belongs to seat 3, which doesn't play in a match of three.
    // 4294967296 is 2^32, which would be cut to 0 in 32 bits and move a real pawn; it is read as
    // -1 instead.
    EXPECT_EQ(_open_chosen(table),
        (std::vector<std::string>{"apply_scenario: pion id=5 — progress=-1 incohérent avec state=9 (ignoré).",
            "apply_scenario: pion id=6 — captor_id=40 invalide pour un pion CAPTURED (ignoré).",
            "apply_scenario: pion id=7 — progress=-1 incohérent avec state=RING (appliqué quand même).",
            "apply_scenario: pion id=12 introuvable, ignoré.", "apply_scenario: pion id=-1 introuvable, ignoré."}));
    EXPECT_EQ(table.pawn(4).progress, 12);
    // The ranking follows the pawns instead of the file: no seat has its four pawns at the centre,
    // so all three play on.
    EXPECT_EQ(table.turns.get_ranking_snapshot().remaining_players, (Seats{0, 1, 2}));
    EXPECT_EQ(table.turns.get_ranking_snapshot().finish_order, (Seats{}));
    EXPECT_EQ(table.turns.active_player(), 0);
    EXPECT_EQ(table.setup.win_mode(), GameSetup::FULL_RANKING);
    EXPECT_EQ(table.setup.mode, GameSetup::LOCAL);

    // An online match that starts meanwhile discards the choice, and keeps its own seats.
    ASSERT_TRUE(saves.queue_load("old"));
    table.setup.mode = GameSetup::ONLINE;
    table.setup.player_count = 4;
    EXPECT_FALSE(saves.consume_pending_load());
    EXPECT_FALSE(saves.has_pending_load());
    EXPECT_EQ(table.setup.player_count, 4);
}

TEST(Saves, RememberTheChosenRulesAndAScenario)
{
    const FreshUserFolder fresh;
    // Nothing has been saved yet, so this is the default.
    EXPECT_TRUE(RulesPreference::load_choice().rules.is_tamo());
    RulesPreference{MatchRules::classic(), true}.save_choice();
    EXPECT_TRUE(RulesPreference::load_choice().rules.equals(MatchRules::classic()));
    EXPECT_TRUE(RulesPreference::load_choice().custom);

    ScenarioState scenarios;
    scenarios.set_pending({on_ring(0, 5)}, 2);
    EXPECT_EQ(scenarios.consume().active_player, 2);
    // A scenario is handed out once. Otherwise, the next match would start with the same pawns.
    EXPECT_TRUE(scenarios.consume().pawn_entries.empty());
}
