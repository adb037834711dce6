/*
 * Shows one group and lets the player rename it, add members, act on them, leave or delete it. The
 * data flows one way: `_load` fetches the details into `_group`, and `_render` rebuilds the page
 * from them. Changes arrive through `groups_updated`, where `_follow` compares the group manager's
 * summary with `_group` and loads again if they differ. The role in `_group` decides which
 * controls appear. When the group is gone, `_show_gone` empties the page and leaves just the way
 * back to the list of groups.
 */
#include "game/community/groups/group_info_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/community/groups/group_manager.h"
#include "game/community/groups/group_row.h"
#include "game/community/groups/invite_friends_modal.h"
#include "game/community/groups/member_actions_modal.h"
#include "game/community/groups/rename_group_modal.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/kit/tray.h"

static GroupManager& _groups()
{
    return service<GroupManager>();
}

// The initializers build the page itself. They run in the order in which the header declares the
// members, so changing that order there would also change the order of the sections.
GroupInfoScreen::GroupInfoScreen()
    : ListPage("Groupe"),
      _identity(list.add<Section>("Identité").add<Tray>().add<ListRow>()),
      _member_section(list.add<Section>("")),
      _members(_member_section.add<Tray>()),
      _more(_member_section.add<DashedRow>("Ajouter des membres")),
      _removal(list.add<Section>("Réglages")
              .add<Tray>()
              .add<ListRow>("Supprimer le groupe", "Définitif, pour tous les membres")),
      _status(add_part<Label>(deck, "StatusLabel", "", "BodyS")),
      _question(add_part<ConfirmModal>(*this, "ConfirmModal")),
      _invitations(add_part<InviteFriendsModal>(*this, "InviteFriendsModal")),
      _member_actions(add_part<MemberActionsModal>(*this, "MemberActionsModal")),
      _new_name(add_part<RenameGroupModal>(*this, "RenameGroupModal"))
{
    _removal.set_icon_name("trash");
    _status.set_wrap(true);
    _status.set_text_align(HorizontalAlign::CENTER);
    auto& leave = add_part<Button>(list, "LeaveButton", "Quitter le groupe", "CtaTertiary");
    leave.set_minimum_size({0, ListRow::TOUCH});
    leave.pressed.connect(this, &GroupInfoScreen::_leave);
    _identity.pressed.connect(this, &GroupInfoScreen::_rename);
    _more.pressed.connect(this, &GroupInfoScreen::_add_members);
    _removal.pressed.connect(this, &GroupInfoScreen::_delete);
    // Sent invitations and changes to a member need not alter what `_follow` compares, so these
    // two signals load the details directly.
    _invitations.invites_sent.connect(this, &GroupInfoScreen::_load);
    _member_actions.changed.connect(this, &GroupInfoScreen::_load);
    empty.action_pressed.connect(this, &GroupInfoScreen::_go_to_groups);
}

void GroupInfoScreen::ready()
{
    // The id has to be in `pending_group_id` before this page becomes ready. From here on the page
    // uses its own copy.
    _group.group_id = pending_group_id;
    _groups().groups_updated.connect(this, &GroupInfoScreen::_follow);
    show_loading();
    _load();
}

/// If the request fails, the known data is kept, unless the player is no longer in the group.
Task<> GroupInfoScreen::_load()
{
    if (_group.group_id.empty()) {
        _tell("Groupe introuvable.");
        co_return _render();
    }
    // Several signals can start a load while another is waiting. Each load takes its own mark, and
    // a reply whose mark is no longer current is dropped, so an older reply can't overwrite newer
    // details.
    const auto load = _loads.begin();
    GroupDetails group = co_await _groups().fetch_details_async(_group.group_id);
    if (!load.is_current())
        co_return;
    if (group.error == "not_a_member" || group.error == "group_not_found")
        co_return _show_gone(GroupManager::map_error(group.error));
    // A success also clears the message left by an earlier failure.
    _tell(group.ok ? "" : GroupManager::map_error(group.error));
    if (group.ok)
        _group = std::move(group);
    // Needed after a failure too: `_render` ends with `show_list`, which replaces the loading
    // display from `ready`.
    _render();
}

