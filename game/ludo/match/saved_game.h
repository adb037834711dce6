#pragma once
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/turns/turn_manager.h"

/// The contents of a saved game: a match between two turns.
struct SavedGame {
    std::string name;
    std::string timestamp; ///< local time, "2026-12-26T06:24:22"
    bool is_interrupted = false; ///< saved automatically, and kept only as long as the match goes on
    int player_count = 4;
    MatchRules rules;
    int active_player = 0;
    RankingSnapshot ranking;
    std::vector<Pawn> pawns;

    struct SeatKinds {
        std::array<GameSetup::PlayerType, 4> player_types{}; ///< as they were chosen before the match
        std::array<AiDifficulty, 4> ai_difficulties{};
        Seats handed_to_ai_seats; ///< people's seats that the computer plays for now
    };
    /// Empty in files of earlier versions.
    std::optional<SeatKinds> seats;

    Json to_dict() const;
    /// Returns nothing if the document is not a saved game. Other missing values get their defaults.
    static std::optional<SavedGame> from_dict(const Json& document);
};
