#pragma once
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/turns/turn_manager.h"

/// A match as its file keeps it, between two turns.
struct SavedGame {
    std::string name;
    std::string timestamp; ///< local time, "2026-12-26T06:24:22"
    bool is_interrupted = false; ///< saved by the game itself, for as long as the match goes on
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
    /// Absent in files of earlier versions.
    std::optional<SeatKinds> seats;

    Json to_dict() const;
    /// Nothing when it is no saved game; whatever else is missing gets its default.
    static std::optional<SavedGame> from_dict(const Json& document);
};
