#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/pawn.h"

/// Pawns placed by hand, and who plays first; may name the match that they are meant for.
struct BoardPosition {
    /// Who plays against whom.
    enum Opponents { HUMANS, AI_EASY, AI_HARD };

    std::string name;
    int active_player = 0;
    std::vector<Pawn> pawns; ///< those that stand elsewhere than where they are; told by `id`

    std::optional<Opponents> opponents;
    std::optional<int> player_count;
    std::optional<bool> full_ranking;

    /// Nothing when no pawns are told. What makes no sense is left out or brought into its range.
    static std::optional<BoardPosition> from_json(const Json& document);
    Json to_json() const;
    /// From the least to the most; the least is where a pawn of that state begins.
    static std::pair<int, int> progress_range(PawnState state);
};
