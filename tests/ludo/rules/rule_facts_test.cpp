/*
 * Checks the French sentences that players read about the rules and about their moves. Rule texts
 * are filled with values of a rule set, and refusals are looked up by reason code. Moves go
 * through the rule engine first, and its result is then put into words. The expected strings are
 * exact, so a new wording fails here just as a new rule does.
 */
#include "game/ludo/rules/rule_engine.h"
#include "game/ludo/rules/rule_facts.h"
#include "game/ludo/rules/rules_summary.h"
#include "tests/ludo/rules/board.h"
#include <gtest/gtest.h>

/// Plays the die with the first pawn, and returns the description of the move.
static std::string told(PawnList pawns, int die, bool double_six = false)
{
    // Copied before the move is applied, so that the description gets the pawn as it stood before.
    const Pawn mover = pawns[0];
    return RuleFacts::describe_result(RuleEngine::apply_move(pawns[0], die, pawns, double_six), mover);
}

TEST(RuleFacts, TextsContainTheNumbersOfTheRules)
{
    // Placeholders with an unknown name stay in the text, braces included.
    EXPECT_EQ(
        RuleFacts::format("{PAWNS} pions, {RING_STEPS} cases, {six}, {AUTRE}"), "4 pions, 51 cases, {six}, {AUTRE}");
    EXPECT_EQ(RuleFacts::format("{DICE}"), "2");
    EXPECT_EQ(RuleFacts::format("{DICE}", MatchRules::classic()), "1");
    EXPECT_TRUE(RuleFacts::place_text("couloir").starts_with("Les 5 cases de ta couleur"));
    // An unknown place is named by its own key, but its text is empty.
    EXPECT_EQ(RuleFacts::place_name("ailleurs"), "ailleurs");
    EXPECT_EQ(RuleFacts::place_text("ailleurs"), "");
}

TEST(RuleFacts, ExplainWhyAMoveIsRefused)
{
    EXPECT_EQ(told({in_yard(0)}, 4), "Il faut un 6 pour sortir un pion de la Maison.");
    // The centre is at progress 56, and 54 + 4 = 58 goes past it.
    EXPECT_EQ(told({in_lane(0, 54)}, 4), "Le compte dépasse le centre : il faut tomber pile dessus.");
    for (const char* not_the_players_fault : {"", "not_your_turn", "wrong_phase", "illegal_move", "unknown"})
        EXPECT_EQ(RuleFacts::reason_text(not_the_players_fault), "Ce coup n'est pas autorisé.");
}

TEST(RuleFacts, MentionTheDoubleSixOnlyIfItBreaksBarriers)
{
    const auto mentions_it = [](const std::string& text) { return text.find("double 6") != text.npos; };
    // Two ways to keep a barrier whole: the first set protects start squares although double sixes
    // break gates, the second turns gate breaking off.
    for (const MatchRules& rules : {MatchRules{.start_squares_protected = true, .gate_break_on_double_six = true},
             MatchRules{.reroll_rule = RerollRule::NONE, .gate_break_on_double_six = false}}) {
        const PawnList pawns{in_yard(0), on_cell(8, 0), on_cell(9, 0)};
        // The double six is passed as true, so the refusal comes from the rules and not from the
        // dice.
        EXPECT_FALSE(RuleEngine::try_move(pawns[0], 6, pawns, true, rules).legal);
        EXPECT_FALSE(mentions_it(RuleFacts::reason_text("start_tile_blocked_by_enemy_barrier", rules)));
        EXPECT_EQ(rules_summary::rules_text(rules).find("brise"), std::string::npos);
    }
    EXPECT_TRUE(mentions_it(RuleFacts::reason_text("start_tile_blocked_by_enemy_barrier")));
}

TEST(RuleFacts, DescribeMoves)
{
    EXPECT_EQ(told({on_ring(0, 3)}, 4), "Le déplacement est autorisé.");
    EXPECT_EQ(told({in_yard(0), on_cell(8, 0)}, 6),
        "Le pion Bleu sort sur sa case de départ. Capture ! Le pion Rouge part dans la zone de capture de Bleu.");
    EXPECT_EQ(told({in_yard(0), on_cell(8, 0), on_cell(9, 0)}, 6, true),
        "Le pion Bleu sort sur sa case de départ. La barrière est détruite : 2 pions capturés d'un coup !");
    // The first six only brings a hostage back to its yard, at progress -1.
    EXPECT_EQ(told({held_by(2, 0)}, 6),
        "Le pion Bleu est libéré : il retourne dans sa Maison. Il lui faudra encore un 6 pour sortir.");
    EXPECT_EQ(
        told({on_ring(0, 2), on_ring(1, 5)}, 3), "Les pions de Bleu partagent la case : ils forment une barrière.");
    EXPECT_EQ(told({on_ring(0, 50)}, 6), "Arrivé au centre ! Le pion rejoint le sanctuaire.")
        << "entering the lane is not mentioned";
    // The ring ends at progress 50, so 52 is in the lane.
    EXPECT_EQ(told({on_ring(0, 50)}, 2), "Le pion entre dans son couloir final.");
}
