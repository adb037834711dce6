/*
 * Gathers players until a match can begin, then gives them seats, creates the play and starts it.
 * _lobby_changed() decides after a change whether the single _alarm has to start, go on or stop,
 * and tells everybody the new state. When the alarm rings in the lobby, _ring() begins the match,
 * starts the countdown or removes players who are absent or no longer awaited. _begin() depends on
 * its order: the start message reads the seats and the play, so both must exist before it is sent.
 * Requests of a private room's host come in through _take_in_lobby(), and next_plan() carries the
 * room's settings over to another match.
 */
#include "game/ludo/rules/freestyle_variant.h"
#include "server/live/live_figures.h"
#include "server/matches/online_match.h"
#include "server/matches/turn_play.h"

// In the lobby, players wait for each other. The host of a private room decides when to begin; other matches begin by
// themselves, with computer players in the empty seats.

/// A player who stays alone can play after some ten seconds. Others can join until then.
static constexpr double WAIT_FOR_PLAYERS = 4, COUNTDOWN = 3;
/// Matches for an event only count among people, so they wait longer for them. At this interval, the match also checks
/// whether anybody can still come.
static constexpr double WAIT_FOR_PEOPLE = 20;

// Equal numbers give equal ids. _known_players() and _begin() both count from 1, so the computer
// players shown in the countdown keep their ids in the match.
static KnownPlayer _computer(int number)
{
    return {fmt::format("{}{}", COMPUTER_USER_ID, number), "", "", "", ""};
}

const OnlineMatch::Player* OnlineMatch::_host() const
{
    if (plan.kind != Kind::PRIVATE || _players.empty())
        return nullptr;
    // _host_id may name somebody who isn't among the players. The first player then acts as host,
    // but _host_id stays as it is, so the named one is host again once he is present.
    const auto host = std::ranges::find_if(_players, [&](const Player& one) { return one.profile.id == _host_id; });
    return host == _players.end() ? &_players.front() : &*host;
}

void OnlineMatch::_lobby_changed()
{
    const bool is_private = plan.kind == Kind::PRIVATE;
    // A private room only begins by itself if its host wants that and nobody is away. Other
    // matches don't look at absence here; it is dealt with when the countdown ends.
    const bool begins_by_itself = !is_private || (_begins_when_full && !_is_somebody_away());
    if (_host_id.empty() && !_players.empty())
        _host_id = _players.front().profile.id;
    // A countdown that already runs is left alone, so that further changes in a full lobby don't
    // start it anew.
    if (is_full() && begins_by_itself && !_is_paused) {
        if (!_is_counting_down)
            _count_down();
    } else if (_is_paused || is_private || int(_players.size()) < plan.least_people) {
        // Nothing may begin now, so a running countdown is dropped too. This is also how a pause
        // or a player leaving a private room stops it.
        _alarm.stop();
        _is_counting_down = false;
        // An event's match with too few players still needs the alarm: it makes _ring() check
        // regularly whether the players are still awaited.
        if (!_is_paused && !is_private && !plan.event_id.empty())
            _alarm.set(WAIT_FOR_PEOPLE);
    } else if (!_alarm.is_set() && _is_counting_down) // an absent player was removed when the countdown had ended
        _count_down();
    else if (!_alarm.is_set())
        _alarm.set(plan.event_id.empty() ? WAIT_FOR_PLAYERS : WAIT_FOR_PEOPLE);
    _tell_all(MatchOp::LOBBY_STATE, _lobby_state());
}

/// During the countdown, this includes the computer players. Each of them makes room for a person who still comes.
std::vector<KnownPlayer> OnlineMatch::_known_players() const
{
    std::vector<KnownPlayer> all;
    for (const Player& player : _players)
        all.push_back(player.profile);
    // These computer players exist only in this list; _players gets them in _begin(). With two
    // people in a match of four, numbers 1 and 2 are added, and one of them disappears when a
    // third person comes.
    for (int i = 1; _is_counting_down && plan.fills_up && int(all.size()) < plan.size; i++)
        all.push_back(_computer(i));
    return all;
}

Json OnlineMatch::_lobby_state() const
{
    Json seats = Json::object(), names = Json::object(), avatars = Json::object(), countries = Json::object(),
         away = Json::array();
    for (const Player& player : _players)
        if (player.is_away)
            away.push_back(player.profile.id);
    const std::vector<KnownPlayer> all = _known_players();
    for (std::size_t i = 0; i < all.size(); i++) {
        const KnownPlayer& player = all[i];
        seats[std::to_string(i)] = player.id;
        names[player.id] = player.display_name;
        avatars[player.id] = player.avatar_url;
        countries[player.id] = player.location;
    }
    // The player count includes the computer players of the countdown. The seconds are rounded up,
    // so 2.3 seconds left are sent as 3, and they are null while no countdown runs. Likewise, the
    // host is null outside private rooms.
    Json lobby_state{{"mode", mode()}, {"code", plan.code}, {"freestyle", plan.play.variant},
        {"playerCount", all.size()}, {"targetSize", plan.size},
        {"countdownSec", _is_counting_down ? Json(int(std::ceil(_alarm.seconds_left()))) : Json()},
        {"hostUserId", _host() ? Json(_host()->profile.id) : Json()}, {"autoStart", _begins_when_full},
        {"isPaused", _is_paused}, {"seats", std::move(seats)}, {"names", std::move(names)},
        {"avatars", std::move(avatars)}, {"countries", std::move(countries)}, {"away", std::move(away)}};
    _let_extras_describe(&MatchExtra::describe_lobby, {"skins", "clubs"}, lobby_state);
    return lobby_state;
}

