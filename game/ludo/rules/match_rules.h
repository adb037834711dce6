#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/move_modifiers.h"
#include <string>

// The numbers of these enums are used in files and messages.
enum class DiceCount { ONE = 1, TWO = 2 };
enum class RerollRule { NONE, ON_SIX, ON_DOUBLE_SIX };
enum class CaptureDestination { CAPTOR_ZONE, OWN_YARD };
enum class WinFormat { FIRST_TO_FINISH, FULL_RANKING };

/// The rules of one match. The defaults are the Tamo rules.
struct MatchRules {
    DiceCount dice_count = DiceCount::TWO;
    RerollRule reroll_rule = RerollRule::ON_DOUBLE_SIX;
    bool safe_squares_enabled = false; ///< no captures on the cells marked with a star
    bool start_squares_protected = false; ///< no captures on start cells
    bool barriers_enabled = true;
    CaptureDestination capture_destination = CaptureDestination::CAPTOR_ZONE;
    WinFormat win_format = WinFormat::FIRST_TO_FINISH;
    bool gate_break_on_double_six = true; ///< a pawn leaving its yard can then capture a barrier on its start cell
    bool release_hostages_on_finish = true;
    bool merge_wasted_dice = true; ///< dice that would become unplayable are played together with the chosen one
    /// Set by a variant. Belongs to the running match, not to its rules: see duplicate_rules().
    const MoveModifiers* move_modifiers = nullptr;

    static MatchRules tamo() { return {}; }
    static MatchRules classic();

    /// Corrects settings that are impossible with one die. Returns this object.
    MatchRules& normalized();
    /// Returns a normalised copy without `move_modifiers`.
    MatchRules duplicate_rules() const;
    /// Ignores `move_modifiers`.
    bool equals(const MatchRules& other) const;
    bool is_tamo() const { return equals(tamo()); }
    /// True if an extra roll comes after the move instead of immediately.
    bool rerolls_after_move() const { return dice_count == DiceCount::ONE && reroll_rule == RerollRule::ON_SIX; }

    Json to_dict() const;
    /// Missing values and those out of range are replaced by those of the Tamo rules. The result is normalised.
    static MatchRules from_dict(const Json& dictionary);
    /// For logs: "MatchRules({…})".
    std::string to_text() const;
};

/// The default for all functions that take rules.
inline constexpr MatchRules TAMO_RULES;
