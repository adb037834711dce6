/*
 * Tests a match that follows a server. Requests of the local player end up as text in a substitute
 * server, and the tests answer by calling the apply_server functions with JSON. For long matches,
 * a recorder turns the signals of a computer match into such messages, which are then replayed on
 * an online table and compared turn by turn. Other tests use short hand-written messages for
 * refusals, deferred turns, missed moves and players who leave.
 */
#include "game/ludo/match/match_server.h"
#include "game/ludo/rules/as_json.h"
#include "tests/ludo/match/table.h"

namespace {

// Writes each request as one line of text, so a test can compare everything that was sent, and its
// order, with a single string. It never replies; the answer is up to the test.
struct Referee : MatchServer {
    std::string sent;
    bool consume_energy() override
    {
        // Payment succeeds each time, so a roll is never held back for lack of energy.
        sent += "pay\n";
        return true;
    }
    void send_roll(bool deferred) override { sent += deferred ? "roll deferred\n" : "roll\n"; }
    void send_select(int die_id, int pawn_id) override { sent += fmt::format("select {} {}\n", die_id, pawn_id); }
    void send_validate_turn(const std::vector<MoveIntent>& moves) override
    {
        sent += "validate " + MatchIntents::validate_turn_payload(moves) + "\n";
    }
};

/// An online match whose server is replaced by the test.
struct OnlineTable : Table {
    Referee referee;

    OnlineTable(
        int player_count, int local_seat, const std::vector<Pawn>& entries = {}, MatchPresenter* presenter = nullptr)
    {
        // The service, the mode and the local seat have to be in place before open, which starts
        // the match with them.
        tree.provide_service<MatchServer>(referee);
        setup.mode = GameSetup::ONLINE;
        setup.local_seat = local_seat;
        turns.online = true;
        open(MatchRules::classic(), player_count, entries, presenter);
    }
};

/// Records a match of computer players as the messages that a server would send.
class Narrator {
public:
    struct Message {
        std::string kind;
        Json payload;
    };
    // In the order of the signals. Only the newest entry can still be completed, by _close.
    std::vector<Message> messages;
    std::vector<PawnList> boards; ///< the pawns at the end of each turn
    std::vector<int> stuck; ///< the seats that could not play their dice

    explicit Narrator(Table& table) : _turns(table.turns)
    {
        auto& events = table.events;
        events.dice_outcome.connect(&_ear, [this](int, const DieValues& dice, int, int, bool, bool is_double_six) {
            messages.push_back({"roll", {{"a", dice[0]}, {"b", dice[1]}, {"isDouble", is_double_six}}});
        });
        // Finds the dice just used by comparing the old pool with the new one: if dice 4 and 5
        // become die 5 alone, die 4 is left in _spent. The move_played handler reads that list, so
        // this signal has to arrive before it.
        events.dice_pool_changed.connect(&_ear, [this](int, const DicePool& pool) {
            _spent.clear();
            for (const Die& die : std::exchange(_pool, pool))
                if (!pool.find(die.id))
                    _spent.add(die);
        });
        events.move_played.connect(&_ear, [this](const Pawn& pawn, int, const MoveResult& result) {
            if (result.gate_break)
                _spent.remove_at(1); // used together with the first die
            // The dice are counted after the removal above, so a gate break with two dice is told
            // as a move with one die and not as a combined one.
            Json move{{"pawnId", pawn.id}, {"wasCombined", _spent.size() > 1}};
            for (const Die& die : _spent) {
                move["dieIds"].push_back(die.id);
                move["dieValues"].push_back(die.value);
            }
            messages.push_back({"move", move});
        });
        // Only these two states are added to a roll or move here. The end of a turn is added by
        // the turn_ended handler.
        events.turn_state_changed.connect(&_ear, [this](TurnState, TurnState state) {
            if (state == TurnState::WAITING_FOR_SELECTION || state == TurnState::WAITING_FOR_REROLL)
                _close(std::string(name_of(state)));
        });
        events.turn_ended.connect(&_ear, [this](int previous, int next) {
            // Must come before the push below, since _close completes the last message, which is
            // still the roll or move that ended the turn.
            _close("TURN_ENDED");
            messages.push_back({"turn", {{"previous", previous}, {"next", next}}});
            boards.push_back(_turns.board_manager()->all_pawns);
        });
        events.no_legal_move.connect(&_ear, [this](int seat) { stuck.push_back(seat); });
        // The replay in _tell skips this kind, and the test that needs the ranking passes it on
        // itself.
        events.game_over.connect(
            &_ear, [this](const Seats& ranking) { messages.push_back({"over", as_json(ranking)}); });
    }

private:
    // A server tells with each roll or move which state and which dice follow, but the signals
    // reveal them only afterwards. They are therefore added to the message already stored. There
    // must be one, as back() on an empty vector is undefined.
    void _close(const std::string& next_state)
    {
        messages.back().payload["nextState"] = next_state;
        messages.back().payload["dicePool"] = as_json(_turns.dice_pool());
    }

