/*
 * Plays short turns and compares each step with a compact text. A small helper holds the position,
 * the dice, the locked pawns and the double six flag. A roll adds dice to it, and a move asks the
 * planner, applies the result and removes the spent dice, so calls depend on those before them. A
 * refused move gives its reason and leaves the helper's state alone, which lets an example try
 * another die next.
 */
#include "game/ludo/rules/pawn_move_planner.h"
#include "tests/ludo/rules/board.h"
#include <gtest/gtest.h>

// Replays the examples of the rule book with the Tamo rules: the game must do what the book tells players.

namespace {

// What a roll leads to: a legal move exists, another roll is due, the turn is lost, or no die can
// be played.
enum Roll { GOES_ON, ROLL_AGAIN, BUST, PASSES };

/// A turn that is played step by step. Dice are combined and pawns locked as in a match.
class Example {
public:
    // The first pawn decides whose turn it is, so the list can't be empty. Dice given here bypass
    // roll(): they aren't counted as a roll, and two sixes among them don't set the double six
    // flag.
    Example(const PawnList& pawns, const DieValues& dice = {}) : _pawns(pawns), _seat(pawns[0].player) { _add(dice); }

    Roll roll(int a, int b)
    {
        // Counted before the check, so the third roll is judged with 3.
        _rolls++;
        if (RuleEngine::busts_roll_chain({a, b}, _rolls)) {
            // A lost turn also takes the dice kept from earlier rolls, and the new ones are never
            // added.
            _pool.clear();
            return BUST;
        }
        _add({a, b});
        // Once set, the flag stays for the whole turn, so a double six still breaks a gate after a
        // later 2 and 3.
        _double_six |= a == 6 && b == 6;
        // Asked before legal moves are looked for: a reroll is granted even if nothing can be
        // played yet.
        if (RuleEngine::grants_reroll({a, b}))
            return ROLL_AGAIN;
        return goes_on() ? GOES_ON : PASSES;
    }

    bool goes_on() const { return RuleEngine::has_any_legal_move(_seat, _pawns, _pool.values(), _locked, _double_six); }
    Ids options() const { return RuleEngine::get_selectable_pawn_ids(_seat, _pawns, _pool, _locked, _double_six); }
    // Counts dice, not different values. The pawn must exist.
    int playable_dice(int pawn) const
    {
        return RuleEngine::get_playable_die_ids_for_pawn(*_pawns.find(pawn), _pawns, _pool, _locked, _double_six)
            .size();
    }

    /// Plays the die. Returns where the pawn ends, or why it can't move: "3", "13 captures 1", "needs_six_to_enter".
    std::string move(int pawn_id, int value)
    {
        // Checked before the planner is asked, so a locked pawn gets this reason whatever the die.
        if (_locked.contains(pawn_id))
            return "pawn_locked_after_capture";
        // A reference into the list, so that the move changes the stored pawn.
        Pawn& pawn = *_pawns.find(pawn_id);
        // Takes the first die of this value. One must be in the pool, because the result is used
        // without a check.
        const Die* die = std::find_if(_pool.begin(), _pool.end(), [&](const Die& die) { return die.value == value; });
        const DieChoicePlan plan =
            PawnMovePlanner::plan_die_choice(_seat, pawn, *die, _pawns, _pool, _locked, _double_six);
        if (!plan.legal)
            return std::string(plan.reason);
        const MoveResult move = plan.preview;
        carry_out(move, pawn, _pawns, TAMO_RULES);
        // A merged move spends several dice, so the plan's list counts and not just the die that
        // was asked for.
        for (const int id : plan.die_ids)
            _pool.remove_id(id);
        // Breaking a gate costs the other six as well: 6, 6, 2, 3 becomes 2, 3.
        if (move.gate_break)
            _pool.remove_value(6);
        // The lock lasts for the rest of the example, as nothing here removes it.
        if (move.capture)
            _locked.add(pawn_id);
        return std::to_string(move.new_progress) + (plan.combined ? " merged" : "")
            + (move.capture ? " captures " + std::to_string(move.victims().size()) : "")
            + (move.forms_barrier ? " barrier" : "") + (move.enters_home ? " enters" : "")
            + (move.finishes ? " finishes" : "");
    }
    DieValues dice() const { return _pool.values(); }

private:
    void _add(const DieValues& values)
    {
        // Ids keep rising over several rolls, so no two dice of a turn share one.
        for (const int value : values)
            _pool.add({_next_die_id++, value});
    }

    PawnList _pawns;
    DicePool _pool;
    Ids _locked;
    int _seat;
    int _next_die_id = 0;
    int _rolls = 0;
    bool _double_six = false;
};

}

static const PawnList FULL_YARD{in_yard(0), in_yard(1), in_yard(2), in_yard(3)};

