/*
 * Offers the actions that the local player's role allows for one member, and carries them out.
 * Promoting and demoting start at once, while transfer and removal first store their method in
 * `_pending` and show a question. Each change runs through `_perform`, which blocks the buttons,
 * awaits the manager, and then either emits `changed` and closes the dialog or shows the error.
 * The generation begun by `open` keeps a late reply from altering a dialog that has been opened
 * again.
 */
#include "game/community/groups/member_actions_modal.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/groups/group_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/hasty_tap.h"

MemberActionsModal::MemberActionsModal()
    : _actions(lay_out(360).add<Column>(12)),
      _confirmation(add_part<Column>(*content_box(), "ConfirmBox", 12.f)),
      _question(add_part<Label>(_confirmation, "ConfirmLabel", "", "BodyM")),
      _error(add_part<Label>(*content_box(), "ErrorLabel", "", "BodyS"))
{
    hide();
    set_header("");
    expect_name_in_header();
    _question.set_wrap(true);
    // `_confirm` passes a text that is already translated and contains the member's name.
    _question.set_translated(false);
    _error.set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));

    const auto add = [this](const char* name, const char* text, const char* icon, const char* look, auto press) {
        auto& button = add_part<Button>(_actions, name, "", look);
        IconCatalog::decorate_button(button, text, icon, 24);
        button.pressed.connect(this, press);
    };
    add("ProfileButton", "Voir le profil", "profile", "CtaSecondary", [this] { _open_profile(); });
    add("PromoteButton", "Nommer admin", "emoji_crown", "CtaSecondary",
        [this] { _perform(&MemberActionsModal::_promote); });
    add("DemoteButton", "Retirer le rôle d'admin", "emoji_crown", "CtaSecondary",
        [this] { _perform(&MemberActionsModal::_demote); });
    add("TransferButton", "Transférer la propriété", "key", "CtaSecondary", [this] {
        _confirm("Transférer la propriété du groupe à %s ?\n\nVous redeviendrez simple membre, et cette action ne se "
                 "défait pas sans son accord.",
            "Transférer", &MemberActionsModal::_hand_over);
    });
    add("RemoveButton", "Retirer du groupe", "exit", "CtaDestructive",
        [this] { _confirm("Retirer %s de ce groupe ?", "Retirer", &MemberActionsModal::_remove); });

    add_part<Button>(_confirmation, "ConfirmButton", "", "CtaDestructive").pressed.connect(this, [this] {
        _perform(_pending);
    });
    add_part<Button>(_confirmation, "CancelButton", "Annuler", "CtaTertiary").pressed.connect(this, [this] {
        _show_confirmation(false);
    });
}

void MemberActionsModal::open(
    const std::string& group_id, const GroupMember& member, const std::string& own_role, int member_count)
{
    _openings.begin();
    // A request from an earlier opening returns without enabling the buttons again, so this has to
    // be done here.
    _set_busy(false);
    _group_id = group_id;
    _user_id = member.user_id;
    _name = service<PlayerIdentity>().resolve_entry(member.user_id, member.username, member.display_name);
    const bool is_other = _user_id != service<BackendTransport>().get_user_id();
    const bool is_owner = is_other && GroupManager::is_owner(own_role);
    const bool is_member = member.role == GroupManager::ROLE_MEMBER;
    const bool is_open_profile = is_other && is_open<ProfileDoor>();
    // Each condition includes `is_other`, so nothing is offered for the player's own entry.
    // Besides the profile, an owner gets demote, transfer and remove for an admin, whereas an
    // admin gets only remove, and only for a plain member.
    for (const auto& [name, is_offered] :
        {std::pair("ProfileButton", is_open_profile), {"PromoteButton", is_owner && is_member},
            {"DemoteButton", is_owner && member.role == GroupManager::ROLE_ADMIN},
            {"TransferButton", is_owner && member_count > 1},
            {"RemoveButton", is_owner || (is_other && is_member && GroupManager::can_manage_members(own_role))}})
        find<Button>(name)->set_visible(is_offered);
    set_header(_name);
    set_optional_text(_error, "");
    _show_confirmation(false);
    show();
}

void MemberActionsModal::_open_profile()
{
    ProfileDoor::pending_user_id = _user_id;
    ProfileDoor::pending_display_name = _name;
    service<NavStack>().push(std::string(ProfileDoor::SCENE));
}

void MemberActionsModal::_confirm(const char* question, const char* answer, Change change)
{
    _pending = change;
    _question.set_text(tr(question, _name));
    find<Button>("ConfirmButton")->set_text(answer);
    set_optional_text(_error, "");
    _show_confirmation(true);
    // The question takes the place of the actions, so a fast second tap could otherwise confirm it
    // unread.
    ignore_hasty_taps(*find<Button>("ConfirmButton"));
}

void MemberActionsModal::_show_confirmation(bool is_shown)
{
    _actions.set_visible(!is_shown);
    _confirmation.set_visible(is_shown);
    _clamp_panel();
}

void MemberActionsModal::_set_busy(bool is_busy)
{
    for (Button* button : all<Button>())
        button->set_disabled(is_busy);
}

Task<> MemberActionsModal::_perform(Change change)
{
    _set_busy(true);
    // Taken before the wait, so that it belongs to the opening in which the button was pressed.
    const auto opening = _openings.now();
    const CallResult done = co_await (this->*change)();
    // Emitted before the generation is checked, because the group has changed even if the dialog
    // has moved on.
    if (done.ok)
        changed.emit();
    if (!opening.is_current())
        co_return; // the dialog shows another member now
    _set_busy(false);
    if (done.ok)
        co_return dismiss();
    set_optional_text(_error, GroupManager::map_error(done.error));
    // Returns to the actions, with the error visible, so the player can choose again.
    _show_confirmation(false);
}

// This is no coroutine: the ids are copied into the parameters of the manager's call before
// `_perform` waits. Opening the dialog for another member meanwhile therefore can't redirect the
// change. The same holds for the three methods below.
Task<CallResult> MemberActionsModal::_promote()
{
    return service<GroupManager>().set_member_role_async(_group_id, _user_id, GroupManager::ROLE_ADMIN);
}

Task<CallResult> MemberActionsModal::_demote()
{
    return service<GroupManager>().set_member_role_async(_group_id, _user_id, GroupManager::ROLE_MEMBER);
}

Task<CallResult> MemberActionsModal::_hand_over()
{
    return service<GroupManager>().transfer_ownership_async(_group_id, _user_id);
}

Task<CallResult> MemberActionsModal::_remove()
{
    return service<GroupManager>().remove_member_async(_group_id, _user_id);
}
