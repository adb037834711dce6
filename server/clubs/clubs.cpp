/*
 * Stores clubs, their members and the requests to join them, and notifies the players concerned.
 * Most changes write to the database first, then refresh the prestige, tell the members and emit
 * `members_changed`, through which other parts follow the size of a club. The chief is whoever
 * `owner_id` names, while lieutenants are marked in their member row; `role_of` combines both. A
 * club ends through `_end`, whether it is removed, its last member leaves or the last account is
 * deleted. Permissions aren't checked here, so callers have to do it.
 */
#include "server/clubs/clubs.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "server/accounts/accounts.h"
#include "server/notifications/notifications.h"
#include "server/standings/ranking.h"

// `user_id` is unique among the members, so a player is in one club at most, yet SQL allows
// several rows with NULL for deleted users. As the primary key of the requests, it also limits a
// player to one request at a time.
Clubs::Clubs(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // The row of a member whose account is deleted stays, without the user, so that the club can react.
    _database.lay_out("clubs",
        {R"(
        CREATE TABLE clubs (
            id TEXT PRIMARY KEY,
            tag TEXT NOT NULL UNIQUE,
            name TEXT NOT NULL,
            searched_name TEXT NOT NULL,
            motto TEXT NOT NULL,
            announcement TEXT NOT NULL,
            emblem TEXT NOT NULL,
            mode TEXT NOT NULL,
            owner_id TEXT NOT NULL,
            points BIGINT NOT NULL DEFAULT 0,
            prestige BIGINT NOT NULL DEFAULT 0);
        CREATE INDEX clubs_by_points ON clubs (points, id);
        CREATE INDEX clubs_by_prestige ON clubs (prestige, id);
        CREATE TABLE club_members (
            user_id TEXT UNIQUE REFERENCES users (id) ON DELETE SET NULL,
            club_id TEXT NOT NULL REFERENCES clubs (id) ON DELETE CASCADE,
            is_admin BIGINT NOT NULL DEFAULT 0,
            since_ms BIGINT NOT NULL);
        CREATE INDEX members_of_club ON club_members (club_id);
        CREATE TABLE club_requests (
            user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
            club_id TEXT NOT NULL REFERENCES clubs (id) ON DELETE CASCADE,
            code TEXT NOT NULL,
            device TEXT NOT NULL,
            created_at_ms BIGINT NOT NULL);
        CREATE INDEX requests_to_club ON club_requests (club_id);)",
            "UPDATE clubs SET searched_name = replace(replace(searched_name, 'œ', 'oe'), 'æ', 'ae');"});
    // The id isn't needed: the deletion has already set `user_id` to NULL in the member row, and
    // `_forget_deleted` searches for such rows.
    back_end.part<Accounts>().deleted.connect([this](const std::string&) { _forget_deleted(); });
}

// ---------------------------------------------------------------------------------------------------------------------
// Clubs

template <class... Values> std::vector<Clubs::Club> Clubs::_all(const std::string& rest, const Values&... values) const
{
    // `rest` becomes part of the SQL text, so it may hold only text written in this program;
    // values from players go through $1, $2 and so on. The order of columns has to match both the
    // types listed here and the fields of `Club`. An emblem that can't be parsed reaches
    // `sanitize` as null.
    std::vector<Club> clubs;
    for (auto& [id, tag, name, motto, announcement, mode, owner_id, emblem, points, prestige] :
        _database.all<std::string, std::string, std::string, std::string, std::string, std::string, std::string,
            std::string, std::int64_t, int>(
            "SELECT id, tag, name, motto, announcement, mode, owner_id, emblem, points, prestige FROM clubs " + rest,
            values...))
        clubs.push_back(
            {std::move(id), std::move(tag), std::move(name), std::move(motto), std::move(announcement), std::move(mode),
                std::move(owner_id), ClubEmblem::sanitize(parse_json(emblem).value_or(nullptr)), points, prestige});
    return clubs;
}

std::optional<Clubs::Club> Clubs::_find_by(const char* column, const std::string& value) const
{
    // `column` is put into the SQL text as it is and must be a fixed name. Only the first match is
    // returned, so the column should be unique.
    auto found = _all(fmt::format("WHERE {} = $1", column), value);
    return found.empty() ? std::nullopt : std::optional(std::move(found[0]));
}

