/*
 * Checks how match rules are read from JSON, made consistent and written back, and how the player
 * palette handles its seats. Reading is lenient: a value that can't be used leaves the default in
 * place and doesn't reject the rest.
 */
#include "engine/files/record.h"
#include "game/ludo/rules/match_rules.h"
#include "game/ludo/rules/player_palette.h"
#include <gtest/gtest.h>

// The result of parse_json is dereferenced unchecked, so the text must be valid JSON, even if it
// makes no sense as rules.
static MatchRules read(const char* text)
{
    return MatchRules::from_dict(*parse_json(text));
}

TEST(MatchRules, ReadWhatTheyCanAndKeepTheTamoRulesForTheRest)
{
    EXPECT_TRUE(read("{}").is_tamo());
    EXPECT_TRUE(
        read(R"({"dice_count":3,"reroll_rule":7,"win_format":-1,"capture_destination":"x","unknown":1})").is_tamo());
    // 1e300 fits no integer, so it has to be refused before any conversion. Null and a list don't
    // count as false.
    EXPECT_TRUE(read(R"({"dice_count":1e300,"barriers_enabled":null,"safe_squares_enabled":[]})").is_tamo());
    EXPECT_TRUE(read("[]").is_tamo());
    const MatchRules rules =
        read(R"({"dice_count":2.0,"win_format":1.0,"barriers_enabled":0,"safe_squares_enabled":1})");
    EXPECT_EQ(rules.win_format, WinFormat::FULL_RANKING);
    EXPECT_FALSE(rules.barriers_enabled);
    EXPECT_TRUE(rules.safe_squares_enabled);
}

TEST(MatchRules, AreConsistentWithOneDie)
{
    const MatchRules one = read(R"({"dice_count":1})");
    EXPECT_EQ(one.reroll_rule, RerollRule::ON_SIX);
    EXPECT_FALSE(one.gate_break_on_double_six || one.merge_wasted_dice);
    EXPECT_TRUE(one.barriers_enabled && one.rerolls_after_move());
    EXPECT_FALSE(one.is_tamo() || one.equals(MatchRules::classic()));
    // One die only changes the default for rerolls; an explicit choice of none is kept.
    EXPECT_EQ(read(R"({"dice_count":1,"reroll_rule":0})").reroll_rule, RerollRule::NONE);

    MatchRules back = one;
    back.dice_count = DiceCount::TWO;
    EXPECT_FALSE(back.normalized().merge_wasted_dice) << "a removed rule doesn't come back";
}

TEST(MatchRules, AreSentWithoutTheirHook)
{
    const MoveModifiers hook;
    MatchRules rules = MatchRules::classic();
    rules.move_modifiers = &hook;
    EXPECT_EQ(rules.to_text(),
        R"(MatchRules({"dice_count":1,"reroll_rule":1,"safe_squares_enabled":true,"start_squares_protected":true,)"
        R"("barriers_enabled":true,"capture_destination":1,"win_format":0,"gate_break_on_double_six":false,)"
        R"("release_hostages_on_finish":true,"merge_wasted_dice":false}))");
    // equals() ignores the hook: these rules have one, while the copy read from the dictionary has
    // none.
    EXPECT_TRUE(MatchRules::from_dict(rules.to_dict()).equals(rules));
    EXPECT_EQ(rules.duplicate_rules().move_modifiers, nullptr);
    EXPECT_TRUE(rules.duplicate_rules().equals(rules));
}

TEST(PlayerPalette, NamesOnlySeats)
{
    const PlayerPalette& palette = PlayerPalette::shared();
    EXPECT_EQ(palette.player_name(2), "Rouge");
    EXPECT_EQ(palette.initials(1), "VE");
    EXPECT_EQ(palette.main(0), Color::hex("#0087E7"));
    EXPECT_EQ(palette.player_name(4), "");
    // Seats outside 0 to 3 share one fallback color, whichever shade is asked for.
    EXPECT_EQ(palette.light(-1), palette.dark(7));
}

TEST(PlayerPalette, CanReplaceTheNamesAndColorsOfAllSeats)
{
    PlayerPalette palette;
    // The list of names has an entry for all four seats and is taken over. The list of colors has
    // only one, so even seat 0 keeps its default.
    Record("palette", {{"player_names", {"Un", "Deux", "Trois", "Quatre"}}, {"main_colors", {"#000000"}}})
        .read_into(palette);
    EXPECT_EQ(palette.player_name(3), "Quatre");
    EXPECT_EQ(palette.main(0), PlayerPalette().main(0));
}
