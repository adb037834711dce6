/*
 * Starts `WritingDesk` as a service of the given tree.
 */
#include "game/thread/open.h"
#include "engine/scene/tree.h"
#include "game/thread/writing_desk.h"

void open_thread(Tree& tree)
{
    tree.start_service<WritingDesk>();
}
