/*
 * Starts GroupManager as a service of the tree.
 */
#include "game/groups/open.h"
#include "engine/scene/tree.h"
#include "game/groups/group_manager.h"

void open_groups(Tree& tree)
{
    tree.start_service<GroupManager>();
}
