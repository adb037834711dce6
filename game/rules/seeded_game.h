#pragma once
#include "game/rules/ai_strategy.h"
#include "game/rules/turn.h"
#include <array>
#include <cstdint>

struct GameOutcome {
    Seats ranking;
    int turns = 0;
    int rolls = 0;
    int dice_played = 0;
    int captures = 0;
    std::uint64_t signature = 0; ///< of every roll and every move
};

/// A whole game between computer players, played at once and announced to nobody. The same seed gives the same game.
class SeededGame {
public:
    using Difficulties = std::array<AiDifficulty, BoardConfig::PLAYER_COUNT>;

    SeededGame(const MatchRules& rules, const Seats& seats, const Difficulties& difficulties, std::uint64_t seed);

    GameOutcome play();
    /// How many of a thousand games of two seats the first player wins, each side starting every other game.
    static int wins_in_thousand(AiDifficulty player, AiDifficulty opponent, const MatchRules& rules = HOUSE_RULES);

    const PawnList& pawns() const { return _pawns; }

private:
    void _take_turn();
    bool _roll();
    void _play_dice();
    void _play(Pawn& pawn, const DieChoicePlan& plan);
    void _note(int what);

    const MatchRules _rules;
    const Difficulties _difficulties;
    Random _random;
    PawnList _pawns;
    const Seats _seats;
    RankingSnapshot _ranking;
    Turn _turn;
    GameOutcome _outcome;
    bool _is_over = false;
};
