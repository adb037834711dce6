#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/move_modifiers.h"
#include <string>

// All four are stored and sent by their numbers.
enum class DiceCount { ONE = 1, TWO = 2 };
enum class RerollRule { NONE, ON_SIX, ON_DOUBLE_SIX };
enum class CaptureDestination { CAPTOR_ZONE, OWN_YARD };
enum class WinFormat { FIRST_TO_FINISH, FULL_RANKING };

/// The rule set of one match. A new record is the house preset.
struct MatchRules {
    DiceCount dice_count = DiceCount::TWO;
    RerollRule reroll_rule = RerollRule::ON_DOUBLE_SIX;
    bool safe_squares_enabled = false;
    bool start_squares_protected = false;
    bool barriers_enabled = true;
    CaptureDestination capture_destination = CaptureDestination::CAPTOR_ZONE;
    WinFormat win_format = WinFormat::FIRST_TO_FINISH;
    bool gate_break_on_double_six = true;
    bool release_hostages_on_finish = true;
    bool merge_wasted_dice = true;
    /// A variant's hook; belongs to the running match, not to its rules: see duplicate_rules().
    const MoveModifiers* move_modifiers = nullptr;

    static MatchRules tamo() { return {}; }
    static MatchRules classic();

    /// Takes out what a game of one die cannot have; returns this record.
    MatchRules& normalized();
    /// Normalised and without hook.
    MatchRules duplicate_rules() const;
    /// Whatever the hooks.
    bool equals(const MatchRules& other) const;
    bool is_tamo() const { return equals(tamo()); }
    /// The extra roll is played after the move instead of straight away.
    bool rerolls_after_move() const { return dice_count == DiceCount::ONE && reroll_rule == RerollRule::ON_SIX; }

    Json to_dict() const;
    /// Whatever is absent or out of range is as in the house preset; the result is normalised.
    static MatchRules from_dict(const Json& dictionary);
    /// For logs: "MatchRules({…})".
    std::string to_text() const;
};

/// What the rule operations play by when they are given no rules.
inline constexpr MatchRules HOUSE_RULES;
