#pragma once
#include "game/ludo/rules/board_config.h"
#include "game/ludo/rules/match_rules.h"
#include "game/ludo/rules/move_result.h"
#include <string>

/// The rules in the player's words, the same wherever the game speaks of them: places, refusals, what a move did.
struct RuleFacts {
    /// Dice of one roll in the rules that the rule book teaches.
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
    /// What "{SIX}", "{PAWNS}" and their like stand for in texts about the rules.
    static std::array<Token, 12> tokens(const MatchRules& rules = HOUSE_RULES);
    /// The text in the player's language, its tokens filled in.
    static std::string format(std::string_view text, const MatchRules& rules = HOUSE_RULES);

    /// Why a move is refused, for any reason that the rules or a match give.
    static std::string reason_text(std::string_view reason, const MatchRules& rules = HOUSE_RULES);
    /// The id itself where there is no such place.
    static std::string place_name(std::string_view place);
    static std::string place_text(std::string_view place);
    /// What the move did, or why it was refused. `mover`: the pawn as it was before.
    static std::string describe_result(const MoveResult& result, const Pawn& mover);
};
