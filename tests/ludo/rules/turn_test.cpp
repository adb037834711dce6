/*
 * Pins down how dice, turns and endings are judged, one engine or planner call at a time. The
 * engine says which pawns and dice are playable and which dice a move would waste. The planner
 * builds on such answers to merge dice, to choose a use for a six and to list landing cells. Later
 * tests cover rerolls, rankings, freed hostages and the validation of hand-made positions. Dice
 * are pairs of id and value, and results name dice by id, so two dice of equal value stay
 * distinct.
 */
#include "game/ludo/rules/pawn_move_planner.h"
#include "tests/ludo/rules/board.h"
#include <gtest/gtest.h>

static const MatchRules CLASSIC = MatchRules::classic();

/// Blue's pawn 0 can capture with the two, and is then locked. Its other pawns need a six.
static const PawnList LURE{on_ring(0, 10), in_yard(1), in_yard(2), in_yard(3), on_cell(8, 12)};

TEST(DicePool, KnowsWhichDiceCanBePlayed)
{
    // The ids differ from the values, so a mix-up of the two would show.
    const DicePool pool{{7, 2}, {8, 6}, {9, 2}};
    EXPECT_EQ(RuleEngine::get_selectable_pawn_ids(0, LURE, pool), (Ids{0, 1, 2, 3}));
    EXPECT_EQ(RuleEngine::get_selectable_pawn_ids(0, LURE, pool, {0, 2}), (Ids{1, 3}));
    EXPECT_EQ(RuleEngine::get_playable_die_ids_for_pawn(LURE[0], LURE, pool), (Ids{7, 8, 9}));
    // A pawn in the yard can use just the six, which has id 8.
    EXPECT_EQ(RuleEngine::get_playable_die_ids_for_pawn(LURE[1], LURE, pool), (Ids{8}));
    EXPECT_EQ(RuleEngine::get_playable_die_ids_for_pawn(LURE[1], LURE, pool, {1}), Ids{});
    EXPECT_TRUE(RuleEngine::has_any_legal_move(0, LURE, {5, 2}));
    // With pawn 0 locked, the yard pawns remain, and neither 5 nor 2 lets them out.
    EXPECT_FALSE(RuleEngine::has_any_legal_move(0, LURE, {5, 2}, {0}));
    // Seat 1 has no pawn in this position, so even a six gives it no move.
    EXPECT_FALSE(RuleEngine::has_any_legal_move(1, LURE, {6}));
}

TEST(DicePool, ListsTheDiceThatAMoveWastes)
{
    // The 2 captures on 12 and locks pawn 0. The six can still bring out a yard pawn, but nobody
    // can use the 4 or the 5.
    EXPECT_EQ(RuleEngine::find_wasted_die_ids(0, LURE, 0, 2, {{1, 4}, {2, 6}, {3, 5}}), (Ids{1, 3}));
    EXPECT_EQ(RuleEngine::find_wasted_die_id(0, LURE, 0, 2, {{1, 4}}), 1);
    EXPECT_EQ(RuleEngine::find_wasted_die_id(0, LURE, 0, 2, {{1, 4}, {3, 5}}), -1)
        << "only if exactly one die is wasted";
    // The 4 leads to 14 without a capture, so pawn 0 stays free to play the 2.
    EXPECT_EQ(RuleEngine::find_wasted_die_ids(0, LURE, 0, 4, {{1, 2}}), Ids{});
    const PawnList all_home{in_yard(0), in_yard(1), in_yard(2), in_yard(3)};
    // The six puts pawn 0 on the ring, where it can use the 3. Waste is judged by the position
    // after the move.
    EXPECT_EQ(RuleEngine::find_wasted_die_ids(0, all_home, 0, 6, {{1, 3}}), Ids{});
}

