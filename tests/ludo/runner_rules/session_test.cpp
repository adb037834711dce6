/*
 * Drives a race session directly: dice, mines, bonuses, shields and waves are set by hand, then
 * one action is made and its record is compared with the new state. A shared fixture opens a cycle
 * at time 0 and holds the pawns, which the session changes through the list it is given. Closing a
 * cycle settles waves and owed dice, and opening the next one draws new dice. The last tests ask
 * the computer player what it would do in such positions.
 */
#include "game/ludo/rules/as_json.h"
#include "game/ludo/runner_rules/runner_ai.h"
#include <gtest/gtest.h>

namespace {

/// A race of seats 0 and 2, with an open cycle whose dice are 1, 2, 3 and 6. Tests place the pawns.
struct Race {
    RunnerSession session;
    PawnList pawns;
    Random random{7};

    // Pawns 0 to 3 belong to seat 0, and 8 to 11 to seat 2. The dice are replaced after the tick
    // has opened the cycle, otherwise the drawn ones would remain.
    explicit Race(const Json& config = Json::object()) : session(RunnerSession::parse_config(config))
    {
        for (const int seat : {0, 2})
            for (const Pawn& pawn : BoardConfig::create_player_pawns(seat, seat * 4))
                pawns.add(pawn);
        session.start({2, 0}, 0, 0);
        session.tick(0, random, pawns);
        session.dice = {1, 2, 3, 6};
    }
    // Derives the state from the progress, so that both agree: below 0 is the yard, 0 to 50 the
    // ring, 51 to 55 the lane and 56 the centre.
    void put(int pawn_id, int progress)
    {
        Pawn& pawn = *pawns.find(pawn_id);
        pawn.progress = progress;
        pawn.state = progress < 0 ? PawnState::MAISON
            : progress > 55       ? PawnState::FINI
            : progress > 50       ? PawnState::HOME_LANE
                                  : PawnState::RING;
    }
    int progress(int pawn_id) const { return pawns.find(pawn_id)->progress; }
    // The die is an index into the dice, not a value: die 3 is the six. The seat follows from the
    // pawn id.
    RunnerSession::MoveOutcome move(int die, int pawn, int dest = RunnerSession::NO_DEST, const char* action = "")
    {
        return session.move(pawn / 4, session.cycle, die, pawn, dest, action, 0, pawns);
    }
    // Returns the reason for a refusal, or an empty string if the mine was placed.
    std::string mine(int seat, int die, int cell)
    {
        return session.place_mine(seat, session.cycle, die, cell, "", 0, pawns).reason;
    }
    // The next cycle is opened at once, with random dice. A test that needs certain values must
    // set them again.
    SwallowedPawns close()
    {
        const SwallowedPawns swallowed = session.close_cycle(0, pawns);
        session.open_cycle(0, random, pawns);
        return swallowed;
    }
};

}

TEST(RunnerConfig, CorrectsInvalidValues)
{
    const RunnerConfig usual;
    EXPECT_EQ(RunnerSession::parse_config({{"wave_speed", 30}, {"cycle_ms", 9000}}), usual);
    EXPECT_EQ(RunnerSession::parse_config("nonsense"), usual);
    // An invalid mine list falls back to the usual one, while a fraction is merely cut off.
    const RunnerConfig mended = RunnerSession::parse_config({{"mines", {0}}, {"cycle_ms", 9000.7}});
    EXPECT_EQ(mended.mines, usual.mines);
    EXPECT_EQ(mended.cycle_ms, 9000);
    EXPECT_EQ(RunnerSession::parse_config(as_json(mended)), mended);
    // One problem of each kind. The ring ends at cell 51, only the second 5 is a duplicate, and
    // the turbo is accepted.
    const RunnerConfig bad{.dice_per_cycle = 9, .mines = {52, 12, 5, 5}, .bonus_types = {"turbo", "luck"}};
    EXPECT_EQ(RunnerSession::validate_config(bad),
        (std::vector<std::string>{"dice_per_cycle", "mine_out_of_ring:52", "mine_on_forbidden_cell:12",
            "mine_duplicate:5", "bonus_type:luck"}));
}