    // The table must outlive the recorder. The tests declare it first, so it is destroyed last.
    TurnManager& _turns;
    Object _ear;
    DicePool _pool, _spent;
};

/// A turn that the player has completed: pawn 0 goes from 10 to 13 and captures, pawn 1 from 20 to 22.
struct DeferredTurn : OnlineTable {
    // Die 4 has the value 3 and takes pawn 0 from 10 to 13; die 5 has the value 2 and takes pawn 1
    // from 20 to 22. The captured pawn is 8, whose 39 is the same cell as 13 for seat 0. As the
    // roll is deferred, both moves are made locally and nothing is sent for them. The last call
    // empties the signal record, so tests hear only what comes later.
    DeferredTurn() : OnlineTable(2, 0, {on_ring(0, 10), on_ring(1, 20), on_ring(2, 30), on_ring(8, 39)})
    {
        setup.online_match_type = OnlineMatchType::PRIVATE;
        setup.online_server_defers_moves = true;
        turns.preferences.validate_moves_enabled = true;
        turns.request_roll();
        turns.apply_server_roll(Json::parse(R"({"a":3,"b":2,"nextState":"WAITING_FOR_SELECTION","deferred":true,
            "turnTimerSec":30,"dicePool":[{"id":4,"value":3},{"id":5,"value":2}]})"));
        turns.play_pawn_to_landing(0, PawnState::RING, 13);
        turns.play_pawn_to_landing(1, PawnState::RING, 22);
        heard();
    }
    // True only if both moves are undone and the captured pawn 8 is back on its cell as well.
    bool is_as_rolled() const { return pawn(0).progress == 10 && pawn(1).progress == 20 && pawn(8).progress == 39; }
};

}

using enum AiDifficulty;

// Pawn 1 is locked and seat 9 does not exist, so the tests can see that the one is not offered and
// the other is dropped from the remaining players.
static const Json LIVE = Json::parse(R"({"dicePool":[{"id":8,"value":2},{"id":9,"value":5}],"lockedPawnIds":[1],
    "turnState":"WAITING_FOR_SELECTION","finishOrder":[1],"remainingPlayers":[0,2,9],"turnTimerSec":12,"strikes":2})");

TEST(Online, SendsRequestsAndChangesNothingItself)
{
    OnlineTable table(3, 0, {on_ring(0, 10), on_ring(1, 12), on_ring(2, 20), on_ring(3, 30)});
    // The table was opened with classic rules, but the online match does not keep them.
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
    // The landing on 17 needs both dice, 10 + 2 + 5, yet only the first is requested: die 8 for
    // pawn 0. The pawn stays on 10 and no other choice is possible until the server replies.
    EXPECT_TRUE(table.turns.play_pawn_to_landing(0, PawnState::RING, 17));
    EXPECT_FALSE(table.turns.can_local_player_select());
    EXPECT_EQ(table.pawn(0).progress, 10);
    EXPECT_EQ(table.referee.sent, "pay\nroll\nselect 8 0\n");
    EXPECT_EQ(table.turns.request_win_format_change(1), RequestAnswer::REFUSED);
    EXPECT_TRUE(table.turns.get_ai_handoff_candidates().empty());
    EXPECT_FALSE(table.turns.can_save());
}