TEST(Planner, CombinesDiceThatWouldBeWasted)
{
    const DicePool pool{{0, 2}, {1, 4}};
    // Playing the 2 alone would capture and strand the 4. Both are played as one move instead, 10
    // + 2 + 4 = 16, which passes over the victim without capturing it.
    const DieChoicePlan lured = PawnMovePlanner::plan_die_choice(0, LURE[0], pool[0], LURE, pool);
    EXPECT_TRUE(lured.combined);
    EXPECT_EQ(lured.die_ids, (Ids{0, 1}));
    EXPECT_EQ(lured.preview.new_progress, 16);
    EXPECT_FALSE(lured.preview.capture);

    // Starting with the 4 wastes nothing, so the dice stay separate and the pawn stops at 14.
    const DieChoicePlan calm = PawnMovePlanner::plan_die_choice(0, LURE[0], pool[1], LURE, pool);
    EXPECT_FALSE(calm.combined);
    EXPECT_EQ(calm.preview.new_progress, 14);

    MatchRules wasteful;
    wasteful.merge_wasted_dice = false;
    EXPECT_TRUE(PawnMovePlanner::plan_die_choice(0, LURE[0], pool[0], LURE, pool, {}, false, wasteful).preview.capture);

    // Either all dice are combined or none: 2 + 4 + 5 would end on a barrier. So the capture is played, and both other
    // dice are lost.
    PawnList walled = LURE;
    // Two pawns of seat 2 on cell 21 block the full sum, 10 + 11 = 21.
    walled.add(on_cell(9, 21));
    walled.add(on_cell(10, 21));
    const DieChoicePlan alone = PawnMovePlanner::plan_die_choice(0, LURE[0], pool[0], walled, {{0, 2}, {1, 4}, {2, 5}});
    EXPECT_TRUE(alone.preview.capture);
    EXPECT_EQ(alone.die_ids, Ids{0});
}

TEST(Planner, FindsTheBestUseOfASix)
{
    const auto plan = [](const PawnList& pawns, const Ids& locked = {}) {
        const SixChoice choice = PawnMovePlanner::plan_six(0, pawns, locked);
        return std::pair(choice.kind, choice.pawn_id);
    };
    // Each blue pawn on the ring has a victim six cells ahead: pawn 8 is on cell 16, pawn 4 on 26
    // and pawn 12 on 36. Seats start 13 cells apart on a ring of 52, so pawn 12 is on (39 + 49) %
    // 52 = 36.
    const PawnList hunt{
        on_ring(0, 10), on_ring(1, 20), on_ring(2, 30), held_by(2, 3), on_ring(8, 42), on_ring(4, 13), on_ring(12, 49)};
    // Leaving the yard comes before the capture on 16, and the lowest id wins although pawn 3 is
    // listed first.
    EXPECT_EQ(plan({on_ring(0, 10), in_yard(3), on_cell(8, 16), in_yard(1)}), std::pair(SixPlan::EXIT, 1));
    EXPECT_EQ(plan(hunt), std::pair(SixPlan::CAPTURE, 1)) << "its victim has moved 13 cells, the others 42 and 49";
    // Without pawn 1, the victim that has moved 42 cells is preferred to the one that has moved
    // 49.
    EXPECT_EQ(plan(hunt, {1}), std::pair(SixPlan::CAPTURE, 0));
    // Neither a plain advance nor the release of a hostage counts as a plan.
    EXPECT_EQ(plan({on_ring(0, 10), held_by(2, 1)}), std::pair(SixPlan::NONE, -1));
}

TEST(Planner, GroupsInterchangeablePawns)
{
    const PawnList pawns{in_yard(4), in_yard(5), on_ring(6, 3), held_by(0, 8), held_by(0, 9), held_by(1, 10)};
    const auto groups = PawnMovePlanner::group_interchangeable({5, 4, 6, 9, 10, 8, 14}, pawns);
    // Ids are sorted within a group. Id 14 isn't among the pawns, so it stays by itself.
    const Few<Ids, 16> expected{{4, 5}, {6}, {8, 9}, {10}, {14}};
    EXPECT_EQ(groups, expected) << "hostages of two captors are different, and a missing pawn forms no group";
    // Interchangeable pawns count as one option, represented by the lowest id. Pawns 5 and 6
    // differ, so there is a real choice.
    EXPECT_EQ(PawnMovePlanner::sole_option({5, 4}, pawns), 4);
    EXPECT_EQ(PawnMovePlanner::sole_option({5, 6}, pawns), -1);
}

