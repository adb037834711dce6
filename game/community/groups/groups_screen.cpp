/*
 * Switches the groups page between four views: a demand for an account, loading, the lists, and an
 * empty page that offers to create a group. `ready` connects the manager's signals to `_render`
 * and starts `_begin`, which synchronizes the lists; each later update signal renders the page
 * again.
 */
#include "game/community/groups/groups_screen.h"
#include "engine/scene/tree.h"
#include "game/community/groups/create_group_modal.h"
#include "game/community/groups/group_manager.h"
#include "game/community/groups/group_overview.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/online/account_demand.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"

static constexpr char SUPPRESSION_KEY[] = "GROUPS";

GroupsScreen::GroupsScreen()
    : ListPage("Groupes"),
      _groups(list.add<GroupOverview>(add_part<ConfirmModal>(*this, "ConfirmModal"))),
      _form(add_part<CreateGroupModal>(*this, "CreateGroupModal"))
{
    _groups.create_pressed.connect(this, &GroupsScreen::_create);
    empty.action_pressed.connect(this, &GroupsScreen::_create);
}

void GroupsScreen::enter()
{
    service<NotificationManager>().push_suppression(SUPPRESSION_KEY);
}

void GroupsScreen::leave()
{
    service<NotificationManager>().pop_suppression(SUPPRESSION_KEY);
}

void GroupsScreen::ready()
{
    auto& manager = service<GroupManager>();
    manager.groups_updated.connect(this, &GroupsScreen::_render);
    manager.invitations_updated.connect(this, &GroupsScreen::_render);
    _begin();
}

Task<> GroupsScreen::_begin()
{
    // Renders before the wait, so that the page already shows something while the lists are
    // loading.
    _render();
    co_await service<GroupManager>().synchronize_async();
    _is_loaded = true;
    _render();
}

void GroupsScreen::_render()
{
    // Has to be tested first: a player without a full account gets the demand at once, not the
    // loading view.
    if (!service<GroupManager>().is_available())
        return show_empty(AccountDemand::words("Connectez-vous pour créer un groupe et rejoindre vos amis."));
    if (!_is_loaded)
        return show_loading();
    // `refresh` rebuilds the rows and also tells whether there are any.
    if (_groups.refresh())
        return show_list();
    show_empty("flag", "Aucun groupe", "Un groupe garde une conversation et une bande de joueurs au même endroit.",
        "Créer un groupe");
}

void GroupsScreen::_create()
{
    if (service<GroupManager>().is_available())
        _form.open();
    else
        AccountDemand::answer(empty);
}