/// Applies the messages, up to the end of the given number of turns.
static void _tell(Table& table, const std::vector<Narrator::Message>& messages, int turns = 100'000)
{
    for (const auto& [kind, payload] : messages)
        if (kind == "roll")
            table.turns.apply_server_roll(payload);
        else if (kind == "move")
            table.turns.apply_server_move(payload);
        else if (kind == "turn") {
            table.turns.apply_server_turn_changed(int32_in(payload, "previous"), int32_in(payload, "next"), 0, 0);
            // The count falls after the turn change is applied, so the last turn is told
            // completely. The default is large enough to replay a whole record.
            if (--turns == 0)
                return;
        }
}

TEST(Online, FollowsTheServer)
{
    for (int seed = 0; seed < 10; seed++) {
        Table server;
        Narrator recorded(server);
        server.match.open({RANDOM, GREEDY, HEURISTIC, RANDOM}, MatchRules::tamo(), std::uint64_t(seed));
        const Seats ranking = server.match.run().ranking;

        // Seeds 0 and 5 give seat -1, a spectator; seeds 1 to 4 give the seats 0 to 3.
        OnlineTable table(4, seed % 5 - 1); // sometimes as a spectator
        std::vector<PawnList> boards;
        std::vector<int> stuck;
        table.events.no_legal_move.connect(&table.match, [&](int seat) { stuck.push_back(seat); });
        table.events.turn_ended.connect(&table.match, [&] { boards.push_back(table.match.board.all_pawns); });
        _tell(table, recorded.messages);
        table.turns.apply_server_game_over(ranking);
        // Comparing the pawns at the end of each turn finds a deviation that later moves might
        // hide from the final comparison.
        ASSERT_EQ(boards, recorded.boards) << seed;
        EXPECT_EQ(stuck, recorded.stuck);
        EXPECT_EQ(table.match.board.all_pawns, server.match.board.all_pawns);
        EXPECT_TRUE(table.heard().ends_with("victory\nmatch_context_ended\ngame_over\n"));
    }
}

TEST(Online, ShowsMissedMovesImmediately)
{
    for (int seed = 0; seed < 10; seed++) {
        SCOPED_TRACE(seed);
        Table server;
        Narrator recorded(server);
        server.match.open({RANDOM, GREEDY, HEURISTIC, RANDOM}, MatchRules::tamo(), std::uint64_t(seed));
        server.match.run();

        constexpr std::string_view SEEN = "pawn_moved pawn_finished barrier_formed dice_outcome";
        // Between 10 and 55 turns are missed, depending on the seed.
        const int missed_turns = 10 + 5 * seed;
        std::string happened;
        {
            // The same messages on a table without a slow board give the signals to expect from
            // the run below.
            OnlineTable table(4, 0);
            _tell(table, recorded.messages, missed_turns);
            happened = table.heard_of(SEEN);
        }
        OnlineTable table(4, 0);
        auto& board = table.match.add<SlowBoard>();
        table.open(MatchRules::classic(), 4, {}, &board);
        _tell(table, recorded.messages, missed_turns);
        EXPECT_TRUE(table.turns.is_presenting());
        // Marks the end of the missed messages. Until then they wait behind the first dice, and
        // is_presenting stays true.
        table.turns.apply_server_caught_up(12, 1);
        table.tree.run_for(1 + 2 * table.turns.DICE_ROLL_ANIMATION_WAIT_SECONDS + 0.1); // the first and the last dice
        EXPECT_FALSE(table.turns.is_presenting());
        EXPECT_EQ(board.log, "catch up 16\n") << "after the first dice, whose roll had already begun";
        // The first entry is the end of the first turn, so after 10 turns the position is entry 9.
        EXPECT_EQ(table.match.board.all_pawns, recorded.boards[std::size_t(missed_turns - 1)]);
        EXPECT_EQ(table.heard_of(SEEN), happened) << "all signals are emitted nevertheless";
    }
}

TEST(Online, CatchesUpAfterASecondInterruption)
{
    Table server;
    Narrator recorded(server);
    server.match.open({RANDOM, GREEDY, HEURISTIC, RANDOM}, MatchRules::tamo(), 1);
    server.match.run();
    OnlineTable table(4, 0);
    auto& board = table.match.add<SlowBoard>();
    table.open(MatchRules::classic(), 4, {}, &board);
    const auto half = recorded.messages.begin() + std::ptrdiff_t(recorded.messages.size() / 2);
    _tell(table, {recorded.messages.begin(), half});
    table.turns.apply_server_caught_up(0, 0);
    table.tree.run_for(table.turns.DICE_ROLL_ANIMATION_WAIT_SECONDS + 0.5); // the pawns are moving
    EXPECT_EQ(board.log, "catch up 16\n");
    // The second batch arrives while the board is still busy with the first one. It takes 20
    // messages, so the second half of the record must hold at least that many.
    _tell(table, {half, half + 20});
    table.turns.apply_server_caught_up(0, 0);
    table.tree.run_for(10);
    // Compares what the board shows with the pawns of the match, which would differ if either
    // batch were shown incompletely.
    EXPECT_EQ(board.shown, table.match.board.all_pawns);
}

TEST(Online, IgnoresSnapshotsOfOtherMatches)
{
    Table server;
    Narrator recorded(server);
    server.match.open({RANDOM, GREEDY, HEURISTIC, RANDOM}, MatchRules::tamo(), 1);
    server.match.run();
    OnlineTable table(4, 0);
    auto& board = table.match.add<SlowBoard>();
    table.open(MatchRules::classic(), 4, {}, &board);
    _tell(table, recorded.messages, 20);
    bool begins = true;
    // Opens a new match from within the catching up of the old one. The flag lets this happen only
    // once, otherwise later pawn_moved signals would restart the match again.
    table.events.pawn_moved.connect(&table.match, [&] {
        if (std::exchange(begins, false))
            table.open(MatchRules::classic(), 4, {}, &board);
    });
    table.turns.apply_server_caught_up(0, 0);
    table.tree.run_for(5);
    EXPECT_FALSE(begins);
    board.log.clear();
    // These turns are told without a call of apply_server_caught_up. A catch up in the cleared log
    // could therefore only stem from the match before.
    _tell(table, recorded.messages, 20);
    table.tree.run_for(100);
    EXPECT_EQ(board.log.find("catch up"), std::string::npos);
    EXPECT_FALSE(table.turns.is_presenting());
}

// The two echoes report the moves of DeferredTurn with the same dice, 4 and 5, and the same
// landings, 13 and 22. Only the first names a captured pawn.
static const Json FIRST_ECHO = Json::parse(R"({"pawnId":0,"dieIds":[4],"dieValues":[3],
    "result":{"newState":1,"newProgress":13,"capturedPawnId":8}})");
