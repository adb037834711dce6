/*
 * Runs the dialog for inviting friends: `open` gives the picker the current members and the free
 * places, and `_invite` sends the ticked friends. Each opening starts a new generation, so a reply
 * that arrives after the dialog has been opened again doesn't touch what it shows then. If the
 * request fails or some invitations are refused, the dialog stays open to show why.
 */
#include "game/community/groups/invite_friends_modal.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/groups/friend_picker.h"
#include "game/community/groups/group_manager.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"

InviteFriendsModal::InviteFriendsModal()
    : _error(add_part<Label>(lay_out(420), "ErrorLabel", "", "BodyS")),
      _friends(content_box()->add<FriendPicker>(
          "Sélectionne les amis à inviter.", "Aucun autre ami à inviter. Ajoutes-en depuis « Social »."))
{
    hide();
    _error.set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));
    _friends.list.selection_changed.connect(this, [this](int ticked) { primary_button()->set_disabled(ticked == 0); });
    set_header("Inviter des amis");
    set_actions("Inviter");
    primary_pressed.connect(this, &InviteFriendsModal::_invite);
}

void InviteFriendsModal::open(const std::string& group_id, const std::vector<std::string>& member_ids, int free_places)
{
    _openings.begin();
    _group_id = group_id;
    // With 0 or fewer free places the group is full: the error is shown, the picker is hidden and
    // its limit is 0.
    set_optional_text(_error, free_places > 0 ? "" : GroupManager::map_error("group_full"));
    _friends.offer(member_ids, std::max(free_places, 0));
    _friends.set_visible(free_places > 0);
    show();
}

Task<> InviteFriendsModal::_invite()
{
    primary_button()->set_disabled(true);
    set_optional_text(_error, "");
    const auto opening = _openings.now();
    const GroupInvites sent = co_await service<GroupManager>().invite_async(_group_id, _friends.ticked_ids());
    // Emitted even if the dialog has been opened again since, because the invitations were sent
    // either way.
    if (sent.ok)
        invites_sent.emit();
    if (!opening.is_current())
        co_return; // the player has closed the dialog, and opened it again
    if (!sent.ok) {
        set_optional_text(_error, GroupManager::map_error(sent.error));
        // Lets the player try again with the same friends ticked.
        primary_button()->set_disabled(false);
        co_return;
    }
    if (sent.rejected.empty())
        co_return close();
    set_optional_text(_error,
        tr("%d invitation(s) envoyée(s). Non envoyées : %s", int(sent.invited.size()), rejections_text(sent.rejected)));
    _friends.list.clear_selection();
}
