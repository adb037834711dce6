/*
 * Joins translated fragments into one line that describes a match's rules. rules_text() takes a
 * fragment from each helper: the dice helper translates its own parts, while those for protection
 * and barriers return plain text that rules_text() translates. recap_text() appends the winning
 * condition to the result.
 */
#include "game/ludo/rules/rules_summary.h"
#include "engine/base/translation.h"

static std::string _dice(const MatchRules& rules)
{
    const bool is_one = rules.dice_count == DiceCount::ONE;
    const std::string count = tr(is_one ? "1 dé" : "2 dés");
    switch (rules.reroll_rule) {
    case RerollRule::ON_SIX:
        return count + tr(is_one ? ", on rejoue après un 6" : ", on rejoue sur un 6");
    case RerollRule::ON_DOUBLE_SIX:
        return count + tr(", on rejoue sur double 6");
    case RerollRule::NONE:
        break;
    }
    return count + tr(", sans relance");
}

static const char* _protection(const MatchRules& rules)
{
    if (rules.safe_squares_enabled)
        return rules.start_squares_protected ? "cases sûres et départs protégés" : "cases sûres";
    return rules.start_squares_protected ? "départs protégés" : "aucune case protégée";
}

bool rules_summary::breaks_gates(const MatchRules& rules)
{
    // Protected start squares overrule the double six: even with barriers on and
    // gate_break_on_double_six set, the result is false if starts are protected, and the summary
    // then mentions the barriers alone.
    return rules.barriers_enabled && rules.gate_break_on_double_six && !rules.start_squares_protected;
}

static const char* _barriers(const MatchRules& rules)
{
    if (!rules.barriers_enabled)
        return "sans barrières";
    return rules_summary::breaks_gates(rules) ? "barrières, le double 6 brise la porte" : "barrières";
}

std::string rules_summary::rules_text(const MatchRules& rules)
{
    const bool is_hostage = rules.capture_destination == CaptureDestination::CAPTOR_ZONE;
    return _dice(rules) + " · " + tr(_protection(rules)) + " · " + tr(_barriers(rules)) + " · "
        + tr(is_hostage ? "capturé gardé en otage" : "capturé renvoyé à la Maison");
}

std::string rules_summary::recap_text(const MatchRules& rules)
{
    const bool is_full = rules.win_format == WinFormat::FULL_RANKING;
    return rules_text(rules) + " · " + tr(is_full ? "classement complet" : "le premier arrivé gagne");
}
