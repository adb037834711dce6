#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/dialogs/modal_base.h"

/// What can be done about a member of a group: looking at his page, giving him more or less to say, removing him.
class MemberActionsModal : public ModalBase {
public:
    MemberActionsModal();
    void open(const std::string& group_id, const GroupMember& member, const std::string& own_role, int member_count);

    Signal<> changed; ///< in the group

private:
    using Change = Task<CallResult> (MemberActionsModal::*)();
    void _open_profile();
    /// Asks first when there is a question.
    void _confirm(const char* question, const char* answer, Change change);
    void _ask(bool is_sure_wanted);
    Task<> _perform(Change change);
    Task<CallResult> _promote();
    Task<CallResult> _demote();
    Task<CallResult> _hand_over();
    Task<CallResult> _remove();

    std::string _group_id, _user_id, _name;
    Change _pending = nullptr;
    Column& _actions;
    Column& _confirmation;
    Label& _question;
    Label& _error;
};
