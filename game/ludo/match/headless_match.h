#pragma once
#include "game/ludo/match/ai_controller.h"

/// What came of a match. Two matches with the same signature went the same way, roll by roll and move by move.
struct MatchOutcome {
    Seats ranking;
    int turns = 0; ///< that ended
    int rolls = 0;
    int captures = 0;
    std::uint64_t signature = 0;
};

/// A match without a screen, for tools and tests: as long as it stands in the tree, code can play it.
class HeadlessMatch : public Node {
public:
    /// The seats in play with the computer players that take them; the rest stays empty.
    using Players = std::array<std::optional<AiDifficulty>, 4>;

    HeadlessMatch();
    /// Opens a match against the computer. Equal seeds make equal matches.
    void open(const Players& players, const MatchRules& rules, std::uint64_t seed);
    void set_seed(std::uint64_t seed);
    /// Skips through the thinking times until the match is over or waits for a person.
    MatchOutcome run();

    DiceSystem& dice;
    BoardModel& board;
    AiController& computer;

private:
    void _fold(int value) { _outcome.signature = (_outcome.signature ^ std::uint64_t(value + 1)) * 0x100000001B3u; }

    TurnManager& _turns;
    MatchOutcome _outcome;
};
