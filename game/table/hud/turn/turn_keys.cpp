/*
 * Turns key presses into calls on the TurnManager, and keeps no state of its own.
 */
#include "game/table/hud/turn/turn_keys.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/board_roll_trigger.h"

void TurnKeys::ready()
{
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) { return _on_input(event); });
}

bool TurnKeys::_on_input(const InputEvent& event)
{
    auto& turns = service<TurnManager>();
    // While a roll is still being presented or the board is covered, a key would act on something
    // other than what the player sees.
    if (event.kind != InputEvent::Kind::KEY_DOWN || turns.is_presenting() || !turns.can_local_player_select()
        || is_board_covered(tree()))
        return false;
    if (tree().input().starts("next_pawn", event)) {
        _choose_next_pawn();
        return true;
    }
    if (event.key < Key::DIGIT_1 || event.key > Key::DIGIT_9)
        return false;
    const int value = int(event.key) - int(Key::DIGIT_0);
    // With two dice of value 3, the 3 key finds the first in the pool. The die is then played by
    // its id, as values can repeat.
    const Die* die = std::ranges::find(turns.dice_pool(), value, &Die::value);
    if (die == turns.dice_pool().end())
        return false;
    turns.tap_die(die->id);
    return true;
}

void TurnKeys::_choose_next_pawn()
{
    auto& turns = service<TurnManager>();
    Ids movable;
    for (const Pawn& pawn : turns.board_manager()->all_pawns)
        if (!turns.get_pawn_destinations(pawn.id).empty())
            movable.add(pawn.id);
    // With 2, 5 and 7 movable, active pawn 5 leads to 7, and 7 wraps round to 2. If nothing is
    // movable, the selection stays as it is.
    const int* next = std::ranges::find_if(movable, [&](int id) { return id > turns.get_active_pawn_id(); });
    if (!movable.empty())
        turns.set_active_pawn(next == movable.end() ? movable[0] : *next);
}
