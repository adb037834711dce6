/*
 * Plays turns of a match with chosen dice and checks what the HUD says, shows and covers
 * meanwhile. A test places pawns with open(), throws with roll(), moves through turns() and then
 * reads labels, notes and buttons. The rules run ahead of the board: a request takes effect at
 * once, while the texts wait until show() has let the board catch up. Checks made before show()
 * therefore test the waiting, and those after it the result.
 */
#include "game/hud/dice/die_button.h"
#include "tests/hud/table.h"

using enum PawnState;

using PlayerHUDTest = HudTable;

TEST_F(PlayerHUDTest, TellsWhatToDoInEachStateOfTheTurn)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    EXPECT_EQ(part<Label>("TurnLabel").text(), "Au tour de Bleu");
    EXPECT_EQ(helper(), "Lance les dés");
    match->dice().set_forced_pair(6, 6);
    turns().request_roll();
    EXPECT_EQ(helper(), "Lancer en cours…");
    show();
    // The text about the double must wait for the board; before show() the same throw still counts
    // as running.
    EXPECT_EQ(helper(), "Double six ! Relance encore");
    roll(3, 5);
    EXPECT_EQ(helper(), "Choisis un pion à déplacer");
    // The dice of the double stay in the pool beside those of the second throw: 2 + 2 = 4.
    EXPECT_EQ(dice().size(), 4u);
    ASSERT_TRUE(turns().set_active_pawn(0));
    EXPECT_EQ(helper(), "Choisis la valeur à appliquer");
    turns().apply_die_to_active_pawn(dice()[2]->pool_id());
    EXPECT_EQ(helper(), "");
    show();
    // Three of the four dice are still unplayed, so giving up the pawn leads back to choosing one,
    // not to the end of the turn.
    turns().clear_active_pawn();
    EXPECT_EQ(helper(), "Choisis un pion à déplacer");
    hud->set_helper_override("Choisis une case");
    EXPECT_EQ(helper(), "Choisis une case");
    // An empty override doesn't blank the line; it hands it back to the text that follows from the
    // turn.
    hud->set_helper_override("");
    EXPECT_EQ(helper(), "Choisis un pion à déplacer");
}

TEST_F(PlayerHUDTest, NamesTheNextSeatOnceTheBoardHasShownTheLastMove)
{
    open();
    // Without a 6 no pawn leaves the Maison, so this throw ends the turn at once: seat 1 is active
    // before the board has shown anything, and the label must lag behind.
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
        // These are the panels that the camera has to keep the board clear of, so not one may
        // overlap it, in any of the four windows.
        for (const Control* panel : hud->view_inset_obstacles())
            EXPECT_TRUE(board.intersection(panel->interface_rect()).is_empty())
                << panel->name() << " at " << window.x << " × " << window.y;
        // Avoiding the panels by shrinking the board to nothing would pass the loop above. At 390
        // × 844 the shorter side of the board must exceed 0.6 × 390 = 234.
        EXPECT_GT(std::min(board.size.x, board.size.y), 0.6f * std::min(window.x, window.y)) << window.x;
    }
}

TEST_F(PlayerHUDTest, MovesTheBoardForNothingThatComesAndGoes)
{
    // Confirmation brings the undo and validate buttons into play, which are among the things that
    // come and go.
    settings->validate_moves_enabled = true;
    for (const int people : {1, 4})
        for (const Vec2 window : {Vec2{360, 640}, {390, 844}, {844, 390}, {768, 1024}, {1280, 720}}) {
            SCOPED_TRACE(fmt::format("{} people, {} x {}", people, window.x, window.y));
            if (people > 1)
                seat(people);
            hold(window);
            open({{0, -1, RING, 20}, {1, -1, RING, 30}});
            // Lets the layout settle first; otherwise the reference rectangle could be taken in
            // mid-movement.
            step(60);
            const Rect board = match->camera().board_rect_at_rest();
            roll(6, 6);
            roll(6, 6);
            // Two doubles and a plain throw fill the pool with 2 + 2 + 2 = 6 dice, so the dice row
            // is long when the board is measured again.
            roll(1, 2);
            ASSERT_TRUE(turns().set_active_pawn(0));
            turns().apply_die_to_active_pawn(dice()[4]->pool_id());
            show();
            step(60);
            EXPECT_EQ(match->camera().board_rect_at_rest(), board);
        }
}

TEST_F(PlayerHUDTest, SaysWhyAMoveCannotBe)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    const auto& note = part<TurnNote>("TurnNote");
    roll(3, 5);
    // open() placed pawns 0 and 1 only. Pawn 2 is still in the Maison, and neither 3 nor 5 lets it
    // out.
    EXPECT_FALSE(turns().set_active_pawn(2));
    EXPECT_TRUE(note.is_visible());
    EXPECT_EQ(note.text(), "Il faut un 6 pour sortir un pion de la Maison.");
    // The note goes away by itself, within 360 frames.
    step(60 * 6);
    EXPECT_FALSE(note.is_visible());

    // A roll that leads to nothing is explained once it can be read.
    open();
    match->dice().set_forced_pair(1, 2);
    turns().request_roll();
    EXPECT_FALSE(part<TurnNote>("TurnNote").is_visible());
    show();
    EXPECT_EQ(part<TurnNote>("TurnNote").text(), "Bleu : il faut un 6 pour jouer");
}