std::vector<Clubs::Club> Clubs::search(const std::string& query, bool only_joinable, int most) const
{
    std::string name = folded(query);
    // Both are wildcards of LIKE, and would match signs the user didn't mean: "a_b" is searched as
    // "ab".
    std::erase_if(name, [](char sign) { return sign == '%' || sign == '_'; }); // no name contains these characters
    const std::string may_enter = only_joinable
        ? fmt::format("mode <> 'closed' AND (SELECT COUNT(*) FROM club_members WHERE club_id = clubs.id) < {}",
              ClubRules::MAX_MEMBERS)
        : "TRUE";
    // A club with exactly this tag comes first, however few points it has. The second query leaves
    // it out, so it isn't listed twice, and its place is taken off the limit: with `most` 20 and
    // one hit, 19 names may follow. An empty query becomes "%%", which fits any name, so the clubs
    // with the most points are returned.
    auto found = _all("WHERE tag = $1 AND " + may_enter, upper(name));
    for (Club& club :
        _all("WHERE searched_name LIKE $1 AND tag <> $2 AND " + may_enter + " ORDER BY points DESC, id DESC LIMIT $3",
            "%" + name + "%", upper(name), most - int(found.size())))
        found.push_back(std::move(club));
    return found;
}

std::vector<Clubs::Club> Clubs::strongest(int most) const
{
    return _all("WHERE prestige > 0 ORDER BY prestige DESC, id DESC LIMIT $1", most);
}

int Clubs::prestige_rank(const Club& club) const
{
    // Counts only clubs with more prestige, so equals share a rank: 900, 800, 800 and 700 give 1,
    // 2, 2 and 4.
    return 1 + _database.first<int>("SELECT COUNT(*) FROM clubs WHERE prestige > $1", club.prestige).value_or(0);
}

std::string Clubs::create(const Club& club)
{
    const std::string id = secrets::make_id();
    _database.run("INSERT INTO clubs (id, tag, name, searched_name, motto, announcement, emblem, mode, owner_id) "
                  "VALUES ($1, $2, $3, $4, $5, $6, $7, $8, $9)",
        id, club.tag, club.name, folded(club.name), club.motto, club.announcement, to_text(club.emblem.to_json()),
        club.mode, club.owner_id);
    // The member row refers to the club, so the club must be inserted before. The founder joins
    // like anybody else and is the chief only through `owner_id`; as the sole member and the one
    // who acts, they get no message.
    join(id, club.owner_id);
    return id;
}

void Clubs::change(const Club& club)
{
    // `searched_name` has to change along with `name`, or the search would still find the old one.
    // Tag, owner, points and prestige are left as they are, whatever `club` says.
    _database.run("UPDATE clubs SET name = $1, searched_name = $2, motto = $3, announcement = $4, emblem = $5, "
                  "mode = $6 WHERE id = $7",
        club.name, folded(club.name), club.motto, club.announcement, to_text(club.emblem.to_json()), club.mode,
        club.id);
}

void Clubs::remove(const std::string& club_id)
{
    const auto club = find(club_id);
    // Has to come before `_end`, which deletes the member rows that tell whom to notify. The chief
    // is passed as the actor and so isn't told.
    _tell_members(*club, "Le club « " + club->name + " » n'existe plus", club->owner_id);
    _end(club_id);
}

void Clubs::_end(const std::string& club_id)
{
    // The club and the waiting players are read first, because deleting the club also deletes its
    // requests. The messages after that use these copies.
    const auto club = find(club_id);
    const auto waiting = requests_to(club_id);
    _database.run("DELETE FROM clubs WHERE id = $1", club_id);
    _back_end.part<Messages>().forget_circle(club_id);
    for (const std::string& user_id : waiting)
        tell(user_id, *club, "Le club « " + club->name + " » n'existe plus", "");
}

void Clubs::add_points(const std::string& club_id, int points)
{
    _database.run("UPDATE clubs SET points = points + $1 WHERE id = $2", points, club_id);
}