static const Json SECOND_ECHO = Json::parse(R"({"pawnId":1,"dieIds":[5],"dieValues":[2],
    "result":{"newState":1,"newProgress":22,"capturedPawnId":null}})");

TEST(Online, ConfirmsAWholeTurnMoveByMove)
{
    DeferredTurn table;
    EXPECT_TRUE(table.turns.validate_turn());
    EXPECT_FALSE(table.turns.can_undo() || table.turns.can_validate());
    EXPECT_EQ(table.referee.sent,
        "pay\nroll deferred\nvalidate {\"moves\":[{\"dieId\":4,\"pawnId\":0},{\"dieId\":5,\"pawnId\":1}]}\n");
    table.turns.apply_server_move(FIRST_ECHO);
    table.turns.apply_server_move(SECOND_ECHO);
    // Each echo confirms exactly one move. The validation of the turn is completed only by the
    // last one, so turn_validated is heard once, at the end.
    EXPECT_EQ(table.heard("move_confirmed"), R"(turn_validation_changed
move_validated
pawn_captured
move_confirmed [0]
turn_penalty_changed
turn_validation_changed
move_validated
move_confirmed [1]
turn_penalty_changed
turn_state_changed
turn_validation_changed
turn_validated
)");
    EXPECT_FALSE(table.turns.is_validation_active());
}

