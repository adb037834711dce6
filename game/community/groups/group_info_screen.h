#pragma once
#include "engine/base/flow.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"
#include "game/interface/widgets/kit/list_row.h"

class ConfirmModal;
class InviteFriendsModal;
class MemberActionsModal;
class RenameGroupModal;
class Section;
class Tray;

/// The page of a group: its name, its members, and what the player can do there.
class GroupInfoScreen : public ListPage, public GroupInfoDoor {
public:
    GroupInfoScreen();

private:
    void ready() override;
    Task<> _load();
    void _follow();
    /// Shows why there is nothing left to see: the player was removed, or the group deleted.
    void _show_gone(const std::string& reason);
    void _render();
    void _show_members();
    void _tell(const std::string& text);

    void _add_members();
    Task<> _rename();
    Task<> _leave();
    Task<> _delete();
    void _go_to_groups();
    bool _may_invite() const;
    bool _is_owner() const;

    GroupDetails _group;
    Generation _loads;
    ListRow& _identity;
    Section& _member_section;
    Tray& _members;
    DashedRow& _more;
    ListRow& _removal;
    Label& _status;
    ConfirmModal& _question;
    InviteFriendsModal& _invitations;
    MemberActionsModal& _member_actions;
    RenameGroupModal& _new_name;
};
