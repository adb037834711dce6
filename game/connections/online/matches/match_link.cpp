/*
 * Receives the messages of a match, drops those of other matches, and passes the rest on as game
 * events. Gameplay messages take their own path: after a match start or a spectate snapshot they
 * wait in a queue until release_gameplay_messages emits them in order of arrival. Other messages
 * are handled at once. The last match start and lobby state are kept as JSON, and later questions
 * about seats, bots and the stake are answered from them.
 */
#include "game/connections/online/matches/match_link.h"
#include "engine/base/log.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/reading.h"
#include "game/connections/online/match_energy.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/rules/as_json.h"
#include "game/table/board/pawn_motion_styles.h"

// Messages of the match. Their content is checked before it is used.

static GameEvents& _events()
{
    return service<GameEvents>();
}

static constexpr bool _is_gameplay(MatchOp op)
{
    // Relies on the numeric order of MatchOp. An op added inside either range counts as gameplay
    // and needs a case in _emit_gameplay_message, which otherwise drops it without a warning.
    return (op >= MatchOp::ROLL_RESULT && op <= MatchOp::PLAYER_LEFT && op != MatchOp::TURN_PASS)
        || (op >= MatchOp::ARSENAL_STATE && op <= MatchOp::CAUGHT_UP);
}

void MatchLink::_on_received_match_state(const Json& message)
{
    // A late message may belong to a match that was left, or whose joining has taken too long.
    const std::string id = text_in(message, "match_id");
    // An empty id is refused first, because it would equal match_id or _joining_id whenever one of
    // those is empty.
    if (id.empty() || (id != match_id && id != _joining_id))
        return;
    const auto parsed = parse_json(text_in(message, "data"));
    // Data that isn't a JSON object becomes an empty one, so the handlers below read their
    // defaults instead of failing.
    Json payload = parsed && parsed->is_object() ? *parsed : Json::object();
    const auto op = Op(int32_in(message, "op_code", -1));
    if (_is_gameplay(op)) {
        // Stamped before queueing, so that a held message keeps its time of arrival rather than
        // that of its release.
        payload["_rx_ms"] = tree().clock().milliseconds();
        if (_holding_gameplay_messages)
            _held_gameplay_messages.emplace_back(op, std::move(payload));
        else
            _emit_gameplay_message(op, payload);
        return;
    }
    const auto seat = [&] { return int32_in(payload, "seat", -1); };
    GameEvents& events = _events();
    switch (op) {
    case Op::LOBBY_STATE:
        return _apply_lobby_state(payload);
    case Op::MATCH_START:
        return _apply_match_start(payload);
    // Known but needs no action; the case keeps it out of the warning below.
    case Op::TURN_PASS:
        return;
    case Op::REJECT:
        return _reject(payload);
    case Op::CHAT_MESSAGE:
        return events.net_game_chat_message.emit(payload);
    case Op::CHAT_HISTORY:
        return events.net_game_chat_history.emit(list_in(payload, "messages"), bool_in(payload, "readOnly"));
    case Op::PROVOCATION_PLAYED:
        return events.net_provocation_played.emit(seat(), text_in(payload, "stickerId"));
    case Op::VOICE_SIGNAL:
        return events.net_voice_signal.emit(
            text_in(payload, "from"), text_in(payload, "k"), dictionary_in(payload, "d"));
    case Op::PROFILE_UPDATED:
        events.net_profile_updated.emit(text_in(payload, "userId"), seat(), picture_in(payload, "avatarUrl"));
        // Without this test, an update of the picture alone would also announce a country that
        // wasn't sent.
        if (payload.contains("country"))
            events.net_country_updated.emit(text_in(payload, "userId"), country_in(payload, "country"));
        return;
    case Op::LOBBY_KICKED:
        return events.net_lobby_kicked.emit();
    case Op::SPECTATE_STATE:
        // A snapshot that nobody asked for is ignored. It would otherwise replace the styles and
        // variant of the current match and stop its messages.
        if (!_expecting_spectate_snapshot)
            return;
        _spectate_snapshot = payload;
        _apply_motion_styles(dictionary_in(payload, "start"));
        _apply_match_freestyle(dictionary_in(payload, "start"));
        // The messages that follow build on the snapshot, so they wait until it is shown.
        return _hold_gameplay_messages();
    case Op::SPECTATOR_COUNT:
        return _set_spectator_count(std::max(0, int32_in(payload, "count")));
    case Op::REACTION_PLAYED:
        return events.net_reaction_played.emit(
            seat(), text_in(payload, "id"), text_in(payload, "kind"), int32_in(payload, "target", -1));
    case Op::LOADOUT_CHANGED:
        return _on_loadout_changed(payload);
    case Op::MOTION_STYLE_CHANGED:
        if (auto* styles = find_service<PawnMotionStyles>(); styles && BoardConfig::is_seat(seat()))
            styles->set_remote(seat(), PawnMotionStyle::from_wire(payload));
        return;
    default:
        log_warning("NetworkManager: op_code inconnu reçu : {}", int(op));
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Start of the match

static Seats _seats_in(const Json& payload, std::string_view key)
{
    Seats seats;
    // Drops invalid and repeated seats but keeps the order of the rest, which a ranking depends
    // on: [2, 0, 2, -1] gives 2, 0.
    for (const int seat : ints_in(payload, key))
        if (BoardConfig::is_seat(seat) && !seats.contains(seat))
            seats.add(seat);
    return seats;
}

void MatchLink::_apply_match_start(const Json& start)
{
    const Json& seats = dictionary_in(start, "seatOfUser");
    const int own_seat = int32_in(seats, get_user_id(), -1);
    // If the start has no valid seat for this user, local_seat keeps its value.
    if (BoardConfig::is_seat(own_seat))
        local_seat = own_seat;
    // Stored before the announcement at the end, which reads the seats and pawns from here.
    _last_match_start = start;
    watch_line(true);
    _apply_match_freestyle(start);
    _apply_motion_styles(start);
    send_motion_style();
    // Holding starts before the announcement. The other way round, a listener that released the
    // messages at once would have its release undone.
    _hold_gameplay_messages();
    announce_match_start();
}

std::map<std::string, int> MatchLink::seat_of_user() const
{
    std::map<std::string, int> seats;
    const Json& received = dictionary_in(_last_match_start, "seatOfUser");
    // Values that aren't valid seats are left out, so callers can use each seat in the map without
    // checking it.
    for (const auto& [user_id, value] : received.items())
        if (const int seat = int32_in(received, user_id, -1); BoardConfig::is_seat(seat))
            seats[user_id] = seat;
    return seats;
}

void MatchLink::announce_match_start() const
{
    _events().net_match_started.emit(seat_of_user(), _seats_in(_last_match_start, "activePlayers"),
        pawns_in(_last_match_start, "allPawns"), int32_in(_last_match_start, "activePlayer"));
}

bool MatchLink::consume_energy()
{
    auto* energy = find_service<MatchEnergy>();
    // The order matters, since consume_for_match really pays. It is reached only if there is an
    // energy service and the match isn't free; in the other cases the answer is true at no cost.
    return !energy || MatchCalls::is_free(match_event_id) || energy->consume_for_match(match_id);
}

void MatchLink::_apply_match_freestyle(const Json& start)
{
    const std::string variant = text_in(dictionary_in(start, "freestyle"), "variant");
    // An unknown or missing variant sets "", which also clears the variant of the match before.
    service<GameSetup>().freestyle_variant = FreestyleVariant::is_known(variant) ? variant : "";
}

void MatchLink::_apply_motion_styles(const Json& start)
{
    auto* styles = find_service<PawnMotionStyles>();
    if (!styles)
        return;
    // Seats without a style in this start would otherwise keep the one from an earlier match.
    styles->clear_remote();
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        if (const Json& style = dictionary_in(dictionary_in(start, "motionStyles"), std::to_string(seat));
            !style.empty())
            styles->set_remote(seat, PawnMotionStyle::from_wire(style));
}

// ---------------------------------------------------------------------------------------------------------------------
// Messages during the match

void MatchLink::_hold_gameplay_messages()
{
    _holding_gameplay_messages = true;
    // Messages still waiting from before belong to a state that the new start or snapshot
    // replaces.
    _held_gameplay_messages.clear();
}

void MatchLink::release_gameplay_messages()
{
    _holding_gameplay_messages = false;
    // The queue is emptied before the first emit, so a listener that holds or drops messages
    // doesn't change the list being walked. The flag is already down, so a message that arrives
    // during the loop is emitted at once, ahead of those still to come.
    for (const auto& [op, payload] : std::exchange(_held_gameplay_messages, {}))
        _emit_gameplay_message(op, payload);
}

// Undoes all that waiting and watching have set up: the queue, the expected snapshot, the
// spectating state and the count.
void MatchLink::_drop_held_gameplay_messages()
{
    _holding_gameplay_messages = false;
    _held_gameplay_messages.clear();
    _expecting_spectate_snapshot = false;
    _spectate_snapshot = Json::object();
    if (auto* setup = find_service<GameSetup>())
        setup->end_spectating();
    // Listeners hear of the count only if it changes.
    if (spectator_count != 0)
        _set_spectator_count(0);
}

void MatchLink::_emit_gameplay_message(Op op, const Json& payload)
{
    GameEvents& events = _events();
    switch (op) {
    case Op::ROLL_RESULT:
        return events.net_roll_result.emit(payload);
    case Op::MOVE_APPLIED:
        return events.net_move_applied.emit(payload);
    case Op::TURN_CHANGED:
        return events.net_turn_changed.emit(int32_in(payload, "previous"), int32_in(payload, "next"),
            int32_in(payload, "turnTimerSec"), int32_in(payload, "strikes"));
    case Op::GAME_OVER:
        return events.net_game_over.emit(_seats_in(payload, "ranking"));
    case Op::PLAYER_LEFT:
        // A message without a reason counts as a lost connection.
        return events.net_player_left.emit(int32_in(payload, "seat", -1), text_in(payload, "reason", "disconnected"));
    case Op::ARSENAL_STATE:
        return events.net_arsenal_state.emit(payload);
    case Op::ARSENAL_PRIVATE:
        return events.net_arsenal_private.emit(payload);
    case Op::ARSENAL_EVENT:
        return events.net_arsenal_event.emit(payload);
    case Op::DICE_POOL_UPDATED:
        return events.net_dice_pool_updated.emit(payload);
    case Op::RUNNER_CYCLE:
        return events.net_runner_cycle.emit(payload);
    case Op::RUNNER_MOVE:
        return events.net_runner_move.emit(payload);
    case Op::RUNNER_STATE:
        return events.net_runner_state.emit(payload);
    case Op::RUNNER_MINE:
        return events.net_runner_mine.emit(payload);
    case Op::RUNNER_WAVE:
        return events.net_runner_wave.emit(payload);
    case Op::PLAYER_AWAY:
        return events.net_player_away.emit(int32_in(payload, "seat", -1), bool_in(payload, "away"));
    case Op::CAUGHT_UP:
        return caught_up.emit(int32_in(payload, "turnTimerSec"), int32_in(payload, "strikes"));
    default:
        break;
    }
}

void MatchLink::_reject(const Json& payload)
{
    GameEvents& events = _events();
    const std::string reason = text_in(payload, "reason", "?");
    const int op = int32_in(payload, "op", -1);
    // The prefix of the reason selects the listener, and the first match wins. A refused motion
    // style is dropped silently. Runner intents are also recognized by their op, for reasons
    // without the prefix: "bad_move" for INTENT_RUNNER_MINE goes to net_runner_rejected, not to
    // net_intent_rejected.
    if (reason.starts_with("chat_"))
        events.net_game_chat_rejected.emit(reason);
    else if (reason.starts_with("reaction_"))
        events.net_reaction_rejected.emit(reason);
    else if (reason.starts_with("loadout_"))
        events.net_loadout_rejected.emit(reason);
    else if (reason.starts_with("motion_"))
        return;
    else if (reason.starts_with("runner_") || op == int(Op::INTENT_RUNNER_MOVE) || op == int(Op::INTENT_RUNNER_MINE))
        events.net_runner_rejected.emit(reason, text_in(payload, "action"));
    else if (reason.starts_with("lobby_"))
        events.net_lobby_rejected.emit(reason);
    else {
        log_warning("NetworkManager: intention rejetée par le serveur ({})", reason);
        events.net_intent_rejected.emit(reason, op, int32_in(payload, "index", -1));
    }
}

void MatchLink::_apply_lobby_state(const Json& payload)
{
    // Kept whole, because get_match_stake may read the stake from it before the match starts.
    last_lobby_state = payload;
    // A state without a code leaves the known one in place.
    if (const std::string code = text_in(payload, "code"); !code.empty())
        private_match_code = code; // players who were invited don't know it yet
    _events().net_lobby_state.emit(int32_in(payload, "playerCount"), int32_in(payload, "countdownSec", -1),
        int32_in(payload, "targetSize", MAX_QUICK_MATCH_PLAYERS), text_in(payload, "hostUserId"));
}

void MatchLink::_on_loadout_changed(const Json& payload)
{
    const int seat = int32_in(payload, "seat", -1);
    if (!BoardConfig::is_seat(seat))
        return;
    const std::string skin = text_in(payload, "skin"), yard = text_in(payload, "yard");
    const auto note = [&](const char* key, const std::string& look) {
        // Writes the new look into the stored start, so that whoever reads it later sees the
        // current look, not the first. A missing key is created as null here and then made an
        // object.
        Json& looks = _last_match_start[key];
        if (!looks.is_object())
            looks = Json::object();
        looks[std::to_string(seat)] = look;
    };
    note("equippedSkins", skin);
    note("equippedYards", yard);
    // Emitted after both notes, so that listeners who look into the stored start find the new
    // values.
    _events().net_loadout_changed.emit(seat, skin, yard, int32_in(payload, "changesLeft", -1));
    const auto& setup = service<GameSetup>();
    // The player's own seat is left out, except while watching, when the seats belong to others.
    if (!setup.is_local_seat(seat) || setup.spectating)
        _events().seat_look_changed.emit(seat);
}

void MatchLink::_set_spectator_count(int count)
{
    spectator_count = count;
    spectator_count_changed.emit(count);
}

bool MatchLink::is_bot_seat(int seat) const
{
    const std::vector<int> seats = ints_in(_last_match_start, "botSeats");
    return std::ranges::find(seats, seat) != seats.end();
}

bool MatchLink::is_bot_user_id(const std::string& user_id) const
{
    const Json& seats = dictionary_in(_last_match_start, "seatOfUser");
    // A user without an entry is no bot; the test keeps the fallback of -1 from being looked up as
    // a seat.
    return seats.contains(user_id) && is_bot_seat(int32_in(seats, user_id, -1));
}

Json MatchLink::get_match_stake() const
{
    // contains() comes first because a const JSON object must not be indexed with a missing key.
    const bool is_in_start = _last_match_start.contains("stake") && _last_match_start["stake"].is_object();
    // A stake in the start wins even if its amount is 0, in which case the lobby's stake isn't
    // tried.
    const Json& stake = dictionary_in(is_in_start ? _last_match_start : last_lobby_state, "stake");
    // A missing, zero or negative amount gives an empty object, so callers need only test for
    // that.
    return int_in(stake, "amount") > 0 ? stake : Json::object();
}
