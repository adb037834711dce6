#include "server/matches/matches.h"
#include "server/accounts/secrets.h"
#include <sodium.h>

static constexpr std::int64_t SEARCH_MS = 20'000, TIME_TO_COME_MS = 5'000;

OnlineMatch* Matches::find(const std::string& id)
{
    const auto found = _matches.find(id);
    return found == _matches.end() ? nullptr : found->second.get();
}

OnlineMatch& Matches::_open(OnlineMatch::Plan plan)
{
    const std::string id = secrets::make_id();
    auto& match = *(_matches[id] = std::make_unique<OnlineMatch>(_back_end, id, std::move(plan)));
    if (!match.plan.code.empty())
        match.finished.connect(this, [this, &match] { _keep_room(match); });
    match.abandoned.connect(this, [this, id] {
        _abandoned.push_back(id);
        _clearance.set(0); // it is still busy with what has led to this
    });
    return match;
}

void Matches::_clear_abandoned()
{
    for (const std::string& id : std::exchange(_abandoned, {}))
        _matches.erase(id);
    const std::int64_t now = _back_end.clock.milliseconds();
    std::erase_if(
        _rooms, [&](const auto& room) { return now >= room.second.kept_until && !find(room.second.match_id); });
}

OnlineMatch& Matches::find_quick(const std::string& user_id, int size)
{
    const std::int64_t now = _back_end.clock.milliseconds();
    OpenMatch& latest = _waiting[size];
    OnlineMatch* match = find(latest.match_id);
    std::erase_if(latest.expected, [&](const OpenMatch::Expected& one) {
        return now >= one.until || one.user_id == user_id || (match && match->has_player(one.user_id));
    });
    const bool has_seat = match && match->player_count() + int(latest.expected.size()) < size;
    if (!has_seat || match->is_about_to_begin() || match->has_player(user_id)) {
        match = &_open({.kind = OnlineMatch::Kind::QUICK, .size = size});
        latest = {match->id};
    }
    latest.expected.push_back({user_id, now + TIME_TO_COME_MS});
    return *match;
}

// ---------------------------------------------------------------------------------------------------------------------
// Private rooms

/// Without signs that look alike.
static std::string _make_code()
{
    constexpr std::string_view SIGNS = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";
    std::string code;
    while (code.size() < 6)
        code += SIGNS[randombytes_uniform(std::uint32_t(SIGNS.size()))];
    return code;
}

OnlineMatch* Matches::find_room(const std::string& code, const std::string& user_id)
{
    const auto found = _rooms.find(code);
    if (found == _rooms.end())
        return nullptr;
    KnownRoom& room = found->second;
    OnlineMatch* match = find(room.match_id);
    const bool is_free = !match || match->is_over();
    const bool is_kept = _back_end.clock.milliseconds() < room.kept_until;
    if (is_free && is_kept && std::ranges::find(room.people, user_id) != room.people.end()) {
        match = &_open(room.next);
        room.match_id = match->id;
    }
    return match;
}

Matches::Room Matches::open_room(OnlineMatch::Plan plan)
{
    do
        plan.code = _make_code();
    while (_rooms.contains(plan.code));
    OnlineMatch& match = _open(std::move(plan));
    _rooms[match.plan.code] = {match.id};
    return {match.plan.code, &match};
}

void Matches::_keep_room(const OnlineMatch& match)
{
    const auto kept_until = _back_end.clock.milliseconds() + std::int64_t(OnlineMatch::TIME_TO_TALK * 1000);
    _rooms[match.plan.code] = {match.id, match.people(), match.next_plan(), kept_until};
}

// ---------------------------------------------------------------------------------------------------------------------
// Ranked

std::string Matches::search(Line& line, int size)
{
    std::erase_if(_searches, [&](const Search& search) { return !search.line || search.line == &line; });
    const std::string ticket = secrets::make_id();
    _searches.push_back({ticket, line, size, _back_end.clock.milliseconds()});
    _end_of_patience.set(0); // once he has heard of his ticket
    return ticket;
}

void Matches::stop_search(const std::string& ticket)
{
    std::erase_if(_searches, [&](const Search& search) { return search.ticket == ticket; });
}

/// Somebody who searches on two devices does not meet himself.
bool Matches::_has_player(const std::vector<Search>& group, const std::string& user_id)
{
    return std::ranges::any_of(group, [&](const Search& search) { return search.line->asker.user_id == user_id; });
}

void Matches::_bring_together()
{
    const std::int64_t now = _back_end.clock.milliseconds();
    std::erase_if(_searches, [](const Search& search) { return !search.line; });
    for (int size = 2; size <= BoardConfig::PLAYER_COUNT; size++) {
        std::vector<Search> group;
        for (const Search& search : _searches)
            if (search.size == size && int(group.size()) < size && !_has_player(group, search.line->asker.user_id))
                group.push_back(search);
        if (group.empty() || (int(group.size()) < size && now - group[0].since < SEARCH_MS))
            continue;
        OnlineMatch::Plan plan{.kind = OnlineMatch::Kind::RANKED, .size = size};
        for (const Search& search : group)
            plan.player_ids.push_back(search.line->asker.user_id);
        const OnlineMatch& match = _open(std::move(plan));
        for (const Search& search : group) {
            _back_end.lines.tell(
                *search.line, "matchmaker_matched", {{"ticket", search.ticket}, {"match_id", match.id}});
            stop_search(search.ticket);
        }
        size--; // there may be more of them
    }
    if (!_searches.empty())
        _end_of_patience.set(1);
}

// ---------------------------------------------------------------------------------------------------------------------
// Being in a match

std::string Matches::join(Line& line, OnlineMatch& match, const std::string& watched_id)
{
    const auto former = _match_of_line.find(&line);
    if (former != _match_of_line.end() && former->second != match.id) {
        const std::string& user_id = line.asker.user_id;
        const std::string why_not =
            watched_id.empty() ? match.why_not(user_id) : match.why_not_watch(user_id, watched_id);
        if (!why_not.empty())
            return why_not; // he stays where he is
        leave(line, std::string(former->second));
    }
    std::string refusal = watched_id.empty() ? match.join(line) : match.watch(line, watched_id);
    if (refusal.empty() && _match_of_line.insert_or_assign(&line, match.id).second)
        line.closed.connect(this, [this, &line] { _match_of_line.erase(&line); });
    return refusal;
}

void Matches::leave(const Line& line, const std::string& match_id)
{
    const auto current = _match_of_line.find(&line);
    if (current == _match_of_line.end() || current->second != match_id)
        return;
    _match_of_line.erase(current);
    if (OnlineMatch* match = find(match_id))
        match->leave(line);
}

void Matches::take(const Line& line, const std::string& match_id, int op, const Json& data)
{
    if (OnlineMatch* match = find(match_id))
        match->take(line, op, data);
}
