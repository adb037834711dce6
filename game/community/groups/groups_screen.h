/*
 * A page that renders the group manager's lists and follows their changes.
 */
#pragma once
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"

class CreateGroupModal;
class GroupOverview;

/// Lists the player's groups, and invitations to other groups.
class GroupsScreen : public ListPage, public GroupsDoor {
public:
    GroupsScreen();

private:
    void enter() override;
    void leave() override;
    void ready() override;
    Task<> _begin();
    void _render();
    void _create();

    GroupOverview& _groups;
    CreateGroupModal& _form;
    // Until the first synchronization returns, `_render` shows loading instead of an empty list.
    bool _is_loaded = false;
};
