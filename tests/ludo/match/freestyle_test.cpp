/*
 * Checks how the turns work with a variant, using one whose rules are simple enough to foresee. A
 * service creates the session for a match; the turns report landings to it, ask it what can be
 * used, and stand still while a question about a portal or an item is open. The tests place pawns,
 * roll, and compare the recorded announcements with what the rules of the toy demand. In the
 * online test, messages from a server take the place of the session's own decisions.
 */
#include "tests/ludo/match/table.h"

namespace {

/// A small variant: cell 12 has a portal to cell 20, cell 14 an item that fits into no bag, and cell 16 a mine of seat
/// 2. The only item of each seat doubles its dice.
class ToyVariant : public FreestyleSession {
public:
    bool is_item_spent = false;
    // The last data from a server
    Json config;
    Json snapshot;

    void configure(const Json& data) override { config = data; }
    void restore(const Json& data) override { snapshot = data; }
    Json begin_turn(int seat) override
    {
        is_item_spent = false;
        return Json::array({{{"type", "toy_turn"}, {"seat", seat}}});
    }
    Json on_pawn_landed(Pawn& pawn, PawnList&, const MatchRules& rules) override
    {
        Json events = Json::array();
        // The rules go by the cell of the ring, not by progress, so that they are the same places
        // for pawns of every seat.
        const int cell = RuleEngine::get_ring_index(pawn);
        if (cell == 12) {
            // Only the question is noted here. The pawn stays on 12 until resolve_portal() is
            // called.
            _portal = {pawn.id, 12, 20};
            events.push_back({{"type", "portal_offered"}});
        } else if (cell == 14) {
            _choice = {pawn.player, "shield", 14};
            events.push_back({{"type", "item_choice_required"}, {"seat", pawn.player}, {"item_id", "shield"}});
        } else if (cell == 16 && pawn.player != 2) {
            // Captures for a seat without a capturing pawn. Listeners see a captor whose id is
            // below zero, and ComputerPlayersFinishAMatch counts these.
            RuleEngine::capture_pawn_by_effect(pawn, 2, rules);
            events.push_back({{"type", "mine_triggered"}, {"owner", 2}, {"victim_pawn_id", pawn.id}});
        }
        return events;
    }
    std::string check_activation(const ItemTurn& turn, int slot) const override
    {
        return is_item_spent ? "item_already_used" : turn.dice_pool.empty() ? "turbo_needs_dice" : "";
    }
    std::vector<int> rescue_slots(const ItemTurn& turn) const override
    {
        // The item is offered whenever it can be used. Whether doubled dice really allow a move
        // isn't examined.
        return check_activation(turn, 0).empty() ? std::vector{0} : std::vector<int>();
    }
    ItemResult activate(const ItemTurn&, int, int, int, DicePool& dice_pool) override
    {
        is_item_spent = true;
        // The id stays, so that the die can still be recognized. The last value marks it as
        // boosted.
        for (Die& die : dice_pool)
            die = {die.id, die.value * 2, true};
        return {.ok = true, .events = Json::array({{{"type", "dice_boosted"}}})};
    }
    std::optional<Activation> choose_activation(const ItemTurn& turn, AiDifficulty, Random&) const override
    {
        return check_activation(turn, 0).empty() ? std::optional(Activation{0}) : std::nullopt;
    }

    std::optional<Choice> pending_choice() const override { return _choice; }
    std::optional<Portal> pending_portal(const PawnList&) const override { return _portal; }
    ItemResult resolve_choice(std::string_view action, int) override
    {
        _choice.reset();
        return {.ok = true, .events = Json::array({{{"type", "item_choice_resolved"}, {"action", action}}})};
    }
    ItemResult resolve_portal(bool traverse, PawnList& pawns) override
    {
        // Fetches the pawn and closes the question in one step. A portal must be pending, because
        // the optional is dereferenced without a check.
        Pawn& pawn = *pawns.find(std::exchange(_portal, std::nullopt)->pawn_id);
        if (!traverse)
            return {.ok = true};
        // Cells 12 and 20 are eight apart, so progress grows by eight. The old value is kept for
        // the event.
        const int from = std::exchange(pawn.progress, pawn.progress + 8);
        return {.ok = true,
            .events = Json::array({{{"type", "portal_traversed"}, {"pawn_id", pawn.id}, {"player", pawn.player},
                {"from_progress", from}, {"to_progress", pawn.progress}}})};
    }
    bool choose_portal_traverse(const Pawn&, const PawnList&, const MatchRules&) const override { return true; }

private:
    std::optional<Choice> _choice;
    std::optional<Portal> _portal;
};

struct ToySessions : FreestyleSessions {
    std::unique_ptr<FreestyleSession> create_session(std::string_view variant) override
    {
        return variant == FreestyleVariant::ARSENAL ? std::make_unique<ToyVariant>() : nullptr;
    }
};

/// A match of two seats in this variant. The pawns are placed according to `entries` once the match has begun.
struct ToyTable : Table {
    ToySessions sessions;