TEST(Planner, OffersEachTargetCellOnceWithTheFewestDice)
{
    // Writes each destination as progress, colon and die values in playing order. A trailing x
    // marks a capture, and a plus a merged move.
    const auto landings = [](const PawnList& pawns, const DicePool& pool) {
        std::string all;
        for (const Destination& d : PawnMovePlanner::destinations_for_pawn(0, 0, pawns, pool)) {
            all += std::to_string(d.new_progress) + ":";
            for (const int value : d.die_values)
                all += std::to_string(value);
            all += d.capture ? "x " : d.combined ? "+ " : " ";
        }
        return all;
    };
    EXPECT_EQ(landings({on_ring(0, 10)}, {{1, 3}, {2, 3}}), "13:3 16:33 ");
    // Cell 16 is listed with the six alone, not with 2 + 4.
    EXPECT_EQ(landings({on_ring(0, 10)}, {{1, 2}, {2, 4}, {3, 6}}), "12:2 14:4 16:6 18:26 20:46 22:246 ");
    EXPECT_EQ(landings({in_yard(0)}, {{1, 4}, {2, 6}}), "0:6 4:64 ");
    // 16 is reached with the 4 first, because the 2 first would capture and end the pawn's moves.
    // Pawn 1 could use the 4, so nothing is merged.
    EXPECT_EQ(landings({on_ring(0, 10), on_ring(1, 20), on_cell(8, 12)}, {{1, 2}, {2, 4}}), "12:2x 14:4 16:42 ")
        << "the turn of a pawn ends with its capture";
    EXPECT_EQ(landings(LURE, {{1, 2}, {2, 4}}), "16:24+ 14:4 ");
    // A hostage needs one six to reach the yard and another to reach its start cell, before the 3
    // can count.
    EXPECT_EQ(landings({held_by(2, 0)}, {{1, 6}, {2, 6}, {3, 3}}), "-1:6 0:66 3:663 ");
    EXPECT_TRUE(PawnMovePlanner::destinations_for_pawn(1, 0, LURE, {{1, 2}}).empty());
    EXPECT_TRUE(PawnMovePlanner::destinations_for_pawn(0, 0, LURE, {{1, 2}}, {0}).empty());

    const auto all = PawnMovePlanner::destinations_for_pawn(0, 0, {on_ring(0, 10)}, {{1, 3}, {2, 4}});
    EXPECT_EQ(PawnMovePlanner::find_landing(all, PawnState::RING, 17)->chain_die_ids, (Ids{1, 2}));
    // A progress that no destination has gives a null pointer.
    EXPECT_EQ(PawnMovePlanner::find_landing(all, PawnState::RING, 18), nullptr);
}

TEST(Rolls, GiveRerollsUntilTheTurnIsLost)
{
    MatchRules one_six;
    one_six.reroll_rule = RerollRule::ON_SIX;
    MatchRules never;
    never.reroll_rule = RerollRule::NONE;
    EXPECT_TRUE(RuleEngine::grants_reroll({6, 6}));
    EXPECT_FALSE(RuleEngine::grants_reroll({6, 5}));
    EXPECT_FALSE(RuleEngine::grants_reroll({6}));
    EXPECT_FALSE(RuleEngine::grants_reroll({2, 2}));
    EXPECT_TRUE(RuleEngine::grants_reroll({6, 5}, one_six));
    EXPECT_FALSE(RuleEngine::grants_reroll({6, 6}, never));
    // The number is the count of rolls so far, this one included. The third double six loses the
    // turn, while an ordinary roll never does so here, even as the fifth.
    EXPECT_FALSE(RuleEngine::busts_roll_chain({6, 6}, 2));
    EXPECT_TRUE(RuleEngine::busts_roll_chain({6, 6}, 3));
    EXPECT_FALSE(RuleEngine::busts_roll_chain({6, 5}, 5));
    EXPECT_TRUE(RuleEngine::busts_roll_chain({6}, 3, CLASSIC));
}