TEST(RunnerSession, RefusesWithAReasonAndChangesNothing)
{
    Race race;
    race.put(0, 3);
    race.put(1, 56);
    // Sets up later refusals: it spends die 0, uses up the action name "a" and moves pawn 0 to 4.
    // From there die 1, worth 2, leads to 6.
    ASSERT_TRUE(race.move(0, 0, 4, "a").ok());
    race.session.departed = {1};
    const Json before = race.session.snapshot();
    struct {
        int seat, cycle, die, pawn, dest;
        const char* action;
        int now;
        std::string_view reason;
    } const wishes[] = {
        {1, 1, 1, 4, 5, "", 0, "runner_not_a_runner"},
        {0, 2, 1, 0, 6, "", 0, "runner_bad_cycle"},
        {0, 1, 1, 0, 6, "", 15'000, "runner_too_late"},
        {0, 1, 1, 0, 6, "a", 0, "runner_duplicate"},
        {0, 1, 4, 0, 6, "", 0, "runner_bad_die"},
        {0, 1, -1, 0, 6, "", 0, "runner_bad_die"},
        {0, 1, 0, 0, 6, "", 0, "runner_die_used"},
        {0, 1, 1, 99, 6, "", 0, "runner_bad_pawn"},
        {0, 1, 1, 8, 6, "", 0, "runner_not_your_pawn"},
        {0, 1, 1, 1, 6, "", 0, "runner_pawn_finished"},
        {0, 1, 1, 2, 6, "", 0, "runner_illegal:needs_six_to_enter"},
        {0, 1, 1, 0, 7, "", 0, "runner_bad_destination"},
    };
    for (const auto& [seat, cycle, die, pawn, dest, action, now, reason] : wishes)
        EXPECT_EQ(race.session.move(seat, cycle, die, pawn, dest, action, now, race.pawns).reason, reason);
    EXPECT_EQ(race.mine(0, 1, 4), "runner_cell_taken"); // taken by a pawn
    EXPECT_EQ(race.mine(0, 1, 9), "runner_cell_taken"); // taken by a mine
    // Seat 1 isn't in this race, but its start cell is still barred.
    EXPECT_EQ(race.mine(0, 1, 13), "runner_cell_taken"); // the start cell of a seat
    EXPECT_EQ(race.mine(0, 1, -1), "runner_cell_taken");
    EXPECT_EQ(Race({{"placed_mines", false}}).mine(0, 1, 20), "runner_mines_disabled");
    // Covers the refused moves and mines together: none of them may spend a die or leave a trace.
    EXPECT_EQ(race.session.snapshot(), before);
}

TEST(RunnerSession, MinesSendOpponentsWithoutAShieldHome)
{
    Race race;
    race.put(0, 8);
    race.put(1, 7);
    race.put(8, 20);
    race.session.shields = {1};
    // Die 0 is worth 1, so pawn 0 lands on the mine at 9. The record keeps the landing cell apart
    // from the final place, which is the yard.
    auto hit = race.move(0, 0).record;
    EXPECT_EQ(hit.mine, 9);
    EXPECT_EQ(hit.landed, (RunnerPlace{PawnState::RING, 9}));
    EXPECT_EQ(hit.to, RunnerPlace());
    EXPECT_EQ(race.progress(0), -1);
    // A mine is used up when it explodes.
    EXPECT_EQ(race.session.mine_at(9), nullptr);

    race.session.mines.add({9, 2});
    // 7 + 2 = 9. The shield is spent, and the pawn stays.
    hit = race.move(1, 1).record;
    EXPECT_TRUE(hit.shielded);
    EXPECT_EQ(race.progress(1), 9);
    EXPECT_TRUE(race.session.shields.empty());

    EXPECT_EQ(race.mine(2, 3, 47), ""); // 21 steps from the start of seat 2
    // Seat 2 walks onto its own mine, which doesn't explode. It can use die 0 although seat 0 has,
    // because each seat spends the dice for itself.
    EXPECT_EQ(race.move(0, 8).record.mine, -1);
    EXPECT_EQ(race.progress(8), 21);
}

TEST(RunnerSession, AFourthMineReplacesTheOldest)
{
    Race race;
    race.session.dice = {1, 1, 1, 1};
    for (int die = 0; die < 3; die++)
        EXPECT_EQ(race.mine(0, die, 16 + die), "");
    const auto fourth = race.session.place_mine(0, 1, 3, 30, "", 0, race.pawns);
    // A player can have three mines. The fourth is accepted, and the record names the cell that
    // was cleared for it.
    EXPECT_EQ(fourth.record.removed, 16);
    EXPECT_EQ(race.session.mine_count(0), 3);
    EXPECT_EQ(race.session.mine_at(16), nullptr);
}

TEST(RunnerSession, BonusesGoToTheFirstPawnThatLandsThere)
{
    Race race;
    race.put(0, 3);
    race.put(1, 13);
    race.put(2, 51);
    race.session.bonuses = {{4, BONUS_TURBO, 9}, {7, BONUS_SHIELD, 9}, {15, BONUS_EXTRA_DIE, 9}};
    race.session.mines = {{7, 2}};
    // 3 + 1 = 4 is the turbo, which pushes the pawn on to 7, where seat 2 has a mine.
    const auto pushed = race.move(0, 0).record;
    EXPECT_EQ(pushed.landed.progress, 4);
    EXPECT_EQ(pushed.turbo->progress, 7);
    EXPECT_EQ(pushed.mine, 7); // the mine at the new place explodes, too
    EXPECT_EQ(race.progress(0), -1);
    EXPECT_EQ(race.move(1, 1).record.bonus, BONUS_EXTRA_DIE);
    race.close();
    // The extra die arrives in the next cycle, and just for the seat that earned it.
    EXPECT_EQ(race.session.dice_for(0).size(), 5);
    EXPECT_EQ(race.session.dice_for(2).size(), 4);
    race.session.dice = {5, 5, 5, 5};
    race.put(0, 2);
    // 2 + 5 = 7. The shield is still there, as the pawn that exploded on this cell didn't take it.
    EXPECT_EQ(race.move(0, 0).record.bonus, BONUS_SHIELD);
    EXPECT_TRUE(race.session.has_shield(0));
    race.close();
    // The extra die lasted for one cycle.
    EXPECT_EQ(race.session.dice_for(0).size(), 4);
}

TEST(RunnerSession, WavesSendSlowPawnsHome)
{
    Race race({{"bonus_every", 0}});
    for (int cycle = 1; cycle <= 3; cycle++)
        EXPECT_TRUE(race.close().empty());
    EXPECT_EQ(race.session.waves[0], 0);
    race.put(0, 0);
    race.put(1, 5);
    race.put(2, 6);
    race.put(3, 3);
    race.session.shields = {3};
    // The wave takes pawn 1 at 5 and spares pawn 2 at 6. Pawn 0 on its start cell is spared as
    // well. A shielded pawn is reported, but keeps its place.
    EXPECT_EQ(race.close(), (SwallowedPawns{{0, 1, 5, false}, {0, 3, 3, true}}));
    EXPECT_EQ(race.progress(0), 0);
    EXPECT_EQ(race.progress(1), -1);
    EXPECT_EQ(race.progress(2), 6);
    EXPECT_EQ(race.progress(3), 3);
    race.session.waves[0] = 50;
    race.put(2, 50);
    // A wave at the end of the ring starts again from 0 and takes nobody in that cycle.
    EXPECT_TRUE(race.close().empty());
    EXPECT_EQ(race.session.waves[0], 0);
}

TEST(RunnerSession, EndsWhenOnePlayerIsLeft)
{
    Race race;
    for (const int pawn : {0, 1, 2})
        race.put(pawn, 56);
    race.put(3, 54);
    const auto last = race.move(1, 3).record;
    EXPECT_TRUE(last.finished_pawn);
    EXPECT_EQ(last.rank, 1);
    // Seat 2 is the only one left, so it is ranked without finishing.
    EXPECT_EQ(last.auto_ranked, Seats{2});
    EXPECT_TRUE(race.session.is_over());

    Race left;
    EXPECT_EQ(left.session.seat_left(0), Seats{2});
    EXPECT_TRUE(left.session.is_over());
    // The seat that left gets no place in the order.
    EXPECT_EQ(left.session.finish_order, Seats{2});
}

TEST(RunnerSession, SurvivesConversionToAMessage)
{
    Race race;
    race.put(0, 3);
    race.move(0, 0, 4, "0-1-1");
    race.mine(2, 1, 30);
    race.session.extra_owed = {2};
    race.close();
    RunnerSession copy;
    copy.restore(*parse_json(race.session.snapshot().dump()));
    EXPECT_EQ(copy.snapshot(), race.session.snapshot());
    RunnerSession mirror;
    // The mirror's clock is 100'000 ms ahead. Both views agree 200 ms later, so the message must
    // not depend on the sender's clock.
    mirror.restore_public(*parse_json(race.session.public_view(500).dump()), 100'500);
    EXPECT_EQ(mirror.public_view(100'700), race.session.public_view(700));
    RunnerSession astray;
    // Unknown seats and mines off the ring are dropped. Numbers are limited instead: the die 77
    // becomes a 6, and 99 extra dice become one more 6.
    astray.restore_public({{"seats", {9, -3}}, {"mines", {{{"cell", 99}}}}, {"dice", {77}}, {"used", 5},
                              {"waves", {{"0", 99}}}, {"extraDice", {{"0", 99}}}},
        0);
    EXPECT_TRUE(astray.seats.empty() && astray.mines.empty());
    EXPECT_EQ(astray.waves, (std::array{RunnerSession::WAVE_END_PROGRESS, -1, -1, -1}));
    EXPECT_EQ(astray.dice_for(0), (DieValues{6, 6}));
    astray.mirror_cycle({{"remainingMs", std::numeric_limits<std::int64_t>::max()}}, 1000);
    EXPECT_GT(astray.remaining_ms(1000), 0) << "the sum must not overflow";
}

// Compares the choice of the computer player in small positions. The die is an index, or -1 when
// it waits. The mine costs the lowest die, the 2, and of two sixes the first is taken.
TEST(RunnerAi, WeighsMovesMinesAndWaiting)
{
    struct {
        const char* name;
        std::vector<std::pair<int, int>> pawns;
        DieValues dice;
        RunnerAi::Action::Kind kind;
        int die;
    } const cases[] = {
        {"nobody is out", {}, {1, 2, 3, 4}, RunnerAi::Action::WAIT, -1},
        {"an opponent is", {{8, 20}}, {4, 2, 3, 4}, RunnerAi::Action::MINE, 1},
        {"a six takes one out", {}, {1, 6, 3, 6}, RunnerAi::Action::MOVE, 1},
        {"only onto a mine", {{0, 8}}, {1}, RunnerAi::Action::WAIT, -1},
        {"the higher die, when both lead home", {{0, 52}, {1, 53}}, {3, 4}, RunnerAi::Action::MOVE, 1},
    };
    for (const auto& [name, placed, dice, kind, die] : cases) {
        Race race;
        for (const auto& [pawn, progress] : placed)
            race.put(pawn, progress);
        race.session.dice = dice;
        const RunnerAi::Action action = RunnerAi::choose_action(race.session, 0, race.pawns);
        EXPECT_EQ(action.kind, kind) << name;
        EXPECT_EQ(action.die, die) << name;
    }
    Race race;
    race.put(0, 40);
    // Pawn 0 goes from 40 to 45, where a mine waits, so the score falls below zero.
    const RunnerMove onto_mine{.die = 0, .value = 5, .pawn = 0, .state = PawnState::RING, .progress = 45, .mine = 45};
    EXPECT_DOUBLE_EQ(RunnerAi::score_move(onto_mine, race.pawns), -93);
}

TEST(RunnerAi, BreaksAWallThatNoDieCanPass)
{
    Race race;
    for (const int pawn : {1, 2, 3})
        race.put(pawn, 56);
    race.put(0, 0);
    // The mines cover the cells that 1 to 5 lead to, so just a six gets past them.
    race.session.mines = {{1, 2}, {2, 2}, {3, 2}, {4, 2}, {5, 2}};
    EXPECT_EQ(RunnerAi::choose_action(race.session, 0, race.pawns).kind, RunnerAi::Action::MOVE); // with the six
    race.session.dice = {1, 2, 3, 4};
    EXPECT_EQ(RunnerAi::choose_action(race.session, 0, race.pawns).kind, RunnerAi::Action::WAIT); // for a six
    // Now each value from 1 to 6 ends on a mine. Waiting can't help any more, so the pawn is
    // sacrificed to clear one.
    race.session.mines.add({6, 2});
    EXPECT_EQ(RunnerAi::choose_action(race.session, 0, race.pawns).kind, RunnerAi::Action::MOVE);
}

TEST(RunnerAi, LeavesItsStartCellBeforeItReplacesMines)
{
    Race race;
    // Loops over a copy, because put() changes the pawns of the race.
    for (const Pawn& pawn : PawnList(race.pawns))
        race.put(pawn.id, 0);
    // Seat 0 already has its three mines, so another would remove the oldest. It moves first, and
    // places one once a pawn has left the start cell.
    race.session.mines = {{27, 0}, {28, 0}, {29, 0}};
    EXPECT_EQ(RunnerAi::choose_action(race.session, 0, race.pawns).kind, RunnerAi::Action::MOVE);
    race.put(0, 6);
    EXPECT_EQ(RunnerAi::choose_action(race.session, 0, race.pawns).kind, RunnerAi::Action::MINE);
}
