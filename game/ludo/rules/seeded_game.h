#pragma once
#include "game/ludo/rules/freestyle_session.h"
#include "game/ludo/rules/turn.h"
#include <array>
#include <cstdint>

struct GameOutcome {
    Seats ranking;
    int turns = 0;
    int rolls = 0;
    int dice_played = 0;
    int captures = 0;
    std::uint64_t signature = 0; ///< a hash of all rolls and moves
};

/// Plays a whole game between computer players at once, without any signals. The same seed gives the same game.
class SeededGame {
public:
    using Difficulties = std::array<AiDifficulty, BoardConfig::PLAYER_COUNT>;

    /// With a `variant`, the game is played with its items and with its objects on the board.
    SeededGame(const MatchRules& rules, const Seats& seats, const Difficulties& difficulties, std::uint64_t seed,
        FreestyleSession* variant = nullptr);

    GameOutcome play();
    /// Returns how many of 1000 games for two the first player wins. Each side starts every other game.
    static int wins_in_thousand(AiDifficulty player, AiDifficulty opponent, const MatchRules& rules = TAMO_RULES);

    const PawnList& pawns() const { return _pawns; }

private:
    void _take_turn();
    bool _roll();
    void _play_dice();
    void _play(Pawn& pawn, const DieChoicePlan& plan);
    void _hash(int value);
    void _begin_turn(int seat);
    bool _use_item(std::string_view phase);
    void _land(Pawn& pawn);

    MatchRules _rules;
    const Difficulties _difficulties;
    Random _random;
    PawnList _pawns;
    const Seats _seats;
    RankingSnapshot _ranking;
    Turn _turn;
    GameOutcome _outcome;
    bool _is_over = false;
    FreestyleSession* const _variant;
};
