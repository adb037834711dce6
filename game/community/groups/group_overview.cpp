/*
 * Builds the content of the groups page from the group manager's lists: a section of invitations,
 * a section of the player's own groups and a row for creating a group. Nothing here listens to the
 * manager, so `refresh` must be called after each change. A press on a group opens its chat, while
 * a press on an invitation asks a question whose answer goes to the manager.
 */
#include "game/community/groups/group_overview.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "game/community/groups/group_manager.h"
#include "game/community/groups/group_row.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/shared/identity/group_rules.h"

namespace {

/// Shows the last message of a group, and how many are unread.
class OwnGroupRow : public ListRow {
public:
    explicit OwnGroupRow(const GroupSummary& group);
};

class InvitationRow : public PaperRow {
public:
    explicit InvitationRow(const GroupInvitation& invitation);
};

}

// A `member_count` of 0 leaves the third text empty, 1 gives "1 membre" and 5 gives "5 membres".
OwnGroupRow::OwnGroupRow(const GroupSummary& group)
    : ListRow(GroupRow::name_of(group.name), GroupRow::preview_of(group, "Aucun message — lancez la conversation !"),
          group.member_count > 0 ? tr("%d membre%s", group.member_count, group.member_count > 1 ? "s" : "") : "")
{
    // Group names are written by players, so they must not be translated; `name_of` has already
    // translated its fallback.
    title_label().set_translated(false);
    set_icon_name(group.avatar.empty() ? GroupRules::DEFAULT_AVATAR : group.avatar);
    set_unread(group.unread_count > 0);
    set_badge(std::max(0, group.unread_count));
}

InvitationRow::InvitationRow(const GroupInvitation& invitation)
    : PaperRow(GroupRow::name_of(invitation.group_name), "Invitation reçue")
{
    title_label().set_translated(false);
    set_icon_name(GroupRules::DEFAULT_AVATAR);
    set_unread(true);
}

// ---------------------------------------------------------------------------------------------------------------------

GroupOverview::GroupOverview(ConfirmModal& question)
    : Column(20),
      _question(question),
      _invitations(_invitation_section.add<LongList>([this](int index) {
          // Rows are built by index from `_invited`, so that copy has to match the count given to
          // `reset`.
          const GroupInvitation& invitation = _invited[std::size_t(index)];
          auto row = std::make_unique<InvitationRow>(invitation);
          // The id and name are captured by value, since the next `refresh` replaces the
          // invitation they come from.
          row->pressed.connect(this,
              [this, id = invitation.group_id, name = GroupRow::name_of(invitation.group_name)] { _answer(id, name); });
          return row;
      }))
{
    // The sections are added by member initializers, which run before this body, so this row is
    // added after both.
    add<DashedRow>("Créer un groupe").pressed.connect(this, [this] { create_pressed.emit(); });
}

bool GroupOverview::refresh()
{
    const auto& manager = service<GroupManager>();
    _invited = manager.get_invitations();
    _invitations.reset(int(_invited.size()));
    _invitation_section.set_caption(tr("Invitations (%d)", _invited.size()));
    _invitation_section.set_visible(!_invited.empty());
    _groups.free_children();
    for (const GroupSummary& group : manager.get_my_groups())
        _groups.add<OwnGroupRow>(group).pressed.connect(this, [id = group.group_id] {
            GroupChatDoor::pending_group_id = id;
            service<NavStack>().push(std::string(GroupChatDoor::SCENE));
        });
    _group_section.set_caption(tr("Mes groupes (%d)", manager.get_my_groups().size()));
    _group_section.set_visible(!manager.get_my_groups().empty());
    return !_invited.empty() || !manager.get_my_groups().empty();
}

Task<> GroupOverview::_answer(std::string group_id, std::string group_name)
{
    const auto answer = co_await _question.ask(
        group_name, tr("Vous êtes invité à rejoindre « %s ».", group_name), "Rejoindre", "Refuser");
    // Dismissing the question sends nothing, so the invitation stays; any other answer but a
    // confirmation refuses it.
    if (answer != ConfirmModal::DISMISSED)
        co_await service<GroupManager>().respond_invitation_async(group_id, answer == ConfirmModal::CONFIRMED);
}