    explicit ToyTable(const std::vector<Pawn>& entries)
    {
        // Must come before the new game, which looks here for someone to create its session.
        tree.provide_service<FreestyleSessions>(sessions);
        setup.freestyle_variant = FreestyleVariant::ARSENAL;
        // The table opens as a scenario, which has no variant; the new game then brings the
        // session. The pawns are placed only after that, or the new game would put them back into
        // their yards. The last call discards what was announced during all this.
        open(MatchRules::tamo());
        EXPECT_FALSE(turns.is_freestyle()) << "a scenario is played without a variant";
        turns.start_new_game();
        match.board.apply_scenario(entries);
        heard();
    }
};

/// A server whose bags have three slots. Records the items that the player uses.
struct ItemServer : MatchServer {
    std::string heard;

    Json last_match_start() const override { return Json::parse(R"({"freestyle":{"config":{"slot_count":3}}})"); }
    void send_item_activate(int slot, int target, int) override { heard += fmt::format("{} on {}\n", slot, target); }
};

}

TEST(Freestyle, EndsWithItsMatch)
{
    ToyTable table({});
    EXPECT_TRUE(table.turns.arsenal());
    table.match.queue_free();
    // The next board asks for the session before its first turn, and a race has no turns at all.
    auto& next = table.tree.root().add<HeadlessMatch>();
    next.board.setup({0, 2});
    // The turns outlive the match. Set up with another board, they must not keep the session of
    // the old one.
    table.turns.setup(next.dice, next.board);
    EXPECT_FALSE(table.turns.arsenal());
}

TEST(Freestyle, AsksThePlayerBeforeTheTurnGoesOn)
{
    ToyTable table({on_ring(0, 10), on_ring(1, 13)});
    EXPECT_TRUE(table.turns.is_freestyle());
    EXPECT_FALSE(table.turns.can_save());
    // The two leads pawn 0 from 10 to the portal on 12, and the one later leads pawn 1 from 13 to
    // the item on 14.
    table.roll(2, 1);
    table.turns.play_pawn_to_landing(0, PawnState::RING, 12);
    // The request names the cells 12 and 20 as entry and exit. That turn_ended is missing from the
    // answer shows that the turn waits.
    EXPECT_EQ(table.heard_of("freestyle_event freestyle_portal_requested freestyle_choice_requested turn_ended"),
        "freestyle_event [{\"type\":\"portal_offered\"}]\nfreestyle_portal_requested [0,0,12,20]\n");
    // Time alone doesn't settle the question, and neither does an answer to the other kind of
    // question.
    table.tree.run_for(100);
    EXPECT_EQ(table.turns.state(), TurnState::TURN_ENDING);
    EXPECT_FALSE(table.turns.freestyle_resolve_pickup("refuse"));
    EXPECT_TRUE(table.turns.freestyle_resolve_portal(true));
    EXPECT_EQ(table.pawn(0).progress, 20);
    // The one is still unplayed, so the turn returns to the selection instead of ending.
    EXPECT_EQ(table.turns.state(), TurnState::WAITING_FOR_SELECTION);

    table.turns.play_pawn_to_landing(1, PawnState::RING, 14);
    table.heard();
    EXPECT_TRUE(table.turns.freestyle_resolve_pickup("refuse"));
    // The order counts here: the answer is announced first, then the turn of seat 2 begins in the
    // session, and only then is the end of the turn announced.
    EXPECT_EQ(table.heard("freestyle_event turn_ended"), R"(freestyle_state_changed
freestyle_event [{"type":"item_choice_resolved","action":"refuse"}]
freestyle_choice_resolved
die_queue_changed
active_pawn_changed
freestyle_state_changed
freestyle_state_changed
freestyle_event [{"type":"toy_turn","seat":2}]
turn_ended [0,2]
turn_state_changed
)");

    // If the player hands the seat to the computer, the computer also answers the open question.
    table.turns.start_new_game();
    // The new game has put the pawns back, so the same position is set up again.
    table.match.board.apply_scenario({on_ring(0, 10), on_ring(1, 13)});
    table.roll(2, 1);
    table.turns.play_pawn_to_landing(0, PawnState::RING, 12);
    EXPECT_EQ(table.turns.state(), TurnState::TURN_ENDING);
    table.turns.hand_seat_to_ai(0, AiDifficulty::GREEDY);
    // The toy always chooses to go through, so handing over the seat moves the pawn at once. The
    // computer's answer must also set the waiting turn going again.
    EXPECT_EQ(table.pawn(0).progress, 20);
    EXPECT_EQ(table.turns.state(), TurnState::WAITING_FOR_SELECTION);
}

