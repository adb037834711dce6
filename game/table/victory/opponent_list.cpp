/*
 * Shows a row for each opponent, with the actions that are possible for them. The row's
 * constructor decides this from the user id, the services that exist and the doors that are open.
 * A friend request runs while the row stays in place; writing a message or opening the profile
 * leaves the match through `_leave_by`.
 */
#include "game/table/victory/opponent_list.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/ludo/match/match_people.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/feedback/ordinal.h"

namespace {

class OpponentRow : public ListRow {
public:
    OpponentRow(const MatchOpponent& opponent, int place);

private:
    Task<> _on_add_friend_pressed();
    template <class Door> void _leave_by();

    const std::string _user_id;
    std::string _name;
    IconButton& _add = row().add<IconButton>("ic_add");
    IconButton& _message = row().add<IconButton>("ic_message");
};

}

OpponentRow::OpponentRow(const MatchOpponent& opponent, int place) : _user_id(opponent.user_id), _name(opponent.name)
{
    // The seat's name is only a fallback. For opponents with a user id, the name from
    // `MatchPeople` replaces either one if that service exists.
    if (_name.empty())
        _name = PlayerPalette::shared().player_name(opponent.seat);
    if (const auto* people = find_service<MatchPeople>(); people && !_user_id.empty())
        _name = people->name_of_user(_user_id);
    set_player(_name, _user_id);
    set_seat_id(opponent.seat);
    set_subtitle(place > 0 ? tr("%s place", ordinal(place)) : "A participé");

    // Computer players have no user id, so both pointers stay null and both buttons are hidden,
    // just as without the services.
    const auto* friends = _user_id.empty() ? nullptr : find_service<OpponentFriends>();
    const auto* messages = _user_id.empty() ? nullptr : find_service<OpponentMessages>();
    const std::string obstacle = friends ? friends->why_not(_user_id) : "";
    _add.set_tooltip(obstacle.empty() ? "Ajouter en ami" : obstacle);
    _add.set_visible(friends);
    // An opponent who can't be asked keeps a visible but disabled button, whose tooltip gives the
    // reason.
    _add.set_disabled(!obstacle.empty());
    _add.pressed.connect(this, &OpponentRow::_on_add_friend_pressed);
    _message.set_tooltip("Écrire un message");
    _message.set_visible(messages && is_open<DmChatDoor>() && messages->can_message(_user_id));
    _message.pressed.connect(this, &OpponentRow::_leave_by<DmChatDoor>);
    if (!_user_id.empty() && is_open<ProfileDoor>())
        pressed.connect(this, &OpponentRow::_leave_by<ProfileDoor>);
    else
        make_inert();
}

Task<> OpponentRow::_on_add_friend_pressed()
{
    // Disabled before the first wait, so that a second press can't send another request meanwhile.
    _add.set_disabled(true);
    const auto request = service<OpponentFriends>().add(_user_id);
    // The result is only read if `ended` yields true.
    const bool was_sent = co_await ended(request) && request.result();
    // After a failure the button works again; after a success it stays disabled.
    _add.set_disabled(was_sent);
    auto* notices = find_service<Notices>();
    if (notices && was_sent)
        notices->notify_local(tr("Demande envoyée à %s", _name), "", "LOCAL");
    else if (notices)
        notices->notify_local("Demande impossible — réessaie", "", "ERROR");
}

/// Leaves the match and opens a screen about the opponent.
template <class Door> void OpponentRow::_leave_by()
{
    // The door's fields are static and outlast this row. They are filled before the scene changes,
    // so that the next screen can read them.
    Door::pending_user_id = _user_id;
    Door::pending_display_name = _name;
    if (auto* company = find_service<MatchCompany>())
        company->leave_match();
    service<NavStack>().reset(std::string(Door::SCENE), {std::string(NavStack::MAIN_MENU_SCENE)});
}

// ---------------------------------------------------------------------------------------------------------------------

OpponentList::OpponentList() : Column(4)
{
    set_name("OpponentList");
}

void OpponentList::build(const VictoryResult& result, const std::vector<MatchOpponent>& opponents)
{
    free_children();
    // Rows keep the order of `opponents`; places don't sort them.
    for (const MatchOpponent& opponent : opponents)
        add<OpponentRow>(opponent, result.place_of(opponent.seat));
    set_visible(!opponents.empty());
}
