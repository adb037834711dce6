/*
 * Owns the online matches and brings players into them: by quick search, by the code of a private
 * room, or by a ranked search that groups players of similar strength. Each way ends in `_open`,
 * which creates the match and listens to its signals; the player's line then enters through
 * `join`. `_match_of_line` records which match a line is in, so that a closed or absent line is
 * reported to the right one. Matches that people have left are collected first and deleted later
 * by `_clear_abandoned`. Private rooms are also stored in `open_rooms`, from which the constructor
 * opens them again after a restart.
 */
#include "server/matches/matches.h"
#include "engine/base/secrets.h"
#include "server/accounts/block_list.h"

static constexpr std::int64_t SEARCH_MS = 20'000, TIME_TO_COME_MS = 5'000, MINUTE_MS = 60'000,
                              ROOM_KEPT_MS = std::int64_t(OnlineMatch::KEPT_AFTER_END * 1000);

OnlineMatch::Plan plan_of_room(int size, const std::string& variant)
{
    return {.kind = OnlineMatch::Kind::PRIVATE,
        .size = size,
        .fills_up = false,
        .play = {.variant = variant, .takes_whole_turns = variant.empty()}};
}

Matches::Matches(BackEnd& back_end) : _back_end(back_end)
{
    // The second statement gives rows that existed before it the wishes '{}', which
    // `_reopen_rooms` reads as an empty object.
    _back_end.database.lay_out("matches",
        {R"(
        CREATE TABLE open_rooms (
            match_id TEXT PRIMARY KEY,
            code TEXT NOT NULL,
            size BIGINT NOT NULL,
            variant TEXT NOT NULL);)",
            "ALTER TABLE open_rooms ADD COLUMN wishes TEXT NOT NULL DEFAULT '{}'"});
    _reopen_rooms();
}

/// The former players soon come back. If not, the room is closed like any other empty room.
void Matches::_reopen_rooms()
{
    for (const auto& [id, code, size, variant, wishes] :
        _back_end.database.all<std::string, std::string, int, std::string, std::string>(
            "SELECT match_id, code, size, variant, wishes FROM open_rooms")) {
        OnlineMatch::Plan plan = plan_of_room(size, variant);
        plan.code = code;
        plan.take_wishes(parse_json(wishes).value_or(Json::object()));
        // The list of people is left empty, which `find_room` takes to mean that anybody with the
        // code may reopen the room. The plan is copied here because the next line moves it away.
        _rooms[code] = {id, {}, plan, _back_end.clock.milliseconds() + ROOM_KEPT_MS};
        // This overload keeps the stored id and adds no row, as the room's row is still in the
        // table.
        _open(id, std::move(plan));
    }
}

OnlineMatch* Matches::find(const std::string& id)
{
    const auto found = _matches.find(id);
    return found == _matches.end() ? nullptr : found->second.get();
}

OnlineMatch& Matches::_open(OnlineMatch::Plan plan)
{
    const std::string id = secrets::make_id();
    // Only private rooms have a code. Quick and ranked matches are not stored, so a restart
    // doesn't bring them back.
    if (!plan.code.empty())
        _back_end.database.run("INSERT INTO open_rooms (match_id, code, size, variant) VALUES ($1, $2, $3, $4)", id,
            plan.code, plan.size, plan.play.variant);
    return _open(id, std::move(plan));
}

OnlineMatch& Matches::_open(const std::string& id, OnlineMatch::Plan plan)
{
    auto& match = *(_matches[id] = std::make_unique<OnlineMatch>(_back_end, id, std::move(plan)));
    // A match that is opened after `pause` must be paused as well.
    if (_is_paused)
        match.pause();
    if (!match.plan.code.empty())
        match.finished.connect(this, [this, &match] { _keep_room(match); });
    match.abandoned.connect(this, [this, id] {
        _abandoned.push_back(id);
        _clearance.set(0); // not at once, as the match itself has caused this call
    });
    return match;
}

void Matches::_forget_room(const std::string& match_id)
{
    _back_end.database.run("DELETE FROM open_rooms WHERE match_id = $1", match_id);
}