TEST(Online, UndoesATurnThatTheServerDidNotConfirm)
{
    {
        DeferredTurn table;
        table.turns.validate_turn();
        table.turns.apply_server_reject("illegal_move", MatchIntents::INTENT_VALIDATE_TURN);
        EXPECT_TRUE(table.is_as_rolled() && table.turns.can_local_player_select()) << "the player can try again";
        EXPECT_TRUE(table.turns.is_validation_active());
    }
    {
        DeferredTurn table;
        table.turns.validate_turn();
        // This reason undoes the moves too but, unlike the one above, ends the validation, since
        // there is no turn left to try again.
        table.turns.apply_server_reject("not_your_turn", MatchIntents::INTENT_VALIDATE_TURN);
        EXPECT_TRUE(table.is_as_rolled() && !table.turns.is_validation_active());
    }
    DeferredTurn table; // the time was up, so the server has played
    // The echo is for pawn 1, whereas the first local move was that of pawn 0. It does not match,
    // so the local moves are undone before the server's move is applied: pawn 0 returns to 10 and
    // pawn 1 reaches 22.
    table.turns.apply_server_move(SECOND_ECHO);
    EXPECT_EQ(table.pawn(0).progress, 10);
    EXPECT_EQ(table.pawn(1).progress, 22);
    EXPECT_EQ(table.heard_of("move_undone pawn_captured").find("pawn_captured"), std::string::npos);
}

TEST(Online, ThePlayerChoosesAgainIfTheServerRefusesAMove)
{
    OnlineTable table(2, 0, {on_ring(0, 10)});
    table.turns.apply_server_roll(
        Json::parse(R"({"a":3,"b":2,"nextState":"WAITING_FOR_SELECTION","dicePool":[{"id":4,"value":3}]})"));
    EXPECT_EQ(table.referee.sent, "pay\nselect 4 0\n"); // the move is forced
    table.turns.apply_server_reject("illegal_move", MatchIntents::INTENT_SELECT);
    EXPECT_TRUE(table.turns.can_local_player_select());
    // The forced move is not sent a second time by itself. Otherwise a server that keeps refusing
    // it would be asked forever.
    EXPECT_EQ(table.referee.sent, "pay\nselect 4 0\n");
}

TEST(Online, ShowsACaptureAlsoIfAnotherDieIsTappedBeforeTheServerReplies)
{
    OnlineTable table(2, 0);
    auto& board = table.match.add<SlowBoard>();
    table.open(MatchRules::classic(), 2, {on_ring(0, 10), on_ring(1, 20), on_ring(8, 39)}, &board);
    table.turns.apply_server_roll(Json::parse(R"({"a":3,"b":2,"nextState":"WAITING_FOR_SELECTION",
        "dicePool":[{"id":4,"value":3},{"id":5,"value":2}]})"));
    EXPECT_TRUE(table.turns.play_pawn_to_landing(0, PawnState::RING, 13));
    // The tap changes the chosen die while the request for die 4 is unanswered. The reply must
    // still be shown as the move of pawn 0 followed by its capture.
    EXPECT_TRUE(table.turns.tap_die(5));
    table.turns.apply_server_move(FIRST_ECHO);
    table.tree.run_for(5);
    EXPECT_TRUE(board.log.starts_with("move 0 direct\nzone 0\n")) << board.log;
}

TEST(Online, AnnouncesTheNextTurnWheneverAPlayerLeaves)
{
    for (const char* state : {"WAITING_FOR_ROLL", "WAITING_FOR_REROLL", "WAITING_FOR_SELECTION"}) {
        OnlineTable table(3, 1, {on_ring(0, 10), on_ring(1, 12)});
        Json live = LIVE;
        live["turnState"] = state;
        table.turns.restore_live_state(live);
        table.heard();
        table.turns.apply_server_turn_changed(0, 1, 0, 0);
        // Whatever state the turn was in, it passes through state 6 before turn_ended and then
        // goes to 0. The suffix starts after the old state because that differs between the three
        // cases.
        EXPECT_TRUE(table.heard_of("turn_state_changed turn_ended")
                .ends_with(",6]\nturn_ended [0,1]\nturn_state_changed [6,0]\n"))
            << state;
        EXPECT_TRUE(table.turns.can_local_player_roll());
    }
}

