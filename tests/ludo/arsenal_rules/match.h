/*
 * Gives the item tests a small match: sixteen pawns, a session whose first turn has begun, and the
 * dice and rules that go with them. Tests change these fields directly, and turn() gathers them
 * for each question to the session. Events come back as one string of types, so a whole sequence
 * is compared at once.
 */
#pragma once
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "tests/ludo/rules/board.h"
#include <gtest/gtest.h>

/// A match with four seats and empty bags. Seat 0 has the turn.
struct ArsenalMatch {
    ArsenalSession session;
    PawnList pawns;
    DicePool dice;
    Ids locked;
    MatchRules rules;

    explicit ArsenalMatch(std::initializer_list<Pawn> on_board = {})
    {
        for (int id = 0; id < 16; id++)
            pawns.add(in_yard(id));
        for (const Pawn& pawn : on_board)
            *pawns.find(pawn.id) = pawn;
        session.config.starting_items = 0;
        session.start({0, 1, 2, 3}, 1);
        session.begin_turn(0);
        rules.move_modifiers = session.get_move_modifiers();
    }
    ItemTurn turn() const
    {
        // The dice decide the phase: a test fills or clears them to be after or before the roll.
        return {session.current_seat,
            dice.empty() ? FreestyleSession::PHASE_PRE_ROLL : FreestyleSession::PHASE_SELECTION, pawns, dice, locked,
            rules};
    }
    void next_turn()
    {
        session.end_turn(session.current_seat);
        session.begin_turn((session.current_seat + 1) % 4);
    }
    /// Uses the item. Returns the events, or the reason why it was refused.
    std::string use(ItemId item, int target = -1, int second = -1)
    {
        // Lifts the limit per turn, so a test can use several items in a row.
        session.items_used_this_turn = 0;
        const int slot = session.inventory.add(session.current_seat, item);
        const ItemResult result = session.activate(turn(), slot, target, second, dice);
        EXPECT_EQ(session.inventory.item_at(session.current_seat, slot), result.ok ? ItemId::NONE : item);
        // A refused item is taken out, too, which keeps the bag free for the next call.
        session.inventory.remove(session.current_seat, slot);
        return result.ok ? types(result.events) : result.reason;
    }
    std::string land(int pawn_id) { return types(session.on_pawn_landed(*pawns.find(pawn_id), pawns, rules)); }
    static std::string types(const Json& events)
    {
        std::string all;
        for (const Json& event : events)
            all += (all.empty() ? "" : " ") + text_in(event, "type");
        return all;
    }
};
