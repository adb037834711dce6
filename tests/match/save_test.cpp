/*
 * Saves matches to a fresh user folder, loads them again and checks that play goes on identically,
 * that files are named and listed predictably, and that damaged files are read as far as they make
 * sense. Loading has two steps: queue_load() picks a file, and consume_pending_load() hands the
 * game over once, after which the helper below rebuilds board, turns and computer players from it.
 * The last test covers the remembered rules and the pending scenario, which is also handed over
 * only once.
 */
#include "engine/files/folder.h"
#include "engine/scene/timer.h"
#include "game/match/rules_preference.h"
#include "game/match/scenario_state.h"
#include "tests/match/table.h"

using enum AiDifficulty;

/// Opens the chosen game as the match scene does.
static std::vector<std::string> _open_chosen(Table& table)
{
    const auto game = service<SaveManager>().consume_pending_load();
    EXPECT_TRUE(game);
    if (!game)
        return {};
    // The board needs its seats before the saved pawns can be put on it, and the turns are set up
    // on that board before they resume with the saved player, ranking and rules.
    table.match.board.setup(table.setup.get_active_players());
    const auto warnings = table.match.board.apply_scenario(game->pawns);
    table.turns.setup(table.match.dice, table.match.board);
    table.match.computer.setup(table.turns);
    table.turns.start_from_save(game->active_player, game->ranking, game->rules);
    return warnings;
}

