/*
 * Keeps the people of one match connected to it: it seats players, admits spectators, notices who
 * is away, and passes messages between their lines and the game. Players gather in a lobby until
 * `_play` exists, and that pointer decides nearly everywhere whether a change is told as a new
 * lobby state or as a message about one seat. Requests enter through `take` and go to the chat,
 * the lobby, the game or other modules, in that order. Departures, wanted or not, mostly end in
 * `_remove`, which emits `abandoned` once no human player is left.
 */
#include "server/matches/online_match.h"
#include "server/live/live_figures.h"

/// Seconds of silence that are accepted in a private room. A player may have left the game to send the room's code to a
/// friend, and the phone suspends the game meanwhile.
static constexpr double ROOM_PATIENCE = 120;
// Counted for the whole match, not for each player who is watched.
static constexpr std::size_t MOST_WATCHERS = 20;
/// Seconds until the others are told that a player is away. A change of network takes less and isn't worth telling.
static constexpr double AWAY_NOTICE_DELAY = 2;
/// Seconds that an empty match waits for the players who were sent there.
static constexpr double TIME_TO_COME = 30;
/// The reason for players who leave on purpose. To the others, that is the same as a lost connection.
static constexpr std::string_view LEFT = "left";

OnlineMatch::OnlineMatch(BackEnd& back_end, std::string id, Plan plan)
    : id(std::move(id)),
      plan(std::move(plan)),
      _back_end(back_end)
{
    // `this->` is needed, as the parameter of the same name has already been moved from. The alarm
    // runs from the start, so that a match to which nobody comes doesn't wait forever; the first
    // `join` stops it.
    _alarm.set(this->plan.kind == Kind::PRIVATE ? ROOM_PATIENCE : TIME_TO_COME);
}

OnlineMatch::~OnlineMatch()
{
    cut_ties();
}

// ---------------------------------------------------------------------------------------------------------------------
// Players and spectators

OnlineMatch::Players::iterator OnlineMatch::_player_on(const Line& line)
{
    // Computer players have no line, so they are never found here.
    return std::ranges::find_if(_players, [&](const Player& player) { return player.line == &line; });
}

OnlineMatch::Players::iterator OnlineMatch::_player_named(const std::string& user_id)
{
    return std::ranges::find_if(_players, [&](const Player& player) { return player.profile.id == user_id; });
}

bool OnlineMatch::has_player(const std::string& user_id) const
{
    return std::ranges::any_of(_players, [&](const Player& player) { return player.profile.id == user_id; });
}

bool OnlineMatch::has_people() const
{
    // Computer players don't count, so a match in which only they remain is treated as empty.
    return std::ranges::any_of(_players, [](const Player& player) { return !player.is_computer; });
}

bool OnlineMatch::is_watched_on(const Line& line) const
{
    return std::ranges::any_of(_watchers, [&](const Weak<Line>& watcher) { return watcher == &line; });
}

std::string OnlineMatch::why_not(const std::string& user_id) const
{
    // Other modules are asked first, so their reason wins over those below.
    if (std::string refusal = _why_not_by_extras(user_id); !refusal.empty())
        return refusal;
    // This also refuses players who already have a seat. After the beginning, they return through
    // `come_back`.
    if (has_begun())
        return "match_in_progress";
    if (std::ranges::find(_kicked, user_id) != _kicked.end())
        return "kicked";
    if (!plan.player_ids.empty() && std::ranges::find(plan.player_ids, user_id) == plan.player_ids.end())
        return "match_full";
    // In a full lobby for four, a fifth player is refused, but one of the four gets "" and can
    // join again on a new line.
    return is_full() && !has_player(user_id) ? "match_full" : "";
}