/// Reloads the group if its name, its number of members or the player's role has changed.
void GroupInfoScreen::_follow()
{
    // `get_group` returns an empty summary for a group that is no longer in the list. That differs
    // from the loaded details, so the page asks the back end, whose error code then leads to
    // `_show_gone`.
    const GroupSummary summary = _groups().get_group(_group.group_id);
    if (summary.name != _group.name || summary.role != _group.role || summary.member_count != _group.member_count)
        _load();
}

void GroupInfoScreen::_show_gone(const std::string& reason)
{
    // Now the same as in the list of groups. If the player returns to the group, the two differ and `_follow` reloads.
    const std::string id = std::move(_group.group_id);
    // Clears the name, role and number of members together, but keeps the id, which `_follow` and
    // `_load` need to recognise the group if it comes back.
    _group = {};
    _group.group_id = id;
    _tell("");
    bar.set_subtitle("");
    // An open dialog would still offer actions on the group that is gone.
    for (ModalBase* dialog : all<ModalBase>())
        if (dialog->is_visible())
            dialog->dismiss();
    // The button "Mes groupes" arrives as `empty.action_pressed`, which the constructor has
    // connected to `_go_to_groups`.
    show_empty("flag", reason, "", "Mes groupes");
}

bool GroupInfoScreen::_may_invite() const
{
    // The right to invite also stands for the right to rename the group and to act on plain
    // members.
    return GroupManager::can_invite(_group.role);
}

bool GroupInfoScreen::_is_owner() const
{
    return GroupManager::is_owner(_group.role);
}

void GroupInfoScreen::_tell(const std::string& text)
{
    _status.set_text(text);
    // The label is the reason for showing the deck, so an empty text hides the deck as a whole.
    deck.set_visible(!text.empty());
}

// ---------------------------------------------------------------------------------------------------------------------
// Content

void GroupInfoScreen::_render()
{
    const std::string name = GroupRow::name_of(_group.name);
    bar.set_title(name);
    // The number is 0 until details have been loaded. The subtitle then stays empty instead of
    // claiming a group of 0 members.
    bar.set_subtitle(
        _group.member_count > 0 ? tr("%d / %d membres", _group.member_count, GroupManager::MAX_GROUP_MEMBERS) : "");
    _identity.set_row(name, _group.description.empty() ? tr("Aucune description") : _group.description);
    for (Label* own :
        {bar.find<Label>("TitleLabel"), _identity.find<Label>("TitleLabel"), _identity.find<Label>("SubtitleLabel")})
        own->set_translated(false); // written by the members
    _identity.set_tag(_may_invite() ? "Renommer" : ""); // phones would hide a meta text
    _identity.set_icon_name(_group.avatar.empty() ? GroupManager::DEFAULT_AVATAR : _group.avatar);
    // For a player without the right to rename, the row must react neither to touch nor to
    // keyboard focus, or a press would still reach `_rename`.
    _identity.set_pointer_mode(_may_invite() ? PointerMode::STOP : PointerMode::IGNORE);
    _identity.set_focus_mode(_may_invite() ? FocusMode::ALL : FocusMode::NONE);
    _show_members();
    // Hidden when the group is full, so `_add_members` isn't offered with no places left to fill.
    _more.set_visible(_may_invite() && _group.member_count < GroupManager::MAX_GROUP_MEMBERS);
    // Hides the section around the row, as its caption would otherwise stand above nothing.
    _removal.above<Section>()->set_visible(_is_owner());
    show_list();
}