TEST(Finish, RanksTheSeats)
{
    MatchRules full;
    full.win_format = WinFormat::FULL_RANKING;
    EXPECT_TRUE(RuleEngine::resolve_finish({3}, {0, 1, 2}).game_over);
    EXPECT_EQ(RuleEngine::resolve_finish({3}, {0, 1, 2}).ranking, Seats{3});
    // With a full ranking, the match goes on while two seats are still playing, and the ranking
    // stays empty until the end.
    EXPECT_FALSE(RuleEngine::resolve_finish({2}, {0, 1}, full).game_over);
    EXPECT_EQ(RuleEngine::resolve_finish({2}, {0, 1}, full).ranking, Seats{});
    // The last seat is added behind those that finished.
    EXPECT_EQ(RuleEngine::resolve_finish({2, 0}, {1}, full).ranking, (Seats{2, 0, 1}));

    const PawnList pawns{at_centre(0), at_centre(1), at_centre(2), at_centre(3), at_centre(4), at_centre(5)};
    // Seat 0 has four pawns at the centre. Seat 1 is asked first but has two, which isn't enough
    // even though no other pawn of it is on the board.
    EXPECT_EQ(RuleEngine::check_victory(pawns, {1, 0}), 0);
    EXPECT_EQ(RuleEngine::check_victory(pawns, {1, 2}), -1);
}

TEST(Finish, FreesTheHostagesOfOneSeat)
{
    PawnList pawns{held_by(1, 0), held_by(2, 1), held_by(1, 8), on_ring(9, 3)};
    // Hostages are chosen by captor, not by owner: pawns 0 and 8 belong to different seats. The
    // list is changed in place, and the freed pawns are also returned in their new state.
    EXPECT_EQ(RuleEngine::release_captives_of(1, pawns), (PawnList{in_yard(0), in_yard(8)}));
    EXPECT_EQ(pawns, (PawnList{in_yard(0), held_by(2, 1), in_yard(8), on_ring(9, 3)}));
    EXPECT_TRUE(RuleEngine::release_captives_of(1, pawns).empty());
}

TEST(Scenario, ExplainsWhatIsWrong)
{
    const auto verdict = [](PawnState state, int progress, int captor = -1) {
        return RuleEngine::validate_scenario_pawn({0, 0, state, progress, captor});
    };
    // The ring covers progress 0 to 50, and 51 is the first cell of the lane.
    EXPECT_EQ(verdict(PawnState::RING, 51), "progress=51 incohérent avec state=RING");
    EXPECT_EQ(verdict(PawnState(9), 3), "progress=3 incohérent avec state=9");
    EXPECT_EQ(verdict(PawnState::CAPTURED, -1, 4), "captor_id=4 invalide pour un pion CAPTURED");
    EXPECT_EQ(verdict(PawnState::CAPTURED, -1, 3), "");
    EXPECT_EQ(verdict(PawnState::FINI, 56), "");
    EXPECT_EQ(verdict(PawnState::HOME_LANE, 51), "");
    // Two players on one cell, as on cell 3, are accepted. The third on cell 14 makes it an error.
    EXPECT_EQ(
        RuleEngine::validate_scenario({on_cell(0, 14), on_cell(4, 14), on_cell(8, 14), on_cell(1, 3), on_cell(5, 3)}),
        std::vector<std::string>{"Case anneau 14 : 3 joueurs différents empilés."});
}