void Matches::_clear_abandoned()
{
    // The list is emptied before the loop, so ids that are added meanwhile wait for the next
    // clearance.
    for (const std::string& id : std::exchange(_abandoned, {})) {
        if (const OnlineMatch* match = find(id); match && match->has_people() && !match->is_over())
            continue; // somebody has joined since the last player left
        // Once extracted, the match can no longer be found by its id, but it lives until the end
        // of this block, long enough to release its lines.
        if (const auto match = _matches.extract(id)) {
            match.mapped()->release_lines();
            // After a match, its players may meet in the room again.
            if (!match.mapped()->plan.code.empty() && !match.mapped()->is_over())
                _forget_room(id);
        }
    }
    // Data about deleted matches does no harm, and looking for it each time would take too long.
    const std::int64_t now = _back_end.clock.milliseconds();
    // Old rooms and searches are looked through once a minute at most, however often matches are
    // abandoned.
    if (now < _rooms_cleared_at + MINUTE_MS)
        return;
    _rooms_cleared_at = now;
    std::erase_if(_rooms, [&](const auto& room) {
        // A room whose time is up stays as long as its match exists, because players still find
        // that match by the code.
        const bool is_gone = now >= room.second.kept_until && !find(room.second.match_id);
        if (is_gone)
            _forget_room(room.second.match_id);
        return is_gone;
    });
    std::erase_if(_sent, [&](const auto& sent) { return now >= sent.second + 60 * MINUTE_MS; });
}

std::string Matches::why_not(const std::string& user_id, const OnlineMatch::Plan& plan) const
{
    // A temporary match that is never entered in `_matches` answers by the same rules as a real
    // one.
    return OnlineMatch(_back_end, "", plan).why_not(user_id);
}

/// Returns true if the match has a free seat for the player, besides those for others who are on their way.
bool Matches::_suits(const OpenMatch& open, const std::string& user_id, const OnlineMatch::Plan& plan)
{
    // `find_quick` must have removed deleted matches from the list before this, as the result of
    // `find` is not checked.
    const OnlineMatch& match = *find(open.match_id);
    const bool has_seat = match.has_player(user_id); // such as after a restart of the game
    // An abandoned match is deleted at the next clearance unless somebody joins first, so no new
    // player is sent there.
    if ((match.is_about_to_begin() && !has_seat) || std::ranges::find(_abandoned, match.id) != _abandoned.end())
        return false;
    if (match.plan.size != plan.size || match.plan.event_id != plan.event_id || match.plan.table != plan.table
        || match.plan.player_ids != plan.player_ids)
        return false;
    if (has_seat)
        return match.why_not(user_id).empty();
    // The player's own entry is not counted, or it could take the last seat from them. With 4
    // seats, 2 players present and 1 other expected, 3 < 4 leaves room; with 2 others expected,
    // the match counts as full until one of them is 5 seconds late.
    const auto expected = std::ranges::count_if(open.expected, [&](const OpenMatch::Expected& one) {
        return one.user_id != user_id && _back_end.clock.milliseconds() < one.until;
    });
    return match.player_count() + int(expected) < match.plan.size && match.why_not(user_id).empty();
}

Matches::Found Matches::find_quick(const std::string& user_id, OnlineMatch::Plan plan)
{
    std::erase_if(_waiting, [&](const OpenMatch& open) {
        const OnlineMatch* match = find(open.match_id);
        return !match || match->has_begun();
    });
    auto open = std::ranges::find_if(_waiting, [&](const OpenMatch& open) { return _suits(open, user_id, plan); });
    if (open == _waiting.end()) {
        // This is asked before a match is opened, so a refused player leaves no empty match
        // behind.
        if (std::string refusal = why_not(user_id, plan); !refusal.empty())
            return {nullptr, std::move(refusal)};
        open = _waiting.insert(open, {_open(std::move(plan)).id});
    }
    // No seat is kept for a player who didn't come to the last match that was found for them.
    const std::int64_t now = _back_end.clock.milliseconds();
    // `emplace` fails if the player was sent to a match before and hasn't joined any since. They
    // still get a match, but another player may take the seat first. The entry goes when they
    // join, or at a clearance after an hour.
    if (_sent.emplace(user_id, now).second)
        open->expected.push_back({user_id, now + TIME_TO_COME_MS});
    return {find(open->match_id), ""};
}

// ---------------------------------------------------------------------------------------------------------------------
// Private rooms

OnlineMatch* Matches::find_room(const std::string& code, const std::string& user_id)
{
    const auto found = _rooms.find(code);
    if (found == _rooms.end())
        return nullptr;
    KnownRoom& room = found->second;
    OnlineMatch* match = find(room.match_id);
    const bool is_free = !match || match->is_over();
    const bool is_kept = _back_end.clock.milliseconds() < room.kept_until;
    // After a match, only those who took part may reopen the room. An empty list lets anybody do
    // so.
    const bool may_reopen = room.people.empty() || std::ranges::find(room.people, user_id) != room.people.end();
    if (is_free && is_kept && may_reopen) {
        // The old row must go before `_open` adds one for the new match, or a restart would find
        // two rows for this room.
        _forget_room(room.match_id);
        match = &_open(room.next);
        room.match_id = match->id;
    }
    // If the room was not reopened, this is the match as it stands: under way, already over, or
    // null if it has been deleted.
    return match;
}

