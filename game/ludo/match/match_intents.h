#pragma once
#include "game/ludo/rules/match_op.h"
#include <string>
#include <vector>

/// A die that a player wants to play on a pawn.
struct MoveIntent {
    int die_id = -1;
    int pawn_id = -1;
};

/// The requests that a client sends during a match: their numbers, and their payloads as JSON text.
struct MatchIntents {
    static constexpr int INTENT_ROLL = int(MatchOp::INTENT_ROLL);
    static constexpr int INTENT_SELECT = int(MatchOp::INTENT_SELECT);
    static constexpr int INTENT_VALIDATE_TURN = int(MatchOp::INTENT_VALIDATE_TURN);
    static constexpr int INTENT_ITEM_ACTIVATE = int(MatchOp::INTENT_ITEM_ACTIVATE);
    static constexpr int INTENT_ITEM_CHOICE = int(MatchOp::INTENT_ITEM_CHOICE);
    static constexpr int INTENT_PASS = int(MatchOp::INTENT_PASS);
    static constexpr int INTENT_MINE_MOVE = int(MatchOp::INTENT_MINE_MOVE);
    static constexpr int INTENT_PORTAL_CHOICE = int(MatchOp::INTENT_PORTAL_CHOICE);
    /// True for requests about a variant's items.
    static constexpr bool is_item_intent(int op)
    {
        return (op >= INTENT_ITEM_ACTIVATE && op <= INTENT_PASS) || op == INTENT_MINE_MOVE
            || op == INTENT_PORTAL_CHOICE;
    }

    static std::string roll_payload(bool deferred = false);
    static std::string select_payload(int die_id, int pawn_id);
    static std::string validate_turn_payload(const std::vector<MoveIntent>& moves);
};