std::string OnlineMatch::join(Line& line)
{
    const std::string& user_id = line.asker.user_id;
    // Checked before `why_not`, so that a repeated request on the same line succeeds even after
    // the match has begun.
    if (_player_on(line) != _players.end())
        return "";
    if (const std::string refusal = why_not(user_id); !refusal.empty())
        return refusal;
    // The player may have come back on a new line before the old one was known to be dead.
    const auto former = _player_named(user_id);
    auto& accounts = _back_end.part<Accounts>();
    const auto profile = accounts.find(user_id);
    if (!profile)
        return "match_full";
    // The alarm has been running for an empty match until now, either since its creation or since
    // `lose` took the last player out of a private room. It must not ring for that reason once
    // somebody is here.
    if (_players.empty()) {
        _alarm.stop();
        _is_counting_down = false;
    }
    // A returning player keeps their entry and gets the new line in it, so nobody is listed twice.
    // From then on `_player_on` doesn't find the old line, and a later `lose` for it leaves the
    // player in the match.
    if (former != _players.end()) {
        if (former->line) {
            // So that the other device stops waiting.
            _tell(former->line, MatchOp::REJECT, {{"reason", "lobby_joined_elsewhere"}});
            former->line->set_patience();
        }
        former->line = line;
        former->is_away = false;
    } else
        _players.push_back({.profile = *profile, .line = line, .is_guest = accounts.is_guest(user_id)});
    line.set_patience(plan.kind == Kind::PRIVATE ? ROOM_PATIENCE : PATIENCE);
    _tell(line, MatchOp::CHAT_HISTORY, _talk.history(user_id));
    _lobby_changed();
    return "";
}

std::string OnlineMatch::why_not_watch(const std::string& user_id, const std::string& player_id) const
{
    auto* rules = _back_end.find<SpectatorRules>();
    const std::string refusal = rules ? rules->why_not(user_id, player_id) : "spectate_not_friends";
    if (!refusal.empty())
        return refusal; // checked first, so that strangers learn nothing about the match
    if (!has_begun())
        return "spectate_not_started";
    if (_is_over)
        return "spectate_over";
    if (plan.kind == Kind::PRIVATE)
        return "spectate_private";
    if (!has_player(player_id))
        return "spectate_target_gone";
    if (has_player(user_id))
        return "spectate_busy";
    // With 20 spectators present, the next one is refused.
    return _watchers.size() >= MOST_WATCHERS ? "spectate_full" : "";
}

std::string OnlineMatch::watch(Line& line, const std::string& player_id)
{
    if (is_watched_on(line))
        return "";
    if (const std::string refusal = why_not_watch(line.asker.user_id, player_id); !refusal.empty())
        return refusal;
    _watchers.emplace_back(line);
    line.set_patience(PATIENCE);
    _show_table(line, WATCHER);
    _tell_watcher_count();
    return "";
}

/// The seat belongs to the account, so nobody else can take it. A player who asks again is sent everything again.
void OnlineMatch::come_back(Line& line)
{
    // Call this only if `keeps_seat_of` is true for the user: the player found here and `_play`
    // are used without a further check.
    const auto player = _player_named(line.asker.user_id);
    // The new line is put in place before the old one is closed, so that the end of the old line
    // can't cost the player their seat. If the request comes on the same line again, nothing is
    // closed.
    const Weak<Line> former = std::exchange(player->line, Weak<Line>(line));
    if (former && former != &line)
        _back_end.lines.close(*former, "came back on another line");
    line.set_patience(PATIENCE);
    _tell_who_is_away();
    _tell(line, MatchOp::CHAT_HISTORY, _talk.history(line.asker.user_id));
    _show_table(line, player->seat);
    _tell_watcher_count();
}

void OnlineMatch::note_away(const Line& line)
{
    // A running notice isn't set again, so a second player who drops out doesn't delay the news
    // about the first. Someone who is back after 1.5 seconds was never marked as away, and the
    // others hear nothing.
    if (line.is_away()) {
        if (!_away_notice.is_set())
            _away_notice.set(AWAY_NOTICE_DELAY);
        return;
    }
    _tell_who_is_away();
    if (!has_begun())
        return;
    if (const auto player = _player_on(line); player != _players.end())
        return _bring_up_to_date(player->line, player->seat);
    for (const Weak<Line>& watcher : _watchers)
        if (watcher == &line)
            _bring_up_to_date(watcher, WATCHER);
}

