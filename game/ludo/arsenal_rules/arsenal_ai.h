#pragma once
#include "game/ludo/arsenal_rules/arsenal_session.h"

/// What computer players do with items. Each item has a value that follows from the position; the highest wins, and of
/// equal ones the first. Only the random difficulty draws, to leave its items be half of the time.
struct ArsenalAi {
    /// Nothing when no item is worth its use now.
    static std::optional<FreestyleSession::Activation> choose_activation(
        const ArsenalSession& session, const ItemTurn& turn, AiDifficulty difficulty, Random& random);
    static bool choose_portal_traverse(
        const ArsenalSession& session, const Pawn& pawn, const PawnList& pawns, const MatchRules& rules);
    /// The slot that an item from a box is worth, -1 to leave the item.
    static int choose_replacement(const ArsenalSession& session, int seat, ItemId item);
};
