/*
 * Replaces what a player, a club or a group shows to others with something neutral, and tells
 * those concerned the reason. `make_plain` tries its argument as a player, then as a club's tag,
 * then as a group's id, and the first match decides. Both public functions begin with
 * `_start_parts`, because the parts they ask for may not have been started yet.
 */
#include "server/safety/plain_names.h"
#include "engine/base/text.h"
#include "server/accounts/accounts.h"
#include "server/clubs/clubs.h"
#include "server/faces/pictures.h"
#include "server/friends/friends.h"
#include "server/groups/groups.h"
#include "server/notifications/notifications.h"
#include "server/safety/operator_commands.h"

/// Only starts what is needed, beside a running server: other modules could take this for a restart of the back end.
static void _start_parts(BackEnd& back_end)
{
    // Clubs stands for the four parts below: if it is there, none of them is started again.
    // Accounts and Notifications are used later too, but not started here.
    if (back_end.find<Clubs>())
        return;
    back_end.start<Pictures>(back_end);
    back_end.start<Friends>(back_end);
    back_end.start<Clubs>(back_end);
    back_end.start<Groups>(back_end);
}

static void _tell(
    BackEnd& back_end, const std::vector<std::string>& players, const std::string& subject, const std::string& reason)
{
    for (const std::string& id : players)
        back_end.part<Notifications>().send(
            id, {.code = NotificationCode::SYSTEM, .subject = subject, .content = {{"body", reason}}});
}

std::string owned_circles_as_text(BackEnd& back_end, const std::string& user_id)
{
    _start_parts(back_end);
    std::string text;
    // A mere member gets no line for the club; the owner's id has to match.
    if (const auto club = back_end.part<Clubs>().find(back_end.part<Clubs>().club_of(user_id));
        club && club->owner_id == user_id)
        text += fmt::format("club {}: {}\n", club->tag, club->name);
    const auto& groups = back_end.part<Groups>();
    for (const std::string& id : groups.groups_of(user_id))
        if (const auto group = groups.find(id); group->owner_id == user_id)
            text += fmt::format("group {}: {}\n", id, group->name);
    return text;
}

static std::string _make_player_plain(BackEnd& back_end, const std::string& id, const std::string& reason)
{
    // Taken before the change, as the result sentence needs the former name.
    const std::string name = full_name_of(back_end, id);
    // A copy, so that emptying its name below doesn't touch the account itself.
    KnownPlayer player = *back_end.part<Accounts>().find(id);
    // The order counts: the name is emptied first, so that `name()` then gives what a player
    // without a chosen name is called.
    const std::string chosen = std::exchange(player.display_name, ""), plain = player.name();
    // `rename` below stores the plain name as a chosen one. Comparing the two makes a second call
    // for the same player find nothing to reset.
    const bool has_name = !chosen.empty() && chosen != plain, has_picture = !player.avatar_url.empty();
    if (!has_name && !has_picture)
        return name + " has chosen neither a name nor a picture; nothing was reset.";
    back_end.part<Accounts>().rename(id, plain); // with an empty name, the player's game would keep the last one
    back_end.part<Pictures>().remove(id);
    // At least one of the two is true here. With a picture but no chosen name, for example, the
    // last text is taken.
    const char* subject = !has_picture ? "Ton nom a été retiré"
        : has_name                     ? "Ton nom et ta photo ont été retirés"
                                       : "Ta photo a été retirée";
    _tell(back_end, {id}, subject, reason);
    return fmt::format("{} is now called {} and has no picture.", name, back_end.part<Accounts>().find(id)->name());
}

std::optional<std::string> make_plain(BackEnd& back_end, const std::string& who, const std::string& reason)
{
    _start_parts(back_end);
    if (const std::string id = player_named(back_end, who); !id.empty())
        return _make_player_plain(back_end, id, reason);
    auto& clubs = back_end.part<Clubs>();
    // Tags are looked up in capitals, so "couz" finds the club COUZ, which is then called "Club
    // COUZ".
    if (auto club = clubs.find_by_tag(upper(who))) {
        const std::string name = std::exchange(club->name, "Club " + club->tag);
        club->motto = club->announcement = "";
        clubs.change(*club);
        _tell(back_end, clubs.members(club->id), "Le nom de ton club a été retiré", reason);
        return fmt::format("The club {} is now called {}.", name, club->name);
    }
    auto& groups = back_end.part<Groups>();
    if (const auto group = groups.find(who)) {
        // The group was looked up before this step for its former name; the sentence below looks
        // it up again for the new one.
        groups.make_plain(who);
        _tell(back_end, groups.members(who), "Le nom de ton groupe a été retiré", reason);
        return fmt::format("The group {} is now called {}.", group->name, groups.find(who)->name);
    }
    return {};
}
