#pragma once
#include "game/rules/ai_strategy.h"
#include "game/rules/pawn_move_planner.h"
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
    void _finish_if_home();
    void _pass_turn();
    void _note(int what);

    const MatchRules _rules;
    const Difficulties _difficulties;
    Random _random;
    PawnList _pawns;
    Seats _seats;
    Seats _remaining;
    Seats _finish_order;
    GameOutcome _outcome;
    bool _is_over = false;

    // The turn under way.
    int _seat = 0;
    DicePool _pool;
    Ids _locked;
    int _next_die_id = 0;
    int _roll_chain = 0;
    bool _double_six_active = false;
    bool _bonus_roll_earned = false;
};