void OnlineMatch::leave(const Line& line)
{
    const auto watcher = std::ranges::find_if(_watchers, [&](const Weak<Line>& watcher) { return watcher == &line; });
    if (watcher != _watchers.end()) {
        (*watcher)->set_patience();
        _watchers.erase(watcher);
        return _tell_watcher_count();
    }
    const auto player = _player_on(line);
    if (player == _players.end())
        return;
    // Only a host who leaves on purpose gives up the role. After `lose` the id stays, so that they
    // are host again when they return.
    if (player->profile.id == _host_id)
        _host_id.clear();
    _remove(player, LEFT);
}

void OnlineMatch::lose(const Line& line)
{
    const auto player = _player_on(line);
    if (player == _players.end())
        return leave(line);
    // The last player in the lobby of a private room is taken out without `abandoned`, which
    // `_remove` would emit. Instead, the room stays open for another 120 seconds.
    if (plan.kind == Kind::PRIVATE && !has_begun() && _players.size() == 1) {
        _players.clear();
        _alarm.set(ROOM_PATIENCE);
    } else
        _remove(player, "disconnected");
}

void OnlineMatch::release_lines()
{
    for (const Player& player : _players)
        if (player.line)
            player.line->set_patience();
    for (const Weak<Line>& watcher : _watchers)
        watcher->set_patience();
}