TEST(Freestyle, WaitsIfAnItemCouldMakeAMovePossible)
{
    ToyTable table({});
    // All pawns are in the yard, and neither three nor two lets one out. Doubled, the three
    // becomes a six, so the turn waits for the player instead of passing on.
    table.roll(3, 2);
    EXPECT_TRUE(table.turns.is_freestyle_stuck());
    EXPECT_EQ(table.turns.freestyle_rescue_slots(), std::vector{0});
    table.heard();
    EXPECT_TRUE(table.turns.freestyle_activate(0).ok);
    // Only the new dice are announced. The turn is neither given up nor played by itself, although
    // the six can now be used.
    EXPECT_EQ(table.heard_of("dice_pool_changed no_legal_move pawn_moved"),
        "dice_pool_changed [0,[{\"id\":0,\"value\":6,\"boosted\":true},{\"id\":1,\"value\":4,\"boosted\":true}]]\n");
    EXPECT_TRUE(table.turns.can_local_player_select());
    EXPECT_EQ(table.turns.freestyle_activate(0).reason, "item_already_used");
    // Passing is for a player who is stuck, which is no longer so.
    EXPECT_FALSE(table.turns.freestyle_pass_turn());

    table.turns.start_new_game();
    table.roll(3, 2);
    // Here the item is left unused, and the turn goes to seat 2, the other seat of this table.
    EXPECT_TRUE(table.turns.freestyle_pass_turn());
    EXPECT_EQ(table.turns.active_player(), 2);
}

TEST(Freestyle, ComputerPlayersFinishAMatch)
{
    Table table;
    ToySessions sessions;
    table.tree.provide_service<FreestyleSessions>(sessions);
    table.setup.freestyle_variant = FreestyleVariant::ARSENAL;
    int caught = 0, events = 0;
    // Listeners are tied to the match, which is opened anew for each seed, so both counters run
    // over all twenty matches.
    table.events.pawn_captured.connect(&table.match, [&](const Pawn&, const Pawn& captor) { caught += captor.id < 0; });
    table.events.freestyle_event.connect(&table.match, [&] { events++; });
    for (int seed = 0; seed < 20; seed++) {
        table.match.open({AiDifficulty::RANDOM, AiDifficulty::GREEDY, AiDifficulty::RANDOM, AiDifficulty::HEURISTIC},
            MatchRules::tamo(), std::uint64_t(seed));
        EXPECT_EQ(table.match.run().ranking.size(), 1) << seed;
    }
    // These bounds make sure that the rules of the toy really came into play. Without them,
    // matches that ignore the session would pass as well.
    EXPECT_GT(caught, 5);
    EXPECT_GT(events, 1000);
}

TEST(Freestyle, CanBeLeftDuringAnyEvent)
{
    bool has_left = true;
    // Each pass leaves the match at a later announcement than the one before. The loop ends with
    // the first pass in which the play is over before its announcement comes, so that every one
    // has been tried.
    for (int announcement = 0; has_left; announcement++) {
        ToyTable table({on_ring(0, 10), on_ring(1, 13), on_ring(2, 15), on_ring(8, 30)});
        auto& turns = table.turns;
        const Leaver leaver(table, announcement);
        turns.start_new_game();
        table.roll(3, 2);
        turns.freestyle_activate(0);
        table.match.board.apply_scenario({on_ring(0, 10), on_ring(1, 13), on_ring(2, 15)});
        for (int round = 0; round < 6; round++) {
            // All of this goes on after the match has been left. The calls must then do nothing
            // instead of reaching for a board that is gone.
            for (const int pawn : {0, 1, 2, 8})
                for (const Destination& landing : turns.get_pawn_destinations(pawn))
                    turns.play_pawn_to_landing(pawn, landing.new_state, landing.new_progress);
            // Even rounds decline the portal, odd ones go through it.
            turns.freestyle_resolve_portal(round % 2);
            turns.freestyle_resolve_pickup("refuse");
            table.roll(2, 1);
            turns.freestyle_pass_turn();
        }
        has_left = leaver.has_left();
        EXPECT_EQ(turns.board_manager() == nullptr, has_left);
    }
}

