#pragma once
#include "engine/base/flow.h"
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/dialogs/modal_base.h"

/// Actions for a member of a group: opening their profile, changing their role, and removing them.
class MemberActionsModal : public ModalBase {
public:
    MemberActionsModal();
    /// `own_role` is the role of the local player, which decides what they may do.
    void open(const std::string& group_id, const GroupMember& member, const std::string& own_role, int member_count);

    Signal<> changed; ///< the group has changed

private:
    using Change = Task<CallResult> (MemberActionsModal::*)();
    void _open_profile();
    /// Asks the player to confirm the change. `answer` is the text of the button that does so.
    void _confirm(const char* question, const char* answer, Change change);
    /// Shows either the question or the actions.
    void _show_confirmation(bool is_shown);
    void _set_busy(bool is_busy);
    Task<> _perform(Change change);
    Task<CallResult> _promote();
    Task<CallResult> _demote();
    Task<CallResult> _hand_over();
    Task<CallResult> _remove();

    Generation _openings;
    std::string _group_id, _user_id, _name;
    Change _pending = nullptr; ///< waits for the player's confirmation
    Column& _actions;
    Column& _confirmation;
    Label& _question;
    Label& _error;
};