TEST(WorkedExamples, Rolls)
{
    Example tour_complet(FULL_YARD);
    EXPECT_EQ(tour_complet.roll(6, 3), GOES_ON);
    EXPECT_EQ(tour_complet.options(), (Ids{0, 1, 2, 3}));
    EXPECT_EQ(tour_complet.move(0, 6), "0");
    EXPECT_EQ(tour_complet.move(0, 3), "3");
    // Both dice are spent, so no move is left although pawn 0 is on the ring.
    EXPECT_FALSE(tour_complet.goes_on());

    Example double_six({on_ring(0, 3), in_yard(1), in_yard(2)});
    EXPECT_EQ(double_six.roll(6, 6), ROLL_AGAIN);
    EXPECT_EQ(double_six.roll(4, 2), GOES_ON);
    // Dice of the first roll wait in the pool while the second is thrown.
    EXPECT_EQ(double_six.dice(), (DieValues{6, 6, 4, 2}));

    Example trois_double_six({on_ring(0, 2), in_yard(1)});
    EXPECT_EQ(trois_double_six.roll(6, 6), ROLL_AGAIN);
    EXPECT_EQ(trois_double_six.roll(6, 6), ROLL_AGAIN);
    EXPECT_EQ(trois_double_six.roll(6, 6), BUST);
    // The four sixes of the first two rolls are gone, too.
    EXPECT_TRUE(trois_double_six.dice().empty());

    Example double_ordinaire({on_ring(0, 2), on_ring(1, 6)});
    // Only a double six gives another roll, not a double two.
    EXPECT_EQ(double_ordinaire.roll(2, 2), GOES_ON);
    EXPECT_EQ(double_ordinaire.move(0, 2), "4");
    EXPECT_EQ(double_ordinaire.move(1, 2), "8");
    EXPECT_FALSE(double_ordinaire.goes_on());

    Example aucun_coup(FULL_YARD);
    EXPECT_EQ(aucun_coup.roll(4, 2), PASSES);

    Example de_rendu_utile(FULL_YARD);
    // The 4 is useless at first, but pawn 0 can play it once the six has brought it out.
    EXPECT_EQ(de_rendu_utile.roll(6, 4), GOES_ON);
    EXPECT_EQ(de_rendu_utile.move(0, 6), "0");
    EXPECT_EQ(de_rendu_utile.move(0, 4), "4");
}

TEST(WorkedExamples, DiceAndPawns)
{
    EXPECT_EQ(Example({on_ring(0, 2)}, {4}).move(0, 4), "6") << "compter";

    Example deux_des_meme_pion({on_ring(0, 1), on_ring(1, 9)}, {3, 4});
    EXPECT_EQ(deux_des_meme_pion.move(0, 3), "4");
    EXPECT_EQ(deux_des_meme_pion.move(0, 4), "8");

    Example deux_des_deux_pions({on_ring(0, 1), on_ring(1, 5)}, {2, 4});
    EXPECT_EQ(deux_des_deux_pions.move(0, 2), "3");
    EXPECT_EQ(deux_des_deux_pions.move(1, 4), "9");

    Example six_choix({in_yard(0), in_yard(1), on_ring(2, 3)}, {6, 2});
    EXPECT_EQ(six_choix.options(), (Ids{0, 1, 2}));
    // A yard pawn can play just the six, while pawn 2 can play both dice.
    EXPECT_EQ(six_choix.playable_dice(0), 1);
    EXPECT_EQ(six_choix.playable_dice(2), 2);
    EXPECT_EQ(six_choix.move(0, 6), "0");
    EXPECT_EQ(six_choix.move(2, 2), "5");
}

TEST(WorkedExamples, LeavingTheYard)
{
    Example sortie_six(FULL_YARD, {6, 3});
    EXPECT_EQ(sortie_six.move(0, 6), "0");
    EXPECT_EQ(sortie_six.move(0, 3), "3");

    Example sortie_quatre(FULL_YARD, {4, 2});
    EXPECT_EQ(sortie_quatre.move(0, 4), "needs_six_to_enter");
    EXPECT_FALSE(sortie_quatre.goes_on());

    Example plusieurs_sorties(FULL_YARD);
    EXPECT_EQ(plusieurs_sorties.roll(6, 6), ROLL_AGAIN);
    EXPECT_EQ(plusieurs_sorties.roll(5, 1), GOES_ON);
    EXPECT_EQ(plusieurs_sorties.move(0, 6), "0");
    // Pawn 0 is still on the start cell, so the second exit forms a barrier.
    EXPECT_EQ(plusieurs_sorties.move(1, 6), "0 barrier");

    // Pawn 2 can use the 1, so the capture wastes nothing and the dice aren't merged.
    Example sortie_capture({in_yard(0), in_yard(1), on_ring(2, 10), on_cell(8, 0)}, {6, 1});
    EXPECT_EQ(sortie_capture.move(0, 6), "0 captures 1");
    EXPECT_EQ(sortie_capture.move(0, 1), "pawn_locked_after_capture");
    EXPECT_EQ(sortie_capture.move(2, 1), "11");

    // A single six doesn't open the gate, and the 3 is no use to a yard pawn.
    Example porte_bloque({in_yard(0), on_cell(8, 0), on_cell(9, 0)}, {6, 3});
    EXPECT_EQ(porte_bloque.move(0, 6), "start_tile_blocked_by_enemy_barrier");
    EXPECT_FALSE(porte_bloque.goes_on());

    // The same gate falls to a double six, rolled here so that the flag is set. Pawn 2 gives the 2
    // and the 3 a use afterwards.
    Example porte_detruite({in_yard(0), in_yard(1), on_ring(2, 10), on_cell(8, 0), on_cell(9, 0)});
    EXPECT_EQ(porte_detruite.roll(6, 6), ROLL_AGAIN);
    EXPECT_EQ(porte_detruite.roll(2, 3), GOES_ON);
    EXPECT_EQ(porte_detruite.move(0, 6), "0 captures 2");
    EXPECT_EQ(porte_detruite.dice(), (DieValues{2, 3}));
    EXPECT_TRUE(porte_detruite.goes_on());

    Example reentree({held_by(2, 0), in_yard(1)});
    EXPECT_EQ(reentree.roll(6, 6), ROLL_AGAIN);
    EXPECT_EQ(reentree.roll(3, 1), GOES_ON);
    // The first six leads from captivity to the yard, the second to the start cell.
    EXPECT_EQ(reentree.move(0, 6), "-1");
    EXPECT_EQ(reentree.move(0, 6), "0");
    EXPECT_EQ(reentree.move(0, 3), "3");
}