void OnlineMatch::_count_down()
{
    _is_counting_down = true;
    _alarm.set(COUNTDOWN);
}

// The alarm has one of three meanings here, told apart by the state: the countdown has ended, an
// event's match has waited in vain, or there were enough players for long enough and the countdown
// can start. An empty or finished match is given up before any of these.
void OnlineMatch::_ring()
{
    if (_players.empty() || _is_over)
        return abandoned.emit();
    if (_is_counting_down)
        return _is_somebody_away() ? _begin_without_absent() : _begin();
    if (int(_players.size()) < plan.least_people)
        return _remove_unawaited();
    _count_down();
    _tell_all(MatchOp::LOBBY_STATE, _lobby_state());
}

/// Removes players who are away, so that the others needn't wait for them, unless too few would remain for a match.
void OnlineMatch::_begin_without_absent()
{
    const auto present = std::ranges::count(_players, false, &Player::is_away);
    // With too few present, nobody is removed. The countdown starts again, which gives the absent
    // players another 3 seconds to return.
    if (present < plan.least_people) {
        _count_down();
        return _tell_all(MatchOp::LOBBY_STATE, _lobby_state());
    }
    // The search starts anew for each absent player, as a removal changes _players and iterators
    // into it can't be kept.
    while (_is_somebody_away()) {
        const auto absent = std::ranges::find(_players, true, &Player::is_away);
        // The player must be told before the removal, while his entry and its line still exist.
        _tell(absent->line, MatchOp::REJECT, {{"reason", "lobby_was_away"}});
        _remove(absent, "");
    }
}

/// Removes a player who waits for an event's match that can't take place any more, as the round or the event is over.
void OnlineMatch::_remove_unawaited()
{
    // The modules' parties, joined in the order of the modules, must equal the planned players
    // exactly, order included. In addition, no module may object to the player.
    const auto is_awaited = [&](const std::string& user_id) {
        std::vector<std::string> party;
        _ask_extras([&](MatchExtra& extra) {
            std::ranges::move(extra.party_for(plan.event_id, user_id), std::back_inserter(party));
        });
        return party == plan.player_ids && _why_not_by_extras(user_id).empty();
    };
    // At most one player is removed per ring. If all are still awaited, the alarm is set for
    // another 20 seconds, which keeps the check going.
    const auto player = std::ranges::find_if(_players, [&](const Player& one) { return !is_awaited(one.profile.id); });
    if (player == _players.end())
        return _alarm.set(WAIT_FOR_PEOPLE);
    _tell(player->line, MatchOp::REJECT, {{"reason", "lobby_event_over"}});
    _remove(player, "");
}

void OnlineMatch::_take_in_lobby(Player& player, MatchOp op, const Json& data)
{
    const std::string user_id = text_in(data, "userId");
    if (plan.kind != Kind::PRIVATE)
        return _reject(player, op, "lobby_not_private");
    // This compares addresses, so player must be the element of _players itself and not a copy.
    if (&player != _host())
        return _reject(player, op, "lobby_not_host");
    if (has_begun())
        return _reject(player, op, "lobby_started");
    if (op == MatchOp::INTENT_START_NOW && _is_paused)
        return _reject(player, op, "lobby_paused");
    if (op == MatchOp::INTENT_START_NOW) {
        // Absent players don't count towards the two that are needed. If computer players fill the
        // seats, the host can begin even when he is alone.
        const bool is_enough = std::ranges::count(_players, false, &Player::is_away) >= 2 || plan.fills_up;
        return is_enough ? _begin() : _reject(player, op, "lobby_too_few");
    }
    if (op == MatchOp::INTENT_LOBBY_AUTO_START) {
        _begins_when_full = bool_in(data, "enabled", true);
        return _lobby_changed();
    }
    // Kicking and handing over the room both need another player as their target; the host can't
    // choose himself.
    const auto other = _player_named(user_id);
    if (other == _players.end() || &*other == &player)
        return _reject(player, op, "lobby_unknown_player");
    if (op == MatchOp::INTENT_LOBBY_KICK)
        return _kick(user_id);
    // Whatever operation gets this far makes the other player the host.
    _host_id = user_id;
    _lobby_changed();
}

void OnlineMatch::_kick(const std::string& user_id)
{
    const auto player = _player_named(user_id);
    // The id is noted before the removal, so that the player already counts as kicked while the
    // removal is handled.
    _kicked.push_back(user_id);
    _tell(player->line, MatchOp::LOBBY_KICKED, Json::object());
    _remove(player, "");
}

