/*
 * Fills a selection list with the player's friends and keeps a line of text in step with the
 * number ticked. `offer` has to be called before there is anything to tick, and `ticked_ids` then
 * reads the selection straight from the list, so no second copy has to be kept up to date. A
 * separate function turns refused invitations into text.
 */
#include "game/community/groups/friend_picker.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/community/groups/group_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/widgets/kit/part.h"

FriendPicker::FriendPicker(const char* nobody_ticked, const char* no_friends)
    : _nobody_ticked(nobody_ticked),
      _selection(add_part<Label>(*this, "SelectionLabel", "", "Caption")),
      _no_friends(add_part<Label>(*this, "NoFriendsLabel", no_friends, "BodyS"))
{
    // `list` is a member with an initializer and is declared before the labels, so it was added
    // first. This moves the count above it.
    move_child(_selection, 0);
    for (Label* label : {&_selection, &_no_friends})
        label->set_wrap(true);
    list.selection_changed.connect(this, &FriendPicker::_count);
}

void FriendPicker::offer(const std::vector<std::string>& but_ids, int most)
{
    std::vector<PlayerSelectionList::Entry> entries;
    for (const FriendRecord& player : service<SocialManager>().get_friends())
        if (std::ranges::find(but_ids, player.id) == but_ids.end())
            entries.push_back({player.id, service<PlayerIdentity>().resolve_entry(player),
                service<PresenceManager>().get_presence(player.id)});
    // Also applies if the player has friends but each of them is in `but_ids`.
    _no_friends.set_visible(entries.empty());
    _selection.set_visible(!entries.empty());
    list.set_visible(!entries.empty());
    list.setup(std::move(entries), most);
}

std::vector<std::string> FriendPicker::ticked_ids() const
{
    std::vector<std::string> ids;
    for (const auto& ticked : list.get_selected())
        ids.push_back(ticked.id);
    return ids;
}

void FriendPicker::_count(int ticked)
{
    // 0 shows the text from the constructor, 1 gives "1 ami sélectionné" and 3 gives "3 amis
    // sélectionnés".
    _selection.set_text(
        ticked == 0 ? _nobody_ticked : tr(ticked == 1 ? "%d ami sélectionné" : "%d amis sélectionnés", ticked));
}

std::string rejections_text(const Json& rejected)
{
    // Reasons are not merged: two friends refused with "already_member" give "déjà membre, déjà
    // membre".
    std::vector<std::string> reasons;
    for (const Json& one : rejected)
        reasons.push_back(GroupManager::map_invite_rejection(text_in(one, "reason")));
    return fmt::format("{}", fmt::join(reasons, ", "));
}
