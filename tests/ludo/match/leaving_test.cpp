/*
 * Plays a scripted match of three seats again and again, and leaves it within a different signal
 * each time. Whatever call emitted that signal has to return normally, and the match must then be
 * over and without a board manager.
 */
#include "tests/ludo/match/table.h"

/// Leaves the match within the signal with that number. Returns false if the match ended before.
static bool _leaves_at(int announcement, bool validates)
{
    Table table;
    table.turns.preferences.validate_moves_enabled = validates;
    MatchRules rules = validates ? MatchRules::classic() : MatchRules::tamo();
    rules.win_format = WinFormat::FULL_RANKING;
    // The match before is finished, so that setting up this one also emits signals.
    std::vector<Pawn> all_home;
    for (int id = 0; id < 12; id++)
        all_home.push_back(at_centre(id));
    table.open(rules, 3, all_home);
    const Leaver leaver(table, announcement);
    table.open(rules, 3,
        {on_ring(0, 10), on_ring(1, 20), on_ring(4, 1), in_lane(8, 55), at_centre(9), at_centre(10), at_centre(11)});
    // The same seed gives each run the same course, so a higher number moves the exit to a later
    // signal.
    table.match.set_seed(5);
    auto& turns = table.turns;
    for (int i = 0; i < 60 && !leaver.has_left(); i++) {
        turns.request_roll();
        if (turns.state() == TurnState::WAITING_FOR_SELECTION)
            for (int pawn = 0; pawn < 12 && !turns.set_active_pawn(pawn);)
                pawn++;
        if (!turns.dice_pool().empty())
            turns.tap_die(turns.dice_pool()[0].id);
        if (i % 3 == 0)
            turns.undo_last_move();
        turns.validate_turn();
        // Runs at i = 9, 19, 29 and so on, where i / 10 % 2 requests the formats 0, 1, 0 in turn.
        if (i % 10 == 9) {
            turns.hand_seat_to_ai(turns.active_player(), AiDifficulty::RANDOM);
            turns.request_win_format_change(i / 10 % 2);
            turns.reclaim_seat_from_ai(turns.active_player());
        }
    }
    if (!leaver.has_left())
        return false;
    EXPECT_EQ(turns.board_manager(), nullptr);
    EXPECT_EQ(turns.state(), TurnState::GAME_OVER) << announcement;
    return true;
}

TEST(Leaving, IsSafeDuringAnyEvent)
{
    // The inner loop stops at the first number that the match does not reach; 500 is only an upper
    // bound.
    for (const bool validates : {false, true})
        for (int announcement = 0; announcement < 500 && _leaves_at(announcement, validates);)
            announcement++;
}