TEST(WorkedExamples, Captures)
{
    // Seat 2 starts on cell 26, so progress 14 is cell 40.
    EXPECT_EQ(Example({on_ring(8, 10), on_cell(0, 40)}, {4}).move(8, 4), "14 captures 1") << "capture_simple";
    // Cell 38 is progress 12. The pawn passes over it to 15, and passing doesn't capture.
    EXPECT_EQ(Example({on_ring(8, 10), on_cell(0, 38)}, {5}).move(8, 5), "15") << "pas_capture_survol";
    EXPECT_EQ(
        Example({on_ring(8, 10), on_cell(0, 39), on_cell(1, 39)}, {3}).move(8, 3), "landing_blocked_enemy_barrier")
        << "capture_barriere_interdite";
    // Counts across the end of the ring: 26 + 26 = 52 is cell 0. Being the victim's own start cell
    // doesn't protect it under these rules.
    EXPECT_EQ(Example({on_ring(8, 22), on_cell(0, 0)}, {4}).move(8, 4), "26 captures 1") << "depart_pas_sur";

    Example apres_capture({on_ring(8, 8), on_ring(9, 3), on_cell(0, 37)}, {3, 5});
    EXPECT_EQ(apres_capture.move(8, 3), "11 captures 1");
    EXPECT_EQ(apres_capture.move(8, 5), "pawn_locked_after_capture");
    EXPECT_EQ(apres_capture.move(9, 5), "8");

    // Capturing on 13 would waste the 5: pawn 1 needs a six, and pawn 2 would overshoot with 52 +
    // 5 = 57. So the dice are merged, 10 + 3 + 5 = 18.
    Example anti_gachis({on_ring(0, 10), in_yard(1), in_lane(2, 52), on_cell(8, 13)}, {3, 5});
    EXPECT_EQ(anti_gachis.move(0, 3), "18 merged");
}

TEST(WorkedExamples, Barriers)
{
    EXPECT_EQ(Example({on_ring(0, 2), on_ring(1, 5)}, {3}).move(0, 3), "5 barrier") << "former_barriere";

    // With the 5, the pawn would have to pass the barrier on 4. With the 2, it stops before it.
    Example barriere_traverser({on_ring(0, 1), on_cell(8, 4), on_cell(9, 4)}, {5, 2});
    EXPECT_EQ(barriere_traverser.move(0, 5), "path_blocked_by_barrier");
    EXPECT_EQ(barriere_traverser.move(0, 2), "3");

    EXPECT_EQ(Example({on_ring(0, 1), on_cell(8, 4), on_cell(9, 4)}, {3}).move(0, 3), "landing_blocked_enemy_barrier")
        << "barriere_pile_adverse";

    // A player's own barrier can't be passed either, but landing on it is allowed.
    Example barriere_alliee({on_ring(0, 1), on_ring(1, 4), on_ring(2, 4)}, {5, 3});
    EXPECT_EQ(barriere_alliee.move(0, 5), "path_blocked_by_barrier");
    EXPECT_EQ(barriere_alliee.move(0, 3), "4 barrier");

    // The same holds in the lane: 53 lies behind the barrier, 52 on it.
    Example barriere_couloir({on_ring(0, 49), in_lane(1, 52), in_lane(2, 52)}, {4, 3});
    EXPECT_EQ(barriere_couloir.move(0, 4), "path_blocked_by_barrier");
    EXPECT_EQ(barriere_couloir.move(0, 3), "52 barrier enters");
}

TEST(WorkedExamples, ComingHome)
{
    EXPECT_EQ(Example({on_ring(0, 48)}, {5}).move(0, 5), "53 enters") << "entree_couloir";

    // 53 + 5 = 58 is past the centre, so the 3 is needed to land on 56 exactly.
    Example compte_exact({in_lane(0, 53)}, {5, 3});
    EXPECT_EQ(compte_exact.move(0, 5), "overshoot_home_center");
    EXPECT_EQ(compte_exact.move(0, 3), "56 finishes");
}
