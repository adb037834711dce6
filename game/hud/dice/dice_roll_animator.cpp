/*
 * Turns a dice_rolled event into dice_revealed once the faces can be read. It waits for the
 * board's 3D dice if there are active ones, else for its own two sprites.
 */
#include "game/hud/dice/dice_roll_animator.h"
#include "engine/scene/tree.h"
#include "game/board/dice/board_dice_3d.h"
#include "game/hud/dice/dice_roll_sprite.h"
#include "game/match/game_events.h"
#include "game/widgets/kit/part.h"

DiceRollAnimator::DiceRollAnimator()
    : Row(12),
      _die_a(add_part<DiceRollSprite>(*this, "DieA", DIE_DISPLAY_SIZE)),
      _die_b(add_part<DiceRollSprite>(*this, "DieB", DIE_DISPLAY_SIZE))
{
    place(anchors::CENTER);
    set_grow(Grow::BOTH, Grow::BOTH);
    set_pointer_mode(PointerMode::IGNORE);
    hide();
}

void DiceRollAnimator::ready()
{
    service<GameEvents>().dice_rolled.connect(this, &DiceRollAnimator::_on_dice_rolled);
}

Task<> DiceRollAnimator::_on_dice_rolled(int a, int b)
{
    // Marks this roll as the latest. If another starts during the wait, is_current() turns false
    // and the older coroutine ends without hiding the newer dice or telling old values.
    const auto roll = _rolls.begin();
    if (auto* dice = BoardDice3D::find_active(tree())) {
        hide();
        co_await dice->roll_landed;
    } else {
        show();
        // A second value of 0 means a roll with one die, so the second sprite is neither shown nor
        // played.
        _die_b.set_visible(b > 0);
        _die_a.play_face(a);
        if (b > 0)
            _die_b.play_face(b);
        co_await _die_a.roll_finished; // both take as long
    }
    if (!roll.is_current())
        co_return;
    hide();
    service<GameEvents>().dice_revealed.emit(a, b);
}