void Clubs::update_prestige(const std::string& club_id)
{
    constexpr std::size_t BEST = 5; // a club with fewer ranked members can't rise as high
    int sum = 0;
    const auto ranked = _back_end.part<Ranking>().among(members(club_id));
    // Takes the first five, so `among` has to list the best first. The sum is always divided by 5:
    // three ranked members with 1500, 1400 and 1300 give 4200 / 5 = 840.
    for (std::size_t i = 0; i < std::min(BEST, ranked.size()); i++)
        sum += ranked[i].rating;
    _database.run("UPDATE clubs SET prestige = $1 WHERE id = $2", sum / int(BEST), club_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Members

std::string_view Clubs::name_of(Role role)
{
    // Indexed by the value of the role, so the order must be that of the enum, from no role up to
    // chief. Comparisons such as `role >= ADMIN` need the same order.
    static constexpr std::string_view NAMES[] = {
        "", ClubRules::ROLE_MEMBER, ClubRules::ROLE_ADMIN, ClubRules::ROLE_OWNER};
    return NAMES[role];
}

std::string Clubs::club_of(const std::string& user_id) const
{
    return _database.first<std::string>("SELECT club_id FROM club_members WHERE user_id = $1", user_id).value_or("");
}

Clubs::Role Clubs::role_of(const std::string& user_id, const std::string& club_id) const
{
    const auto is_admin =
        _database.first<int>("SELECT is_admin FROM club_members WHERE user_id = $1 AND club_id = $2", user_id, club_id);
    if (!is_admin)
        return NOBODY;
    // A member row can't exist without its club, so `find` has a result here. `owner_id` is
    // compared first and decides for the chief, whatever `is_admin` says.
    return find(club_id)->owner_id == user_id ? OWNER : *is_admin ? ADMIN : MEMBER;
}

std::vector<std::string> Clubs::members(const std::string& club_id) const
{
    // The order matters beyond display: chief first, then lieutenants, then the longest
    // membership. `_forget_deleted` picks a new chief by it.
    return _database.all<std::string>(
        "SELECT m.user_id FROM club_members m JOIN clubs c ON c.id = m.club_id WHERE m.club_id = $1 "
        "AND m.user_id IS NOT NULL "
        "ORDER BY CASE WHEN c.owner_id = m.user_id THEN 0 ELSE 1 END, m.is_admin DESC, m.since_ms, m.user_id",
        club_id);
}

int Clubs::member_count(const std::string& club_id) const
{
    // Counts the rows, including one whose account was just deleted, until `_forget_deleted`
    // removes it. `members` leaves such rows out.
    return _database.first<int>("SELECT COUNT(*) FROM club_members WHERE club_id = $1", club_id).value_or(0);
}

int Clubs::lieutenant_count(const std::string& club_id) const
{
    return _database.first<int>("SELECT COUNT(*) FROM club_members WHERE club_id = $1 AND is_admin = 1", club_id)
        .value_or(0);
}

void Clubs::join(const std::string& club_id, const std::string& user_id)
{
    // Joining settles the player's request, whichever club it was sent to.
    forget_request(user_id);
    _database.run("INSERT INTO club_members (user_id, club_id, since_ms) VALUES ($1, $2, $3)", user_id, club_id,
        _back_end.clock.unix_milliseconds());
    update_prestige(club_id);
    const auto club = find(club_id);
    _tell_members(*club, player_name(_back_end, user_id) + " a rejoint « " + club->name + " »", user_id);
    // Emitted last, so that listeners find the new member and the new prestige in the database.
    members_changed.emit(club_id);
}

// Doesn't choose a new chief. If the chief is to leave while others stay, `hand_over` has to come
// first.
void Clubs::part(const std::string& club_id, const std::string& user_id, const std::string& by_id)
{
    // Read before the row is deleted, as `_end` may remove the club and the messages below need
    // its name.
    const auto club = find(club_id);
    _database.run("DELETE FROM club_members WHERE club_id = $1 AND user_id = $2", club_id, user_id);
    if (member_count(club_id) == 0)
        return _end(club_id);
    update_prestige(club_id);
    const bool has_left = user_id == by_id;
    // The removed player is no longer among the members, so `_tell_members` can't reach them and
    // they are told here.
    if (!has_left)
        tell(user_id, *club, "Tu ne fais plus partie de « " + club->name + " »", by_id);
    _tell_members(*club,
        player_name(_back_end, user_id) + (has_left ? " a quitté « " : " n'est plus dans « ") + club->name + " »",
        by_id);
    members_changed.emit(club_id);
}

void Clubs::set_admin(const std::string& club_id, const std::string& user_id, bool is_admin)
{
    // `is_admin <> $1` changes no row if the player already has this status, and then nobody is
    // notified. The user id is enough to find the row, as a player has only one.
    if (_database.run("UPDATE club_members SET is_admin = $1 WHERE user_id = $2 AND is_admin <> $1", is_admin, user_id)
        == 0)
        return;
    const auto club = find(club_id);
    tell(user_id, *club, (is_admin ? "Te voilà lieutenant de « " : "Tu n'es plus lieutenant de « ") + club->name + " »",
        club->owner_id);
}

void Clubs::hand_over(const std::string& club_id, const std::string& user_id)
{
    _set_owner(*find(club_id), user_id);
}

void Clubs::_set_owner(const Club& club, const std::string& user_id)
{
    _database.run("UPDATE clubs SET owner_id = $1 WHERE id = $2", user_id, club.id);
    // `club` was read before the change, so `owner_id` is still the former chief, who becomes a
    // plain member. The new chief loses the mark too; otherwise `lieutenant_count` would include
    // them.
    _database.run("UPDATE club_members SET is_admin = 0 WHERE user_id IN ($1, $2)", club.owner_id, user_id);
    tell(user_id, club, "Te voilà chef de « " + club.name + " »", "");
}

/// If the chief's account was deleted, the next member becomes the chief; a guest only if there is nobody else.
void Clubs::_forget_deleted()
{
    for (const std::string& club_id :
        _database.all<std::string>("SELECT club_id FROM club_members WHERE user_id IS NULL")) {
        // Clears such rows in all clubs at once. The list of clubs was read before, so the loop
        // still gets to the others.
        _database.run("DELETE FROM club_members WHERE user_id IS NULL");
        const auto left = members(club_id);
        if (left.empty()) {
            _end(club_id);
            continue;
        }
        // `owner_id` has no foreign key and still names the deleted account. If it isn't among
        // those left, the chief is gone.
        if (const auto club = find(club_id); std::ranges::find(left, club->owner_id) == left.end()) {
            auto& accounts = _back_end.part<Accounts>();
            // Finds the first who isn't a guest in the order of `members`: from a guest who is
            // lieutenant, then players A and B, it takes A. If all are guests, the first one is
            // taken.
            const auto next = std::ranges::find(left, false, [&](const auto& id) { return accounts.is_guest(id); });
            _set_owner(*club, next == left.end() ? left[0] : *next);
        }
        update_prestige(club_id);
        members_changed.emit(club_id);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Requests

std::optional<Clubs::Request> Clubs::request_of(const std::string& user_id) const
{
    const auto row = _database.first<std::string, std::string, std::string>(
        "SELECT club_id, code, device FROM club_requests WHERE user_id = $1", user_id);
    if (!row)
        return {};
    const auto& [club_id, code, device] = *row;
    return Request{user_id, club_id, code, device};
}

std::vector<std::string> Clubs::requests_to(const std::string& club_id) const
{
    return _database.all<std::string>(
        "SELECT user_id FROM club_requests WHERE club_id = $1 ORDER BY created_at_ms, user_id", club_id);
}

// The insertion fails if the player still has a request, so an earlier one has to be forgotten
// first.
void Clubs::ask(const Request& request)
{
    _database.run("INSERT INTO club_requests (user_id, club_id, code, device, created_at_ms) "
                  "VALUES ($1, $2, $3, $4, $5)",
        request.user_id, request.club_id, request.code, request.device, _back_end.clock.unix_milliseconds());
    const auto club = find(request.club_id);
    // Only lieutenants and the chief hear of it, who are also the ones to whom `club_record` names
    // the players asking.
    _tell_members(*club, player_name(_back_end, request.user_id) + " demande à rejoindre « " + club->name + " »",
        request.user_id, ADMIN);
}

void Clubs::forget_request(const std::string& user_id)
{
    _database.run("DELETE FROM club_requests WHERE user_id = $1", user_id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Notifications

void Clubs::tell(const std::string& user_id, const Club& club, const std::string& subject, const std::string& actor_id)
{
    auto& notifications = _back_end.part<Notifications>();
    // When a player asks to join and is then let in, the message about joining takes the place of
    // the one about asking. Without an actor there is nothing to match, and earlier messages stay.
    if (!actor_id.empty())
        // Replaces an earlier one about the same player.
        notifications.take_back(user_id, NotificationCode::CLUB, actor_id);
    notifications.send(user_id,
        {.code = NotificationCode::CLUB,
            .subject = subject,
            .content = {{"actionType", "OPEN_CLUB"}, {"category", "GROUP"}, {"actorId", actor_id},
                {"actorName", player_name(_back_end, actor_id)},
                {"data", {{"group_id", club.id}, {"club_name", club.name}}}},
            .sender_id = actor_id});
}

void Clubs::_tell_members(const Club& club, const std::string& subject, const std::string& actor_id, Role least)
{
    // Whoever caused the event is skipped, as they know of it already. `least` narrows the rest
    // down by role.
    for (const std::string& user_id : members(club.id))
        if (user_id != actor_id && role_of(user_id, club.id) >= least)
            tell(user_id, club, subject, actor_id);
}
