#include "game/community/groups/group_row.h"
#include "engine/base/translation.h"
#include "engine/ui/widgets/label.h"
#include "game/shared/identity/group_rules.h"

std::string GroupRow::name_of(const std::string& group_name)
{
    return group_name.empty() ? tr("Groupe") : group_name;
}

static std::string _preview(const GroupSummary& group)
{
    if (group.last_message_preview.empty())
        return tr("Aucun message — lancez la conversation !");
    return group.last_message_sender_name.empty()
        ? group.last_message_preview
        : tr("%s : %s", group.last_message_sender_name, group.last_message_preview);
}

GroupRow::GroupRow(const GroupSummary& group)
    : ListRow(name_of(group.name), _preview(group),
          group.member_count > 0 ? tr("%d membre%s", group.member_count, group.member_count > 1 ? "s" : "") : "")
{
    title_label().set_translated(false);
    set_icon_name(group.avatar.empty() ? GroupRules::DEFAULT_AVATAR : group.avatar);
    set_unread(group.unread_count > 0);
    set_badge(std::max(0, group.unread_count));
}

GroupInvitationRow::GroupInvitationRow(const GroupInvitation& invitation)
    : PaperRow(GroupRow::name_of(invitation.group_name), "Invitation reçue")
{
    title_label().set_translated(false);
    set_icon_name(GroupRules::DEFAULT_AVATAR);
    set_unread(true);
}
