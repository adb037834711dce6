#include "game/hud/dice/die_button.h"
#include "tests/hud/table.h"

using enum PawnState;

using PlayerHUDTest = HudTable;

TEST_F(PlayerHUDTest, TellsWhatToDoInEachStateOfTheTurn)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    EXPECT_EQ(part<Label>("TurnLabel").text(), "Au tour de Bleu");
    EXPECT_EQ(helper(), "Relance pour continuer");
    match->dice().set_forced_pair(6, 6);
    turns().request_roll();
    EXPECT_EQ(helper(), "Lancer en cours…");
    show();
    EXPECT_EQ(helper(), "Double six ! Relance encore");
    roll(3, 5);
    EXPECT_EQ(helper(), "Choisis un pion à déplacer");
    EXPECT_EQ(dice().size(), 4u);
    ASSERT_TRUE(turns().set_active_pawn(0));
    EXPECT_EQ(helper(), "Choisis la valeur à appliquer");
    turns().apply_die_to_active_pawn(dice()[2]->pool_id());
    EXPECT_EQ(helper(), "");
    show();
    turns().clear_active_pawn();
    EXPECT_EQ(helper(), "Choisis un pion à déplacer");
    hud->set_helper_override("Choisis une case");
    EXPECT_EQ(helper(), "Choisis une case");
    hud->set_helper_override("");
    EXPECT_EQ(helper(), "Choisis un pion à déplacer");
}

TEST_F(PlayerHUDTest, NamesTheNextSeatOnceTheBoardHasShownTheLastMove)
{
    open();
    match->dice().set_forced_pair(1, 2);
    turns().request_roll();
    EXPECT_EQ(turns().active_player(), 1);
    EXPECT_EQ(part<Label>("TurnLabel").text(), "Au tour de Bleu");
    show();
    EXPECT_EQ(part<Label>("TurnLabel").text(), "Au tour de Vert");
    EXPECT_EQ(helper(), "L'IA réfléchit…");
}

TEST_F(PlayerHUDTest, LeavesTheBoardItsRoom)
{
    open();
    for (const Vec2 window : {Vec2{390, 844}, {844, 390}, {768, 1024}, {1280, 720}}) {
        hold(window);
        const Rect board = match->camera().board_rect_at_rest();
        for (const Control* panel : hud->view_inset_obstacles())
            EXPECT_TRUE(board.intersection(panel->interface_rect()).is_empty())
                << panel->name() << " at " << window.x << " × " << window.y;
        EXPECT_GT(std::min(board.size.x, board.size.y), 0.6f * std::min(window.x, window.y)) << window.x;
    }
}