Matches::Room Matches::open_room(OnlineMatch::Plan plan)
{
    // Codes are drawn until one is free. Rooms that are kept after their match still occupy
    // theirs.
    do
        plan.code = secrets::make_code();
    while (_rooms.contains(plan.code));
    OnlineMatch& match = _open(std::move(plan));
    // The plan has been moved into the match, so the code is read from there. The people and the
    // next plan are added by `_keep_room` when the match has finished.
    _rooms[match.plan.code] = {match.id};
    return {match.plan.code, &match};
}

void Matches::_keep_room(const OnlineMatch& match)
{
    _rooms[match.plan.code] = {
        match.id, match.people(), match.next_plan(), _back_end.clock.milliseconds() + ROOM_KEPT_MS};
}

// ---------------------------------------------------------------------------------------------------------------------
// Ranked

std::string Matches::search(Line& line, int size)
{
    // A line has one search at a time: a new one replaces the former, whose ticket is then no
    // longer known. Searches whose line is gone are dropped too.
    std::erase_if(_searches, [&](const Search& search) { return !search.line || search.line == &line; });
    const std::string ticket = secrets::make_id();
    auto* strengths = _back_end.find<Strengths>();
    // Without a module for strengths everybody counts as 0, so all players are equally near.
    const int strength = strengths ? strengths->strength_of(line.asker.user_id) : 0;
    _searches.push_back({ticket, line, size, strength, _back_end.clock.milliseconds()});
    _next_grouping.set(0); // after the player has received the ticket
    return ticket;
}

void Matches::stop_search(const std::string& ticket)
{
    std::erase_if(_searches, [&](const Search& search) { return search.ticket == ticket; });
}

/// Players who search on two devices don't meet themselves, and nobody meets a player whom they have blocked.
bool Matches::_may_meet(const std::vector<Search>& group, const std::string& user_id) const
{
    const auto* blocks = _back_end.find<BlockList>();
    return std::ranges::none_of(group, [&](const Search& search) {
        const std::string& other_id = search.line->asker.user_id;
        return other_id == user_id || (blocks && blocks->is_blocked(user_id, other_id));
    });
}

/// Returns the given player and those nearest in strength. The longer the player has waited, the larger the difference
/// may be.
std::vector<Matches::Search> Matches::_group_around(const Search& first) const
{
    constexpr int NEAR = 100, MORE_A_SECOND = 50, ANYBODY_MS = 10'000;
    const std::int64_t waited = _back_end.clock.milliseconds() - first.since;
    // After 4 seconds the reach is 100 + 4000 * 50 / 1000 = 300; from 10 seconds on, strength no
    // longer matters. Only the waiting time of `first` counts, not that of the others.
    const std::int64_t reach = waited < ANYBODY_MS ? NEAR + waited * MORE_A_SECOND / 1000 : INT_MAX;
    const auto distance = [&](const Search* other) { return std::abs(other->strength - first.strength); };
    std::vector<const Search*> others;
    for (const Search& other : _searches)
        if (other.size == first.size && distance(&other) <= reach && !other.line->is_away())
            others.push_back(&other);
    // Of two players at the same distance, the one who comes earlier in `_searches` goes first, as
    // the pointers lead into one vector.
    std::ranges::sort(others, {}, [&](const Search* other) { return std::pair(distance(other), other); });
    std::vector<Search> group{first};
    // `first` is itself among the others, at distance 0, but `_may_meet` turns it away because it
    // has the same user id. A player who doesn't suit the group is passed over, and the next
    // nearest is tried.
    for (const Search* other : others)
        if (int(group.size()) < first.size && _may_meet(group, other->line->asker.user_id))
            group.push_back(*other);
    return group;
}

void Matches::_group_searches()
{
    if (_is_paused)
        return;
    const std::int64_t now = _back_end.clock.milliseconds();
    std::erase_if(_searches, [](const Search& search) { return !search.line; });
    // The loop runs over a copy, because `stop_search` removes entries from `_searches`. A player
    // from an earlier group is therefore still met here and recognized by the missing ticket.
    for (const Search& first : std::vector(_searches)) {
        if (first.line->is_away() || std::ranges::find(_searches, first.ticket, &Search::ticket) == _searches.end())
            continue; // the player is away, or has already been put into a match
        const std::vector<Search> group = _group_around(first);
        // An incomplete group waits until `first` has searched for 20 seconds. Then the match is
        // opened with whoever is there, even if that is one player.
        if (int(group.size()) < first.size && now - first.since < SEARCH_MS)
            continue;
        OnlineMatch::Plan plan{.kind = OnlineMatch::Kind::RANKED, .size = first.size};
        for (const Search& search : group)
            plan.player_ids.push_back(search.line->asker.user_id);
        const OnlineMatch& match = _open(std::move(plan));
        for (const Search& search : group) {
            _back_end.lines.tell(
                *search.line, "matchmaker_matched", {{"ticket", search.ticket}, {"match_id", match.id}});
            stop_search(search.ticket);
        }
    }
    // While anybody is still searching, try again every second, as the reach grows with time.
    if (!_searches.empty())
        _next_grouping.set(1);
}