TEST_F(PlayerHUDTest, ExplainsMovesThatArePlayedForThePlayer)
{
    open({{0, -1, RING, 20}});
    roll(1, 2);
    EXPECT_EQ(part<TurnNote>("TurnNote").text(), "Un seul coup possible : il est joué pour toi.");
}

TEST_F(PlayerHUDTest, TellsOnceWhichDiceAreLeftOver)
{
    // The pass with confirmation comes last on purpose: the lines after the loop go on with its
    // match, where the turn stays open until the button is tapped.
    for (const bool confirms : {false, true}) {
        settings->validate_moves_enabled = confirms;
        open({{0, -1, HOME_LANE, 53}});
        // The 1 can be played from 53 and the 5 cannot, with or without confirmation.
        roll(1, 5);
        EXPECT_EQ(part<TurnNote>("TurnNote").text(), "Le 5 restant ne peut pas être joué.");
    }
    step(60 * 6);
    EXPECT_FALSE(part<TurnNote>("TurnNote").is_visible());
    tap(part<Button>("ValidateButton").center());
    step(2);
    EXPECT_NE(turns().active_player(), 0);
    // Ending the turn with the 5 unused must not bring the same explanation back.
    EXPECT_FALSE(part<TurnNote>("TurnNote").is_visible());
}

TEST_F(PlayerHUDTest, LetsMovesBeUndoneAndConfirmed)
{
    settings->validate_moves_enabled = true;
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    auto& undo = part<Button>("UndoButton");
    auto& validate = part<Button>("ValidateButton");
    roll(3, 5);
    EXPECT_FALSE(undo.is_shown());
    ASSERT_TRUE(turns().set_active_pawn(0));
    turns().apply_die_to_active_pawn(dice()[0]->pool_id());
    step();
    EXPECT_TRUE(undo.is_shown());
    EXPECT_TRUE(undo.is_disabled()); // while the pawn moves
    show();
    // One of the two dice is still playable, so the turn can't be confirmed yet.
    EXPECT_FALSE(validate.is_shown());
    tap(undo.center());
    show();
    EXPECT_FALSE(undo.is_shown());
    // Undoing has returned the die as well as the pawn.
    EXPECT_EQ(turns().dice_pool().size(), 2);

    for (int i = 0; i < 2; i++) {
        turns().set_active_pawn(0);
        // A played die keeps its place in the list, so the second pass needs index 1, not 0 again.
        turns().apply_die_to_active_pawn(dice()[std::size_t(i)]->pool_id());
        show();
    }
    EXPECT_EQ(helper(), "Tout est joué : valide ton tour");
    tap(validate.center());
    show();
    EXPECT_NE(turns().active_player(), 0);
    EXPECT_FALSE(undo.is_shown());
}

TEST_F(PlayerHUDTest, HurriesComputerPlayersAtATap)
{
    open();
    // Throws for player 0 and returns how many frames pass until it is their turn again and the
    // board is at rest. Taps fall on the first frames, one in each.
    const auto wait_for_turn = [this](int taps) {
        roll(1, 2);
        int frames = 0;
        for (; turns().active_player() != 0 || turns().is_presenting(); frames++) {
            if (frames < taps)
                tap({195, 650});
            // Renewed in each frame, so that no computer player throws a 6 and makes its turn
            // longer; the frame counts stay comparable.
            match->dice().set_forced_pair(1, 2);
            step();
        }
        EXPECT_EQ(tree.time_scale, 1);
        return frames;
    };
    int hints = 0;
    part<TurnHaste>("TurnHaste").player_waits.connect(hud, [&] { hints++; });
    const int usual = wait_for_turn(0);
    EXPECT_EQ(hints, 1);
    EXPECT_LT(wait_for_turn(2), usual / 2);
    // This round has no taps at all and must still take less than two thirds of the usual time.
    EXPECT_LT(wait_for_turn(0), usual * 2 / 3) << "they know that the player is in a hurry";
    EXPECT_EQ(hints, 1);
}

TEST_F(PlayerHUDTest, RollsNothingForTapsThatWereMeantToHurry)
{
    open();
    roll(1, 2);
    while (turns().active_player() != 0 || turns().is_presenting()) {
        match->dice().set_forced_pair(1, 2);
        tap({195, 650});
        step(10);
    }
    // The turn is back, but these taps follow the earlier ones at the same rhythm of 10 frames and
    // still count as hurrying.
    for (int i = 0; i < 4; i++) {
        tap({195, 650});
        step(10);
    }
    EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_ROLL);
    // The pause breaks the rhythm: 10 + 40 = 50 frames after the last tap, the next one is meant
    // as a throw.
    step(40);
    tap({195, 650});
    EXPECT_TRUE(turns().is_presenting());
}
