#pragma once
#include "game/ludo/match/ai_controller.h"

/// The result of a match. Matches with the same signature had the same rolls and the same moves.
struct MatchOutcome {
    Seats ranking;
    int turns = 0; ///< turns that ended
    int rolls = 0;
    int captures = 0;
    std::uint64_t signature = 0;
};

/// A match without a screen, for tools and tests. It can be played as long as this node is in the tree.
class HeadlessMatch : public Node {
public:
    /// The difficulty of the computer player at each seat. Seats without a value are not in play.
    using Players = std::array<std::optional<AiDifficulty>, 4>;

    HeadlessMatch();
    /// Opens a match between these computer players. The same seed gives the same match.
    void open(const Players& players, const MatchRules& rules, std::uint64_t seed);
    void set_seed(std::uint64_t seed);
    /// Skips the thinking times until the match is over or waits for a person.
    MatchOutcome run();

    DiceSystem& dice;
    BoardModel& board;
    AiController& computer;

private:
    void _hash(int value) { _outcome.signature = (_outcome.signature ^ std::uint64_t(value + 1)) * 0x100000001B3u; }

    TurnManager& _turns;
    MatchOutcome _outcome;
};
