#pragma once
#include "engine/base/json.h"
#include "game/ludo/rules/pawn.h"

/// Pawns placed by hand, and the seat that plays first. A position can also name the kind of match that it is meant
/// for.
struct BoardPosition {
    /// The kinds of opponents.
    enum Opponents { HUMANS, AI_EASY, AI_HARD };

    std::string name;
    int active_player = 0;
    std::vector<Pawn> pawns; ///< identified by `id`; pawns that are missing here stay where they are

    std::optional<Opponents> opponents;
    std::optional<int> player_count;
    std::optional<bool> full_ranking;

    /// Returns nullopt if there is no list of pawns. Invalid entries are left out or limited to their range.
    static std::optional<BoardPosition> from_json(const Json& document);
    Json to_json() const;
    /// Returns the lowest and the highest progress for that state. The lowest is where a pawn enters the state.
    static std::pair<int, int> progress_range(PawnState state);
};
