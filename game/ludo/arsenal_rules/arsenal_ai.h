#pragma once
#include "game/ludo/arsenal_rules/arsenal_session.h"

/// Decides how computer players use items. Rates the use of each item in the current position, and returns the best one
/// or the first of several equal ones. Only AiDifficulty::RANDOM uses `random`: half of the time, it uses no item.
struct ArsenalAi {
    /// Returns nothing if no item is worth using now.
    static std::optional<FreestyleSession::Activation> choose_activation(
        const ArsenalSession& session, const ItemTurn& turn, AiDifficulty difficulty, Random& random);
    static bool choose_portal_traverse(
        const ArsenalSession& session, const Pawn& pawn, const PawnList& pawns, const MatchRules& rules);
    /// Returns the slot whose item is replaced by the new one from a box, or -1 to leave the new item.
    static int choose_replacement(const ArsenalSession& session, int seat, ItemId item);
};
