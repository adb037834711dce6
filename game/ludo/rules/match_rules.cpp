/*
 * Builds, repairs, compares and serialises the rules of a match. classic(), from_dict() and
 * duplicate_rules() each finish with normalized(), so their results can't combine one die with
 * rules that need two. to_dict() is the basis of equals() and to_text(); a field it omits, as it
 * does `move_modifiers`, is invisible to both.
 */
#include "game/ludo/rules/match_rules.h"

MatchRules MatchRules::classic()
{
    // Starts from the Tamo defaults, so barriers stay enabled and the first to finish still wins.
    // The two double-six and merging flags, true by default, are cleared by normalized() because
    // there is one die.
    MatchRules rules;
    rules.dice_count = DiceCount::ONE;
    rules.reroll_rule = RerollRule::ON_SIX;
    rules.safe_squares_enabled = true;
    rules.start_squares_protected = true;
    rules.capture_destination = CaptureDestination::OWN_YARD;
    return rules.normalized();
}

MatchRules& MatchRules::normalized()
{
    // A dictionary with only "dice_count" 1 arrives here with the Tamo default ON_DOUBLE_SIX and
    // leaves with ON_SIX. With two dice nothing is changed.
    if (dice_count == DiceCount::ONE) {
        if (reroll_rule == RerollRule::ON_DOUBLE_SIX)
            reroll_rule = RerollRule::ON_SIX;
        gate_break_on_double_six = false;
        merge_wasted_dice = false;
    }
    return *this;
}

MatchRules MatchRules::duplicate_rules() const
{
    MatchRules copy = *this;
    copy.move_modifiers = nullptr;
    return copy.normalized();
}

bool MatchRules::equals(const MatchRules& other) const
{
    return to_dict() == other.to_dict();
}

Json MatchRules::to_dict() const
{
    return {
        {"dice_count", int(dice_count)},
        {"reroll_rule", int(reroll_rule)},
        {"safe_squares_enabled", safe_squares_enabled},
        {"start_squares_protected", start_squares_protected},
        {"barriers_enabled", barriers_enabled},
        {"capture_destination", int(capture_destination)},
        {"win_format", int(win_format)},
        {"gate_break_on_double_six", gate_break_on_double_six},
        {"release_hostages_on_finish", release_hostages_on_finish},
        {"merge_wasted_dice", merge_wasted_dice},
    };
}

/// Leaves the field unchanged if the key is missing or its value is out of range.
template <class Choice>
static void _read_choice(const Json& dictionary, const char* key, Choice lowest, Choice highest, Choice& field)
{
    // The range is checked on the 64-bit number before the cast, so a huge value can't be narrowed
    // into a valid choice.
    const auto number = int_in(dictionary, key, std::int64_t(field));
    if (number >= std::int64_t(lowest) && number <= std::int64_t(highest))
        field = Choice(number);
}

static void _read_bool(const Json& dictionary, const char* key, bool& field)
{
    // Numbers are accepted too, with nonzero meaning true. The field's present value is the
    // innermost fallback.
    field = bool_in(dictionary, key, real_in(dictionary, key, field) != 0);
}

MatchRules MatchRules::from_dict(const Json& dictionary)
{
    MatchRules rules;
    _read_choice(dictionary, "dice_count", DiceCount::ONE, DiceCount::TWO, rules.dice_count);
    _read_choice(dictionary, "reroll_rule", RerollRule::NONE, RerollRule::ON_DOUBLE_SIX, rules.reroll_rule);
    _read_choice(dictionary, "capture_destination", CaptureDestination::CAPTOR_ZONE, CaptureDestination::OWN_YARD,
        rules.capture_destination);
    _read_choice(dictionary, "win_format", WinFormat::FIRST_TO_FINISH, WinFormat::FULL_RANKING, rules.win_format);
    _read_bool(dictionary, "safe_squares_enabled", rules.safe_squares_enabled);
    _read_bool(dictionary, "start_squares_protected", rules.start_squares_protected);
    _read_bool(dictionary, "barriers_enabled", rules.barriers_enabled);
    _read_bool(dictionary, "gate_break_on_double_six", rules.gate_break_on_double_six);
    _read_bool(dictionary, "release_hostages_on_finish", rules.release_hostages_on_finish);
    _read_bool(dictionary, "merge_wasted_dice", rules.merge_wasted_dice);
    // Must come last, because the corrections depend on the dice count and would be overwritten by
    // later reads.
    return rules.normalized();
}

std::string MatchRules::to_text() const
{
    return "MatchRules(" + to_dict().dump() + ")";
}
