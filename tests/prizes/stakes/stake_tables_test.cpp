/*
 * Checks the window that offers stake tables, with a back end that runs inside the test. The
 * fixture signs a player in and goes to the online menu; choose then opens the window and leaves a
 * task pending until a table is pressed or the window is dismissed. One test hands replies
 * straight to the window and reads its texts, the other follows a choice from the button to the
 * returned id.
 */
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/home/menus/online/special_matches.h"
#include "game/prizes/stakes/open.h"
#include "game/prizes/stakes/stake_tables_modal.h"
#include "server/economy/economy.h"
#include "tests/home/menus/desk.h"

namespace {

/// A player with 100 coins who chooses a table.
struct StakeTablesModalTest : Desk {
    StakeTablesModalTest()
    {
        open_economy(tree);
        open_stakes(tree);
        service<NetworkManager>().ensure_online_ready_async();
        step(30);
        service<EconomyManager>().refresh_async();
        step(30);
        hold({390, 844});
        go(ModeSelectOnline::SCENE);
    }
    // The window is open when this returns, but the task is still pending, so a test can press or
    // dismiss something first.
    Task<std::string> choose(int party_size)
    {
        auto choice = service<StakeTables>().choose_table(party_size);
        step(60);
        return choice;
    }
    // Call this after choose, because at(0) needs an open window.
    StakeTablesModal& modal() { return *tree.current_scene()->all<StakeTablesModal>().at(0); }
    std::string status()
    {
        const auto& label = *modal().find<Label>("StatusLabel");
        return label.is_visible() ? label.text() : "";
    }
    std::vector<std::string> buttons()
    {
        // A disabled button gets a bracket in front, so one comparison covers both text and state.
        std::vector<std::string> texts;
        for (const Button* button : modal().all<Button>())
            if (button->name() == "StakeButton")
                texts.push_back((button->is_disabled() ? "(" : "") + button->text());
        return texts;
    }
    BackEnd& back_end() { return network->back_end(); }
    std::string player() { return service<NetworkManager>().get_user_id(); }
};

// Two of the five entries become buttons. The amount of 0, the entry without an id and the bare 7
// are left out.
const Json TABLES{{"ok", true},
    {"tables",
        {{{"id", "a"}, {"name", "A"}, {"amount", 100}, {"prizes", {{"2", 200}, {"4", 400}}}},
            {{"id", "b"}, {"amount", 150}}, {{"id", "c"}, {"amount", 0}}, {{"amount", 10}}, 7}}};

}

TEST_F(StakeTablesModalTest, ShowsWhatThePlayerCanAfford)
{
    choose(9);
    EXPECT_EQ(status(), "Termine encore quelques parties en ligne, et ces tables s'ouvriront.");
    StakeTablesModal& tables = modal();
    tables.apply_server_reply(TABLES);
    EXPECT_EQ(status(), "");
    EXPECT_EQ(buttons(), (std::vector<std::string>{"MISER 100", "(Il manque 50"}));
    // The window was opened for 9 players, yet the prize listed under "4" counts. Table b lists no
    // prizes, which gives 0.
    EXPECT_EQ(tables.prize_for(TABLES["tables"][0]), 400) << "four players pay the fee";
    EXPECT_EQ(tables.prize_for(TABLES["tables"][1]), 0);

    // 100 + 60 = 160 coins cover the 150 of table b.
    back_end().part<Economy>().pay(player(), {.coins = 60}, "test", "");
    back_end().part<Economy>().tell(player());
    step(30);
    EXPECT_EQ(buttons(), (std::vector<std::string>{"MISER 100", "MISER 150"}))
        << "updated as soon as the player has enough coins";

    // A blank message falls back on the game's own text for that error. Tables that aren't a list
    // count as none.
    const std::pair<Json, const char*> failures[] = {
        {{{"ok", false}, {"error", "feature_disabled"}, {"message", " "}},
            "Les tables à mise sont momentanément fermées. La Partie rapide reste ouverte."},
        {{{"ok", false}, {"error", "feature_disabled"}, {"message", "Jusqu'à midi"}}, "Jusqu'à midi"},
        {{{"ok", false}, {"error", "server_error"}}, "Tables indisponibles pour le moment. Réessaie dans un instant."},
        {{{"ok", true}, {"tables", "none"}}, "Aucune table ouverte pour le moment."},
    };
    for (const auto& [reply, text] : failures) {
        tables.apply_server_reply(reply);
        EXPECT_EQ(status(), text);
    }
}

TEST_F(StakeTablesModalTest, ReturnsTheChosenTableOrNone)
{
    // With these 20 games the player gets tables, where the other test's player was told to play
    // more first.
    back_end().database.run("INSERT INTO played_results (user_id, mode, result, place, times) "
                            "VALUES ($1, 'quick', 'WIN', 1, 20)",
        player());
    const auto chosen = choose(2);
    ASSERT_EQ(modal().get_row_count(), 3);
    modal().find<Button>("StakeButton")->press();
    step(30);
    ASSERT_TRUE(chosen.is_done());
    EXPECT_EQ(chosen.result(), "stake_10");
    const auto none = choose(2);
    // Dismissing must end the task as well, or the caller would wait for ever.
    modal().dismiss();
    step(30);
    ASSERT_TRUE(none.is_done());
    EXPECT_EQ(none.result(), "");
}