void GroupInfoScreen::_show_members()
{
    _member_section.set_caption(tr("Membres (%d)", int(_group.members.size())));
    // The rows are built anew on each call, so nothing may keep a reference to a row from one
    // rendering to the next.
    _members.free_children();
    for (const GroupMember& member : _group.members) {
        const std::string name =
            service<PlayerIdentity>().resolve_entry(member.user_id, member.username, member.display_name);
        const bool is_me = member.user_id == service<BackendTransport>().get_user_id();
        auto& row = _members.add<ListRow>();
        row.set_player(is_me ? name + tr("  (vous)") : name, member.user_id);
        // The avatar gets the plain name, without the "(vous)" that the row may show.
        row.avatar().set_identity(name);
        // Plain members get no tag.
        if (GroupManager::can_invite(member.role))
            row.set_tag(GroupManager::is_owner(member.role) ? "PROPRIÉTAIRE" : "ADMIN");
        if (is_me) {
            // The player's own row opens neither a profile nor a menu. Leaving the group has its
            // own button below.
            row.make_inert();
            continue;
        }
        // The owner can act on everyone else, an admin just on plain members. An admin thus sees
        // the menu beside a ROLE_MEMBER but not beside another admin or the owner.
        const bool can_act = _is_owner() || (_may_invite() && member.role == GroupManager::ROLE_MEMBER);
        row.set_show_overflow(can_act);
        // `member` is captured as a copy because a later load replaces `_group.members`. The role
        // and the number of members are read from `_group` at the time of the press, so they are
        // the latest known.
        row.overflow_pressed.connect(
            this, [this, member] { _member_actions.open(_group.group_id, member, _group.role, _group.member_count); });
        row.pressed.connect(this, [id = member.user_id, name] {
            // Both values must be set before the push, since the scene takes no arguments here.
            ProfileDoor::pending_user_id = id;
            ProfileDoor::pending_display_name = name;
            service<NavStack>().push(std::string(ProfileDoor::SCENE));
        });
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions

void GroupInfoScreen::_add_members()
{
    // Those already in the group, the player included, are passed on as ids to leave out.
    std::vector<std::string> ids;
    for (const GroupMember& member : _group.members)
        ids.push_back(member.user_id);
    _invitations.open(_group.group_id, ids, GroupManager::MAX_GROUP_MEMBERS - _group.member_count);
}

Task<> GroupInfoScreen::_rename()
{
    std::string name = co_await _new_name.ask(_group.name);
    // An empty name or the unchanged one ends the loop without a request. After an error the
    // dialog stays open with the message, and the next answer is tried in the same way.
    while (!name.empty() && name != _group.name) {
        // No load is needed after a success: `update_group_async` refreshes the list of groups,
        // and `_follow` then notices the new name.
        const CallResult renamed = co_await _groups().update_group_async(_group.group_id, name);
        if (renamed.ok || is_queued_for_deletion()) // the player may have left the screen while the dialog was closing
            co_return;
        _new_name.show_error(GroupManager::map_error(renamed.error));
        name = co_await _new_name.answered;
    }
}

Task<> GroupInfoScreen::_leave()
{
    // An owner of a group of 2 is told to transfer it first. An owner who is alone, with a count
    // of 1, may leave but is warned that this deletes the group.
    const bool is_last = _group.member_count <= 1;
    if (_is_owner() && !is_last) {
        co_await _question.ask("Transférez d'abord la propriété",
            "Vous êtes propriétaire de ce groupe. Choisissez un membre, touchez le menu de sa ligne puis « Transférer "
            "la "
            "propriété » — vous pourrez partir ensuite.",
            "Compris", "");
        co_return;
    }
    const auto answer = co_await _question.ask(tr("Quitter « %s » ?", GroupRow::name_of(_group.name)),
        _is_owner() ? "Vous êtes le dernier membre : quitter ce groupe le SUPPRIMERA définitivement."
                    : "Vous ne verrez plus la conversation et il faudra une nouvelle invitation pour revenir.",
        "Quitter", "Rester", true);
    // Whatever the answer is, if it isn't a confirmation, nothing is sent.
    if (answer != ConfirmModal::CONFIRMED)
        co_return;
    const GroupLeft left = co_await _groups().leave_group_async(_group.group_id);
    left.ok ? _go_to_groups() : _tell(GroupManager::map_error(left.error));
}

Task<> GroupInfoScreen::_delete()
{
    const auto answer = co_await _question.ask(tr("Supprimer « %s » ?", GroupRow::name_of(_group.name)),
        "Le groupe et toute sa conversation disparaissent, pour tous les membres. Cette action est irréversible.",
        "Supprimer", "Annuler", true);
    if (answer != ConfirmModal::CONFIRMED)
        co_return;
    const CallResult deleted = co_await _groups().delete_group_async(_group.group_id);
    // After a failure the page stays as it is and shows the reason, so the player can try again.
    deleted.ok ? _go_to_groups() : _tell(GroupManager::map_error(deleted.error));
}

void GroupInfoScreen::_go_to_groups()
{
    // Resets the stack instead of pushing onto it, so that going back doesn't lead to the page of
    // a group that was left or deleted.
    service<NavStack>().reset(std::string(GroupsDoor::SCENE), {std::string(SocialHubDoor::SCENE)});
}
