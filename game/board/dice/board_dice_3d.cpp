/*
 * Gives the node its name on construction and does nothing else.
 */
#include "game/board/dice/board_dice_3d.h"

BoardDice3D::BoardDice3D()
{
    set_name("BoardDice3D");
}
