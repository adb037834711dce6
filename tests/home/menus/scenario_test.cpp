/*
 * Tests the editor for board positions and the JSON format behind it. Editor opens the setup
 * screen and works on it as a player would, through button texts, pawn rows and the name field.
 * Positions travel from the rows to a file and back, or into ScenarioState, where the match picks
 * them up. The remaining tests call BoardPosition::from_json directly.
 */
#include "engine/files/assets.h"
#include "engine/ui/widgets/text_field.h"
#include "game/ludo/match/scenario_state.h"
#include "tests/home/menus/desk.h"
#include "tools/gallery/workshop/scenario/open.h"
#include "tools/gallery/workshop/scenario/scenario_setup.h"

namespace {

struct Editor : Desk {
    Editor()
    {
        open_gallery_scenario(tree);
        go(ScenarioSetup::SCENE);
    }

    // Presses only the first button with this text, and fails the test if there is none, so a
    // renamed label is noticed here.
    void push(std::string_view text)
    {
        for (Button* button : tree.current_scene()->all<Button>())
            if (button->text() == text)
                return button->press();
        ADD_FAILURE() << "there is no button " << text;
    }
    PawnEntryRow& row(int pawn) const { return *tree.current_scene()->all<PawnEntryRow>()[std::size_t(pawn)]; }
    TextField& name() const { return *tree.current_scene()->all<TextField>().front(); }
};

}

TEST(BoardPosition, InvalidPositionsAreCorrected)
{
    // Values out of range are clamped where that makes sense: active player 9 becomes 3 and ring
    // progress 60 becomes 50. A pawn in the yard loses its progress, and pawn 3, without any, gets
    // 51. Entries with id 16, with state 9, without an id, or that aren't objects are dropped,
    // which leaves four pawns.
    const auto position = BoardPosition::from_json(*parse_json(R"({"active_player": 9, "pawns": [
        {"id": 0, "state": 1, "progress": 60}, {"id": 1, "state": 0, "progress": 7}, {"id": 2, "state": 4, "captor_id": 3},
        {"id": 3, "state": 2}, {"id": 16, "state": 1}, {"id": 4, "state": 9}, {"state": 1}, 5],
        "setup": {"opponents": "ai_hard", "player_count": 7, "win_mode": "full_ranking"}})"));
    ASSERT_TRUE(position);
    EXPECT_EQ(position->active_player, 3);
    EXPECT_EQ(position->pawns,
        (std::vector<Pawn>{{0, 0, PawnState::RING, 50, -1}, {1, 0, PawnState::MAISON, -1, -1},
            {2, 0, PawnState::CAPTURED, -1, 3}, {3, 0, PawnState::HOME_LANE, 51, -1}}));
    EXPECT_EQ(position->opponents, BoardPosition::AI_HARD);
    // Unlike the active player, a player count of 7 isn't clamped but ignored.
    EXPECT_EQ(position->player_count, std::nullopt);
    EXPECT_EQ(position->full_ranking, true);
    for (const char* spoilt : {"[]", "{}", "null"})
        EXPECT_FALSE(BoardPosition::from_json(*parse_json(spoilt))) << spoilt;
}

TEST_F(Editor, SavesAndLoadsPositions)
{
    const Pawn walker{.id = 5, .state = PawnState::RING, .progress = 31};
    const Pawn captive{.id = 0, .state = PawnState::CAPTURED, .progress = -1, .captor_id = 1};
    row(5).set_entry(walker);
    // Only the state is given; apply_state fills in the captor and resets the progress.
    row(0).apply_state(PawnState::CAPTURED);
    EXPECT_EQ(row(0).entry(), captive) << "a pawn is never held by its own seat";
    // The field keeps the name without the outer spaces. In the file name, "é" becomes one
    // underscore, and so does the pair " #".
    name().set_text(" Début partie #2 ");
    push("Sauvegarder");
    ASSERT_TRUE(user_folder().exists("positions/D_but_partie_2.json"));

    // Clearing the board first proves that the values after loading come from the file.
    push("Réinitialiser au yard");
    EXPECT_EQ(row(5).entry().state, PawnState::MAISON);
    push("Charger");
    EXPECT_EQ(row(5).entry(), walker);
    EXPECT_EQ(row(0).entry(), captive);
    EXPECT_EQ(name().text(), "Début partie #2");
    push("Supprimer");
    EXPECT_FALSE(user_folder().exists("positions/D_but_partie_2.json"));

    // An empty name is replaced by a generated one, which also appears in the field; its prefix
    // has 9 characters.
    name().set_text("");
    push("Sauvegarder");
    EXPECT_EQ(name().text().substr(0, 9), "position_");
    EXPECT_TRUE(user_folder().exists("positions/" + name().text() + ".json"));
}

TEST_F(Editor, StartsAMatchFromTheEditedBoard)
{
    // Set beforehand to check that the launch clears it.
    setup->freestyle_variant = "runner";
    push("Charger le préréglage");
    row(2).set_entry({.id = 2, .state = PawnState::RING, .progress = 4});
    push("Lancer le scénario");
    EXPECT_EQ(setup->mode, GameSetup::LOCAL);
    EXPECT_EQ(setup->freestyle_variant, "") << "races don't support positions";
    ASSERT_TRUE(service<ScenarioState>().has_pending());
    const Scenario scenario = service<ScenarioState>().consume();
    // The scenario contains the whole board, not just the edited pawn.
    EXPECT_EQ(scenario.pawn_entries.size(), 16u);
    EXPECT_EQ(scenario.pawn_entries[2].progress, 4);
}

TEST(Scenarios, PresetsAreValid)
{
    const auto names = assets::list(ScenarioSetup::PRESETS_DIR, ".json");
    // Without this check, an empty folder would pass, since the loop would check nothing.
    EXPECT_FALSE(names.empty());
    for (const std::string& name : names) {
        const auto position = BoardPosition::from_json(
            *parse_json(*assets::read(fmt::format("{}/{}", ScenarioSetup::PRESETS_DIR, name))));
        ASSERT_TRUE(position) << name;
        // from_json drops invalid entries silently, so a count below 16 is what reveals a mistake
        // in a preset.
        EXPECT_EQ(position->pawns.size(), 16u) << name;
    }
}