void OnlineMatch::note_invitation(const std::string& sender_id, const std::string& user_id)
{
    // Only an invitation by the current host lifts a kick; those by other players change nothing
    // here.
    if (_host() && _host()->profile.id == sender_id)
        std::erase(_kicked, user_id);
}

OnlineMatch::Plan OnlineMatch::next_plan() const
{
    Plan next = plan;
    next.begins_when_full = _begins_when_full;
    next.kicked_ids = _kicked;
    // After a finished match the host is left open. _lobby_changed() gives the role to the first
    // player if no host is set.
    next.host_id = _is_over ? "" : _host_id;
    return next;
}

Json OnlineMatch::Plan::wishes() const
{
    return {{"begins_when_full", begins_when_full}, {"kicked", kicked_ids}, {"host", host_id}};
}

// This is the counterpart of wishes(), so the keys must agree. A missing begins_when_full counts
// as true. Kicked ids are added to those already in the plan, and each must be a string.
void OnlineMatch::Plan::take_wishes(const Json& wishes)
{
    begins_when_full = bool_in(wishes, "begins_when_full", true);
    for (const Json& user_id : list_in(wishes, "kicked"))
        kicked_ids.push_back(user_id.get<std::string>());
    host_id = text_in(wishes, "host");
}

void OnlineMatch::pause()
{
    _is_paused = true;
    // Before the match begins, _lobby_changed() stops a countdown and tells the players. A match
    // that has begun only gets the mark and goes on.
    if (!has_begun() && !_players.empty())
        _lobby_changed();
}

void OnlineMatch::_begin()
{
    _alarm.stop();
    _began_at_ms = _back_end.clock.unix_milliseconds();
    for (const Player& player : _players) {
        // The people are noted before computer players join _players, so _people never contains a
        // computer player from here.
        _people.push_back(player.profile.id);
        _back_end.part<LiveFigures>().begin_match(player.profile.id, id);
        if (player.line)
            player.line->set_patience(PATIENCE);
    }
    for (int i = 1; plan.fills_up && !is_full(); i++)
        _players.push_back({.profile = _computer(i), .is_computer = true});
    // The seats depend on the final number of players, so the computer players must be in already.
    // They are given out in the order of _players.
    const Seats seats = BoardConfig::seats_for(int(_players.size()));
    for (int i = 0; i < seats.size(); i++)
        _players[std::size_t(i)].seat = seats[i];
    GameTable& table = *this;
    // Realtime variants need the RacePlays part. Without it, they are played in turns like the
    // others.
    auto* races = _back_end.find<RacePlays>();
    if (races && FreestyleVariant::is_realtime(plan.play.variant))
        _play = races->create_play(table, plan.play);
    else
        _play = std::make_unique<TurnPlay>(_back_end, table, plan.play);
    // The modules hear of the match before its players do, and the facts they get already have the
    // seats and the time of the beginning.
    _ask_extras([match = facts()](MatchExtra& extra) { extra.begins(match); });
    _tell_all(MatchOp::MATCH_START, _match_start());
    for (const Player& player : _players)
        if (player.is_away)
            _tell_all(MatchOp::PLAYER_AWAY, {{"seat", player.seat}, {"away", true}}, player.line.get());
    // The play begins last, so that its first messages come after the start message that explains
    // seats and names.
    _play->begin();
}

Json OnlineMatch::_match_start() const
{
    Json seat_of_user = Json::object(), bot_seats = Json::array(), names = Json::object(), avatars = Json::object(),
         countries = Json::object(), friendable = Json::object(), motion_styles = Json::object();
    // Most of these fields are keyed by seat, but seatOfUser maps user ids to seats. A seat
    // without a motion style object is left out of motionStyles, whereas the other fields have an
    // entry for it.
    for (const Player& player : _players) {
        const std::string seat = std::to_string(player.seat);
        seat_of_user[player.profile.id] = player.seat;
        if (player.is_computer)
            bot_seats.push_back(player.seat);
        names[seat] = player.profile.display_name;
        avatars[seat] = player.profile.avatar_url;
        countries[seat] = player.profile.location;
        friendable[seat] = !player.is_computer && !player.is_guest;
        if (player.motion_style.is_object())
            motion_styles[seat] = player.motion_style;
    }
    Json match_start{{"match_id", id}, {"code", plan.code}, {"seatOfUser", std::move(seat_of_user)},
        {"botSeats", std::move(bot_seats)}, {"displayNames", std::move(names)}, {"avatars", std::move(avatars)},
        {"countries", std::move(countries)}, {"friendable", std::move(friendable)},
        {"motionStyles", std::move(motion_styles)}};
    _play->describe(match_start);
    _let_extras_describe(&MatchExtra::describe_start,
        {"clubs", "equippedSkins", "equippedYards", "equippedEmotes", "equippedIdentity"}, match_start);
    return match_start;
}
