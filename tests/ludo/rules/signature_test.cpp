#include "game/ludo/rules/seeded_game.h"
#include <gtest/gtest.h>

/// Returns the combined signature of a thousand games of four seats, whose difficulties alternate.
static std::uint64_t signature_of(const MatchRules& rules)
{
    std::uint64_t signature = 0;
    for (int game = 0; game < 1000; game++) {
        SeededGame::Difficulties difficulties;
        for (int seat = 0; seat < 4; seat++)
            difficulties[seat] = AiDifficulty((seat + game) % 3);
        SeededGame match(rules, {0, 1, 2, 3}, difficulties, game);
        const GameOutcome outcome = match.play();
        EXPECT_TRUE(RuleEngine::has_player_won(outcome.ranking[0], match.pawns()));
        EXPECT_EQ(outcome.ranking.size(), rules.win_format == WinFormat::FULL_RANKING ? 4 : 1);
        signature = signature * 31 + outcome.signature;
    }
    return signature;
}

// If a commit changes one of these numbers, it changes how Ludo is played. Its message must say so, and why.
TEST(Signature, OfSeededMatchesIsUnchanged)
{
    MatchRules crowded = MatchRules::tamo();
    crowded.barriers_enabled = false;
    crowded.reroll_rule = RerollRule::ON_SIX;
    crowded.capture_destination = CaptureDestination::OWN_YARD;

    MatchRules sheltered = MatchRules::tamo();
    sheltered.safe_squares_enabled = true;
    sheltered.start_squares_protected = true;
    sheltered.merge_wasted_dice = false;
    sheltered.win_format = WinFormat::FULL_RANKING;

    EXPECT_EQ(signature_of(MatchRules::tamo()), 133287193756857934u);
    EXPECT_EQ(signature_of(MatchRules::classic()), 9874330748533447633u);
    EXPECT_EQ(signature_of(crowded), 419922737773300640u);
    EXPECT_EQ(signature_of(sheltered), 9436053784212925932u);
}