void OnlineMatch::_remove(Players::iterator player, std::string_view reason)
{
    // Copied because the iterator is no longer valid after the player has been erased.
    const int seat = player->seat;
    if (player->line)
        player->line->set_patience();
    if (!has_begun()) {
        _players.erase(player);
        has_people() ? _lobby_changed() : abandoned.emit();
        return;
    }
    // Sent before the player is erased, so their own line gets it too if it still works. The
    // others read "disconnected" in place of "left", while `_left` keeps the true reason.
    _tell_all(MatchOp::PLAYER_LEFT, {{"seat", seat}, {"reason", reason == LEFT ? "disconnected" : reason}});
    _back_end.part<LiveFigures>().end_match(player->profile.id, id);
    if (!_is_over)
        _left.push_back({player->profile.id, seat, player->is_computer, player->is_guest, 0, _play->turns_of(seat),
            std::string(reason)});
    _players.erase(player);
    // The game goes on without the seat as long as a human player remains; otherwise the match
    // ends at once. After the end, neither is needed.
    if (!_is_over)
        has_people() ? _play->seat_left(seat) : finish();
    // Comes after `finish`, and also when the last player goes after the end of the match.
    if (!has_people())
        abandoned.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Messages

static SharedText _message(const std::string& match_id, MatchOp op, const Json& data)
{
    // `data` is sent as a string that contains JSON, so the receiver has to parse it separately.
    return Lines::event("match_state", {{"match_id", match_id}, {"op_code", int(op)}, {"data", data.dump()}});
}

void OnlineMatch::_tell(const Weak<Line>& line, MatchOp op, const Json& data)
{
    if (line)
        _back_end.lines.tell(*line, _message(id, op, data));
}

void OnlineMatch::_tell_all(MatchOp op, const Json& data, const Line* but)
{
    // The text is built once and shared by all lines. Without `but`, no line is skipped.
    const SharedText text = _message(id, op, data);
    const auto tell = [&](const Weak<Line>& line) {
        if (line && line != but)
            _back_end.lines.tell(*line, text);
    };
    for (const Player& player : _players)
        tell(player.line);
    for (const Weak<Line>& watcher : _watchers)
        tell(watcher);
}

void OnlineMatch::_reject(const Player& player, MatchOp op, std::string_view reason, const Json& more)
{
    Json rejection{{"reason", reason}, {"op", int(op)}};
    rejection.update(more);
    _tell(player.line, MatchOp::REJECT, rejection);
}

/// For players and spectators who come in the middle.
void OnlineMatch::_show_table(const Weak<Line>& line, int seat)
{
    // The order matters: first the whole state, then what is specific to the seat, then who is
    // away. The last is needed because absences are otherwise told only when they change.
    _tell(line, MatchOp::SPECTATE_STATE, {{"start", _match_start()}, {"live", _play->live_state()}});
    _bring_up_to_date(line, seat);
    for (const Player& player : _players)
        if (player.is_away)
            _tell(line, MatchOp::PLAYER_AWAY, {{"seat", player.seat}, {"away", true}});
}

void OnlineMatch::_bring_up_to_date(const Weak<Line>& line, int seat)
{
    for (const auto& [op, data] : _play->further_state(seat))
        _tell(line, op, data);
    // Comes last, as the sign that nothing more follows from the past, and carries the time left
    // as of now.
    _tell(line, MatchOp::CAUGHT_UP, _play->time_left());
}

void OnlineMatch::_tell_who_is_away()
{
    bool has_changed = false;
    for (Player& player : _players) {
        const bool is_away = player.line && player.line->is_away();
        // Only a difference from what was last told counts. A computer player has no line and so
        // is never away.
        if (std::exchange(player.is_away, is_away) == is_away)
            continue;
        has_changed = true;
        if (has_begun())
            _tell_all(MatchOp::PLAYER_AWAY, {{"seat", player.seat}, {"away", is_away}}, player.line.get());
    }
    // In the lobby, one new state covers all changes, whereas in a match each seat has its own
    // message.
    if (has_changed && !has_begun())
        _lobby_changed();
}

void OnlineMatch::_tell_watcher_count()
{
    _tell_all(MatchOp::SPECTATOR_COUNT, {{"count", _watchers.size()}});
}

/// Requests for modules that this back end doesn't have are refused with the codes of those modules.
static std::string_view _refusal_of_absent(MatchOp op)
{
    switch (op) {
    case MatchOp::INTENT_RUNNER_MOVE:
    case MatchOp::INTENT_RUNNER_MINE:
        return "runner_closed";
    default:
        return "unknown_intent";
    }
}

void OnlineMatch::take(const Line& line, int op, const Json& data)
{
    // Handled before the search for a player, since spectators, who aren't in `_players`, may send
    // chat messages as well.
    if (MatchOp(op) == MatchOp::INTENT_CHAT)
        return _take_chat(line, data);
    const auto player = _player_on(line);
    if (player == _players.end())
        return; // spectators can't request anything
    switch (const auto intent = MatchOp(op)) {
    case MatchOp::INTENT_PROFILE_REFRESH:
        return _refresh_profile(*player);
    case MatchOp::INTENT_MOTION_STYLE:
        return _take_motion_style(*player, data);
    case MatchOp::INTENT_START_NOW:
    case MatchOp::INTENT_LOBBY_TRANSFER_HOST:
    case MatchOp::INTENT_LOBBY_KICK:
    case MatchOp::INTENT_LOBBY_AUTO_START:
        return _take_in_lobby(*player, intent, data);
    default:
        // The game is asked first. What it doesn't take is offered to the other modules, and if
        // none of them wants it, the player gets a REJECT that names the request.
        if (has_begun() && _play->take(player->seat, intent, data))
            return;
        const Player asking = *player; // a copy, as other modules may make players leave
        if (!_let_extras_take(asking, intent, data))
            _reject(asking, intent, has_begun() ? _refusal_of_absent(intent) : "not_started");
    }
}

void OnlineMatch::_refresh_profile(Player& player)
{
    // If the account isn't found, the former profile stays and is sent again.
    if (const auto profile = _back_end.part<Accounts>().find(player.profile.id))
        player.profile = *profile;
    _tell_all(MatchOp::PROFILE_UPDATED,
        {{"userId", player.profile.id}, {"seat", player.seat}, {"avatarUrl", player.profile.avatar_url},
            {"country", player.profile.location}});
}

void OnlineMatch::_take_motion_style(Player& player, const Json& data)
{
    // Everything except "jump" counts as "step". The speed is kept from 1 to 3: 0.5 becomes 1, and
    // 5 becomes 3.
    const bool jumps = text_in(data, "mode") == "jump";
    player.motion_style = {
        {"mode", jumps ? "jump" : "step"}, {"speed", std::clamp(real_in(data, "speed", 1), 1.0, 3.0)}};
    Json style = player.motion_style;
    style["seat"] = player.seat;
    // Before the match begins, the style is only stored. The sender is left out, as they know
    // their own choice.
    if (has_begun())
        _tell_all(MatchOp::MOTION_STYLE_CHANGED, style, player.line.get());
}