TEST(Freestyle, TheServerDecidesOnline)
{
    Table table;
    ToySessions sessions;
    ItemServer server;
    table.tree.provide_service<FreestyleSessions>(sessions);
    table.tree.provide_service<MatchServer>(server);
    table.setup.freestyle_variant = FreestyleVariant::ARSENAL;
    table.setup.mode = GameSetup::ONLINE;
    table.setup.local_seat = 0;
    auto& turns = table.turns;
    turns.online = true;
    table.open(MatchRules::tamo(), 2, {on_ring(0, 10), on_ring(1, 20), on_ring(8, 30)});
    // The cast holds because ToySessions creates no other kind of session for this variant.
    const auto& session = static_cast<const ToyVariant&>(*turns.arsenal());
    EXPECT_EQ(session.config.dump(), R"({"slot_count":3})");
    turns.apply_server_roll(Json::parse(R"({"a":3,"b":2,"nextState":"WAITING_FOR_SELECTION",
        "dicePool":[{"id":0,"value":3},{"id":1,"value":2}]})"));

    // Only one request at a time is possible. After a refusal, the player can try again.
    EXPECT_TRUE(turns.freestyle_activate(0, 5).pending);
    EXPECT_EQ(turns.freestyle_activate(0, 6).reason, "wrong_phase");
    // The refusal names the kind of request it answers, which frees the way for another of that
    // kind.
    turns.apply_server_reject("not_your_turn", MatchIntents::INTENT_ITEM_ACTIVATE);
    EXPECT_TRUE(turns.freestyle_activate(0, 7).pending);
    // The attempt on 6 was refused at the table and never reached the server.
    EXPECT_EQ(server.heard, "0 on 5\n0 on 7\n");
    turns.apply_server_dice_pool(Json::parse(R"({"dicePool":[{"id":0,"value":6,"boosted":true}]})"));
    turns.apply_server_arsenal_event(Json::parse(R"({"cause":"activate","seat":0,"nextState":"WAITING_FOR_SELECTION",
        "events":[{"type":"mine_placed","seat":0,"ring_index":33}],"strikes":1})"));
    // The server named only die 0, so the three becomes a six and die 1 keeps its two.
    EXPECT_EQ(turns.turn_dice().values(), (DieValues{6, 2}));
    // The mine was placed by the player's own seat, so the session remembers its cell as the fresh
    // one.
    EXPECT_EQ(session.fresh_mine_cell, 33);
    EXPECT_TRUE(turns.can_local_player_select());

    // The move ends on another seat's mine, and pushes a second pawn.
    turns.apply_server_move(Json::parse(R"({"pawnId":0,"dieIds":[0],"dieValues":[6],"freestyle":[
        {"type":"mine_triggered","owner":2,"victim_pawn_id":0},
        {"type":"forced_move","pawn_id":1,"player":0,"from_progress":20,"to_progress":52},
        {"type":"forced_move","pawn_id":8,"to_progress":999}, 7]})"));
    EXPECT_EQ(table.pawn(0), (Pawn{0, 0, PawnState::CAPTURED, -1, 2}));
    EXPECT_EQ(table.pawn(1).state, PawnState::HOME_LANE);
    EXPECT_EQ(table.pawn(8).progress, 30);

    // What only this seat may know is merged with what all players know.
    turns.apply_server_arsenal_state(Json::parse(R"({"state":{"objects":{"boxes":[1]}}})"));
    // This table plays seat 0, so the mines meant for seat 2 are ignored. Those for seat 0 join
    // the boxes under `objects` instead of replacing them.
    turns.apply_server_arsenal_private(Json::parse(R"({"seat":2,"mines":[9]})"));
    turns.apply_server_arsenal_private(Json::parse(R"({"seat":0,"mines":[33]})"));
    EXPECT_EQ(session.snapshot.dump(), R"({"objects":{"boxes":[1],"mines":[33]}})");
}
