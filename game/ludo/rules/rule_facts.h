#pragma once
#include "game/ludo/rules/board_config.h"
#include "game/ludo/rules/match_rules.h"
#include "game/ludo/rules/move_result.h"
#include <string>

/// The texts about the rules that all screens share: places on the board, why a move is refused, what a move did.
struct RuleFacts {
    /// The number of dice per roll in the rules that the rule book explains.
    static constexpr int DICE_PER_ROLL = 2;

    struct Place {
        std::string_view id;
        std::string_view name;
        std::string_view text;
    };
    static const std::array<Place, 8> PLACES;

    struct Token {
        std::string_view name;
        int value;
    };
    /// The values of "{SIX}", "{PAWNS}" and the other placeholders in texts about the rules.
    static std::array<Token, 12> tokens(const MatchRules& rules = TAMO_RULES);
    /// Translates the text and fills in its placeholders.
    static std::string format(std::string_view text, const MatchRules& rules = TAMO_RULES);

    /// Explains why a move was refused. `reason` is a code from MoveResult or from a match.
    static std::string reason_text(std::string_view reason, const MatchRules& rules = TAMO_RULES);
    /// Returns the id itself if there is no such place.
    static std::string place_name(std::string_view place);
    static std::string place_text(std::string_view place);
    /// Describes what the move did, or why it was refused. `mover` is the pawn before the move.
    static std::string describe_result(const MoveResult& result, const Pawn& mover);
};
