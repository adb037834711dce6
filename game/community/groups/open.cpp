/*
 * Starts the group manager first, then registers the screens for groups.
 */
#include "game/community/groups/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/community/groups/group_info_screen.h"
#include "game/community/groups/group_manager.h"
#include "game/community/groups/groups_screen.h"

void open_groups(Tree& tree)
{
    auto& groups = tree.start_service<GroupManager>();
    // The same object also serves code that knows only the `PlayerGroups` interface.
    tree.provide_service<PlayerGroups>(groups);
    scenes::add<GroupsScreen>(GroupsScreen::SCENE, {.name = "Groupes"});
    scenes::add<GroupInfoScreen>(
        GroupInfoScreen::SCENE, {.name = "Groupe", .parameters = {&GroupInfoScreen::pending_group_id}});
}