// ---------------------------------------------------------------------------------------------------------------------
// Being in a match

std::string Matches::join(Line& line, OnlineMatch& match, const std::string& watched_id)
{
    // A line that changes to another match is checked against the new one first and leaves the old
    // one only if it may enter. Joining the same match again skips this.
    const auto former = _match_of_line.find(&line);
    if (former != _match_of_line.end() && former->second != match.id) {
        const std::string& user_id = line.asker.user_id;
        const std::string why_not =
            watched_id.empty() ? match.why_not(user_id) : match.why_not_watch(user_id, watched_id);
        if (!why_not.empty())
            return why_not; // the player stays in the former match
        // The id is passed as a copy, because `leave` clears the string in the map before it looks
        // up the match by this id.
        leave(line, std::string(former->second));
    }
    std::string refusal = watched_id.empty() ? match.join(line) : match.watch(line, watched_id);
    if (refusal.empty())
        _note_joined(line, match);
    return refusal;
}

std::string Matches::come_back(Line& line, OnlineMatch& match)
{
    if (!match.keeps_seat_of(line.asker.user_id))
        return "match_in_progress"; // the player stays in the former match
    const auto former = _match_of_line.find(&line);
    if (former != _match_of_line.end() && former->second != match.id)
        leave(line, std::string(former->second));
    match.come_back(line);
    _note_joined(line, match);
    return "";
}

void Matches::_note_joined(Line& line, const OnlineMatch& match)
{
    _sent.erase(line.asker.user_id);
    for (OpenMatch& open : _waiting) // from now on, no seat is kept for this player, who may leave again
        std::erase_if(open.expected, [&](const auto& one) { return one.user_id == line.asker.user_id; });
    // The signals are connected only when the line is entered for the first time. Their handlers
    // look up the current match when they are called, so they stay right after a change.
    if (!_match_of_line.insert_or_assign(&line, match.id).second)
        return;
    line.closed.connect(this, [this, &line] { _note_closed(line); });
    line.away_changed.connect(this, [this, &line] {
        if (OnlineMatch* match = find(_match_of_line[&line]))
            match->note_away(line);
    });
}

void Matches::_note_closed(const Line& line)
{
    // The entry must go with the line, because its key is the line's address, which a later line
    // could be given.
    const auto current = _match_of_line.extract(&line);
    if (OnlineMatch* match = find(current.mapped()))
        match->lose(line);
}

void Matches::leave(const Line& line, const std::string& match_id)
{
    const auto current = _match_of_line.find(&line);
    // A request to leave a match that the line is no longer in has no effect on its present one.
    if (current == _match_of_line.end() || current->second != match_id)
        return;
    current->second.clear(); // The line stays in the map, otherwise its signals would be connected once more each time.
    if (OnlineMatch* match = find(match_id))
        match->leave(line);
}

void Matches::take(const Line& line, const std::string& match_id, int op, const Json& data)
{
    if (OnlineMatch* match = find(match_id))
        match->take(line, op, data);
}

// ---------------------------------------------------------------------------------------------------------------------
// Handing over to another server

void Matches::pause()
{
    _is_paused = true;
    // Matches opened later are paused by `_open`, and `_group_searches` starts no more ranked
    // ones.
    for (const auto& [id, match] : _matches)
        match->pause();
}

int Matches::count_under_way()
{
    const auto is_under_way = [](const auto& entry) { return entry.second->has_begun() && !entry.second->is_over(); };
    const auto count = std::ranges::count_if(_matches, is_under_way);
    // Once no match is under way, this also stores what each open room has agreed on for its next
    // match, which `_reopen_rooms` reads at the next start. The caller must therefore go on asking
    // until it gets 0.
    if (count > 0)
        return int(count);
    for (const auto& [code, room] : _rooms)
        if (const OnlineMatch* match = find(room.match_id))
            _back_end.database.run("UPDATE open_rooms SET wishes = $1 WHERE match_id = $2 AND wishes <> $1",
                to_text(match->next_plan().wishes()), match->id);
    return 0;
}
