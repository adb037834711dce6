/*
 * Plays an online turn against a fake server that only writes down what it is asked, to show that
 * the turn logic sends its wishes there and leaves the board as it is. A live state is restored
 * into a table of three, and the test compares the signals this raises, the requests that follow
 * and the actions an online match refuses.
 */
#include "game/match/match_server.h"
#include "tests/match/table.h"

namespace {

struct Referee : MatchServer {
    std::string sent;
    bool consume_energy() override
    {
        sent += "pay\n";
        return true;
    }
    void send_roll(bool deferred) override { sent += deferred ? "roll deferred\n" : "roll\n"; }
    void send_select(int die_id, int pawn_id) override { sent += fmt::format("select {} {}\n", die_id, pawn_id); }
};

}

// Pawn 1 is locked, so it is missing from the pawns offered below; seat 9 does not exist at this
// table and drops out of the remaining players.
static const Json LIVE = Json::parse(R"({"dicePool":[{"id":8,"value":2},{"id":9,"value":5}],"lockedPawnIds":[1],
    "turnState":"WAITING_FOR_SELECTION","finishOrder":[1],"remainingPlayers":[0,2,9],"turnTimerSec":12,"strikes":2})");

TEST(Online, AsksTheServerAndChangesNothingByItself)
{
    Table table;
    Referee referee;
    table.tree.provide_service<MatchServer>(referee);
    table.setup.mode = GameSetup::ONLINE;
    table.setup.local_seat = 0;
    table.turns.online = true;
    table.open(MatchRules::classic(), 3, {on_ring(0, 10), on_ring(1, 12), on_ring(2, 20), on_ring(3, 30)});
    EXPECT_TRUE(table.turns.rules().is_tamo());
    table.turns.request_roll();
    table.turns.restore_live_state(LIVE);
    EXPECT_EQ(
        table.heard_of("turn_state_changed pawns_offered dice_pool_changed turn_timer_started turn_penalty_changed"),
        R"(turn_state_changed [0,4]
pawns_offered [0,[0,2,3],-1]
dice_pool_changed [0,[{"id":8,"value":2},{"id":9,"value":5}]]
turn_timer_started [12]
turn_penalty_changed [2]
)");
    EXPECT_EQ(table.turns.get_ranking_snapshot().remaining_players, (Seats{0, 2}));
    // From 10, the dice 2 and 5 together reach 17. Only the first die, id 8, is sent, and the pawn
    // still stands at 10.
    EXPECT_TRUE(table.turns.play_pawn_to_landing(0, PawnState::RING, 17));
    EXPECT_FALSE(table.turns.can_local_player_select());
    EXPECT_EQ(table.pawn(0).progress, 10);
    EXPECT_EQ(referee.sent, "pay\nroll\nselect 8 0\n");
    EXPECT_EQ(table.turns.request_win_format_change(1), RequestAnswer::REFUSED);
    EXPECT_TRUE(table.turns.get_ai_handoff_candidates().empty());
    EXPECT_FALSE(table.turns.can_save());
}