TEST(Online, OffersNoPawnsOnceTheServerHasMoved)
{
    // Keeps only whether an offer is open at the moment. It is declared before the table that
    // receives its address, so it is destroyed after it.
    struct : SlowBoard {
        bool has_offer = false;
        void request_selection(int, const Ids&) override { has_offer = true; }
        void clear_offer() override { has_offer = false; }
    } board;
    OnlineTable table(2, 0, {on_ring(0, 10), on_ring(2, 20)}, &board);
    table.turns.restore_live_state(LIVE);
    EXPECT_TRUE(board.has_offer);
    table.turns.set_active_pawn(0);
    // The player has chosen a pawn but no die when the turn passes to seat 2, so the offer is
    // still open and has to be withdrawn here.
    table.turns.apply_server_turn_changed(0, 2, 0, 1);
    EXPECT_FALSE(board.has_offer);
}

/// The sums of such values would overflow, which the undefined-behaviour sanitizer reports.
TEST(Online, IgnoresImpossibleDice)
{
    OnlineTable table(2, 0, {on_ring(0, 10)});
    table.turns.apply_server_dice_pool(
        Json::parse(R"({"dicePool":[{"id":0,"value":2147483647},{"id":1,"value":-2147483648}]})"));
    for (const int value : table.turns.dice_pool().values())
        EXPECT_EQ(RuleEngine::try_move(table.pawn(0), value, table.match.board.all_pawns).legal, false) << value;
    // The two dice add up to 4294967294, which does not fit into a 32-bit int. The move must be
    // dropped without computing that sum, and the pawn stays on 10.
    table.turns.apply_server_move(
        Json::parse(R"({"pawnId":0,"dieIds":[0,1],"dieValues":[2147483647,2147483647],"wasCombined":true})"));
    EXPECT_EQ(table.pawn(0).progress, 10);
}

TEST(Online, ABarrierDisappearsWhenItsPlayerLeaves)
{
    OnlineTable table(3, 0,
        {on_ring(0, 10), on_ring(1, 30), on_ring(4, 1), on_ring(5, 1), on_ring(6, 40),
            {9, 2, PawnState::CAPTURED, -1, 1}});
    table.turns.apply_server_roll(
        Json::parse(R"({"nextState":"WAITING_FOR_SELECTION","dicePool":[{"id":4,"value":2},{"id":5,"value":5}]})"));
    // With die 5 pawn 0 would go from 10 to 15, past the cell where pawns 4 and 5 of seat 1 stand
    // together. The same step is allowed below, once they are gone.
    EXPECT_FALSE(table.turns.set_active_pawn(0) && table.turns.apply_die_to_active_pawn(5))
        << "a barrier blocks the way";
    table.turns.apply_server_player_left(1);
    for (const int pawn : {4, 5, 6, 9}) // including the pawn that the seat holds captive
        EXPECT_EQ(table.pawn(pawn).state, PawnState::MAISON);
    EXPECT_TRUE(table.turns.set_active_pawn(0) && table.turns.apply_die_to_active_pawn(5));
    EXPECT_TRUE(table.referee.sent.ends_with("select 5 0\n"));
}

TEST(Online, CanBeLeftDuringAnyEvent)
{
    bool has_left = true;
    // Each run leaves one signal later, until a run ends without reaching the number. All messages
    // are applied even after leaving, so each of them also has to be harmless for a match that is
    // already over.
    for (int announcement = 0; has_left; announcement++) {
        DeferredTurn table;
        auto& turns = table.turns;
        const Leaver leaver(table, announcement);
        turns.validate_turn();
        turns.apply_server_move(FIRST_ECHO);
        turns.apply_server_reject("illegal_move", MatchIntents::INTENT_VALIDATE_TURN);
        turns.apply_server_move(SECOND_ECHO);
        turns.restore_live_state(LIVE);
        turns.apply_server_reject("illegal_move", MatchIntents::INTENT_SELECT);
        turns.apply_server_player_left(1);
        turns.apply_server_turn_changed(0, 2, 10, 1);
        turns.apply_server_roll(LIVE);
        turns.apply_server_game_over({2, 0});
        EXPECT_EQ(turns.state(), TurnState::GAME_OVER);
        EXPECT_FALSE(turns.is_validation_active());
        has_left = leaver.has_left();
    }
}