TEST(Saves, GoOnAsIfNothingHadHappened)
{
    const FreshUserFolder fresh;
    // Rules alternate with each round and the win format with every second one, so four rounds
    // cover all pairs, and forty cover each pair ten times at different depths of play.
    for (int round = 0; round < 40; round++) {
        MatchRules rules = round % 2 ? MatchRules::classic() : MatchRules::tamo();
        rules.win_format = WinFormat(round / 2 % 2);
        // Both tables finish through this same function. The fixed seed gives them the same chance
        // from here on, so a different ranking or pawn can only come from what the save did not
        // bring back.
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
            // Plays at least round * 5 steps, then goes on until saving is allowed. Round 3, for
            // example, takes 15 steps and as many more as it needs to reach such a moment.
            for (int steps = round * 5; steps > 0 || !table.turns.can_save(); steps--)
                table.tree.step(1);
            ASSERT_TRUE(service<SaveManager>().save_game("Été"));
            expected = end_of(table);
        }
        // The first table is gone by now, so whatever this one knows of the match comes from the
        // file.
        Table table;
        table.setup.mode = GameSetup::ONLINE; // as an earlier match left it
        table.setup.spectating = true;
        table.setup.freestyle_variant = "runner";
        // Each accented letter of the name has become one underscore in the file name.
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
    // This is 05:24:22 in UTC; the zone of 60 minutes makes it 06:24:22 in the list below.
    table.tree.clock().set_unix_milliseconds(1798262662'000);
    auto& saves = service<SaveManager>();
    EXPECT_FALSE(saves.save_game("no match"));
    table.open(MatchRules::tamo());
    table.roll(1, 2);
    EXPECT_TRUE(saves.is_dirty());
    // A blank name is replaced by one made from the local time, with dashes for the colons, which
    // is the second entry of the list.
    EXPECT_TRUE(saves.save_game("  "));
    // The spaces around the name are cut off. The list shows the rest as typed, while the file
    // name has underscores for spaces, slash and colon.
    EXPECT_TRUE(saves.save_game(" Partie du 26/12 06:24 "));
    EXPECT_FALSE(saves.is_dirty());
    user_folder().write("saves/vide.json", R"({"pawns":[]})");
    user_folder().write("saves/vide-2.json", R"({"pawns":[]})");
    user_folder().write("saves/autre.json", "[]");
    std::string listed;
    for (const auto& save : saves.list_saves())
        listed += save.filename + " | " + save.name + " | " + save.timestamp + "\n";
    // The file "autre" holds an array instead of an object and is left out; the two without a
    // timestamp are listed with an empty one.
    EXPECT_EQ(listed, R"(Partie_du_26_12_06_24 | Partie du 26/12 06:24 | 2026-12-26T06:24:22
partie_2026-12-26T06-24-22 | partie_2026-12-26T06-24-22 | 2026-12-26T06:24:22
vide | vide | 
vide-2 | vide-2 | 
)");
    EXPECT_FALSE(saves.queue_load("autre"));
    saves.delete_save("vide");
    EXPECT_EQ(saves.list_saves().size(), 3u);

    // Rolling makes the match dirty again, so that the failed save below can be seen to leave it
    // so.
    table.roll(1, 2);
    user_folder().remove("saves");
    // A plain file now has the name of the folder, so nothing can be written beneath it.
    user_folder().write("saves", "a file where the folder should be");
    EXPECT_FALSE(saves.save_game("x"));
    EXPECT_TRUE(saves.is_dirty());
    table.roll(6, 6);
    EXPECT_FALSE(saves.save_game("in the middle of a turn"));
}

TEST(Saves, MakeSenseOfOldAndBrokenFiles)
{
    const FreshUserFolder fresh;
    Table table;
    auto& saves = service<SaveManager>();
    // Nobody is home, whatever the file says.
    user_folder().write("saves/old.json", R"({"player_count":3,"win_mode":1,"active_player":0,
        "finish_order":[0, 0, 7],"remaining_players":[2],
        "pawns":[{"id":4,"state":1.0,"progress":12.0},{"id":5,"state":9},{"id":6,"state":4,"captor_id":40},
        {"id":7,"state":1,"progress":-1},{"id":12,"state":0},{"id":4294967296,"state":0}]})");
    ASSERT_TRUE(saves.queue_load("old"));
    // Three players have the pawns 0 to 11, so 12 is unknown. The last id is 2 to the power of 32,
    // does not fit an int and is reported as -1. Pawns 5 and 6 are skipped, whereas 7 is applied
    // in spite of its warning.
    EXPECT_EQ(_open_chosen(table),
        (std::vector<std::string>{"apply_scenario: pion id=5 — progress=-1 incohérent avec state=9 (ignoré).",
            "apply_scenario: pion id=6 — captor_id=40 invalide pour un pion CAPTURED (ignoré).",
            "apply_scenario: pion id=7 — progress=-1 incohérent avec state=RING (appliqué quand même).",
            "apply_scenario: pion id=12 introuvable, ignoré.", "apply_scenario: pion id=-1 introuvable, ignoré."}));
    EXPECT_EQ(table.pawn(4).progress, 12);
    EXPECT_EQ(table.turns.get_ranking_snapshot().remaining_players, (Seats{0, 1, 2}));
    EXPECT_EQ(table.turns.get_ranking_snapshot().finish_order, (Seats{}));
    EXPECT_EQ(table.turns.active_player(), 0);
    EXPECT_EQ(table.setup.win_mode(), GameSetup::FULL_RANKING);
    EXPECT_EQ(table.setup.mode, GameSetup::LOCAL);

    // An online match that starts meanwhile forgets the choice and keeps its own seats.
    ASSERT_TRUE(saves.queue_load("old"));
    table.setup.mode = GameSetup::ONLINE;
    table.setup.player_count = 4;
    EXPECT_FALSE(saves.consume_pending_load());
    EXPECT_FALSE(saves.has_pending_load());
    // The seats were set to 4 after the file had been chosen; its 3 players must not replace them.
    EXPECT_EQ(table.setup.player_count, 4);
}

TEST(Saves, RememberTheChosenRulesAndAScenario)
{
    const FreshUserFolder fresh;
    // Nothing has been stored in the fresh folder yet, so this is the default.
    EXPECT_TRUE(RulesPreference::load_choice().rules.is_tamo());
    RulesPreference{MatchRules::classic(), true}.save_choice();
    EXPECT_TRUE(RulesPreference::load_choice().rules.equals(MatchRules::classic()));
    EXPECT_TRUE(RulesPreference::load_choice().custom);

    ScenarioState scenarios;
    scenarios.set_pending({on_ring(0, 5)}, 2);
    EXPECT_EQ(scenarios.consume().active_player, 2);
    // The first consume() has emptied the scenario, so it cannot be applied to a second match.
    EXPECT_TRUE(scenarios.consume().pawn_entries.empty());
}
