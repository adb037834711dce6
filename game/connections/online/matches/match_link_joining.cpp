/*
 * Gets the player into matches and out of them again: quick, event, private, ranked, watched and
 * resumed ones. A call starts a run with `_begin_joining()`, usually asks the back end for a match
 * id, and hands it to `_join()`, which alone makes a match the current one. Any wait may outlast
 * the player's interest, so runs are checked again afterwards, and a join that succeeds too late
 * is undone. Leaving a match or losing the socket ends the pending runs. Failures leave a code
 * behind that `take_join_error_message()` turns into text.
 */
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/scene/within.h"
#include "game/connections/online/matches/join_refusal.h"
#include "game/connections/online/matches/match_link.h"
#include "game/connections/online/remote_config.h"
#include "game/ludo/match/game_events.h"

// Joining and leaving matches.

#ifdef NDEBUG
static constexpr bool IS_FOR_DEVELOPERS = false;
#else
// A constant instead of conditional code further down, so that both kinds of build compile the
// same statements.
static constexpr bool IS_FOR_DEVELOPERS = true;
#endif

using Denial = std::pair<std::string_view, const char*>;

/// The first code that occurs in the text of a failure counts.
static constexpr Denial JOIN_DENIALS[] = {
    {"suspended", "Votre compte est suspendu. Consultez vos notifications."},
    {"match_full", "Cette partie est complète."},
    {"match_in_progress", "Cette partie a déjà commencé."},
    {"kicked", "L'hôte t'a retiré de ce salon."},
    {"insufficient_funds", "Tu n'as pas assez de pièces pour cette table."},
    {"stake_unavailable", "Cette table à mise n'est pas disponible pour le moment."},
    {"bracket_not_started", "Le premier tour n'a pas encore commencé."},
    {"bracket_not_checked_in", "Tu n'as pas fait le check-in : tu ne joues pas ce tournoi."},
    {"bracket_wait_next", "Ta partie de ce tour est finie. Attends le tour suivant."},
    {"bracket_bye", "Tu es exempt ce tour : tu passes sans jouer."},
    {"bracket_eliminated", "Tu es éliminé de ce tournoi."},
    {"not_your_match", "Cette table est réservée à deux autres joueurs."},
    {"event_unavailable", "Cet événement n'est plus ouvert."},
    {"spectate_disabled", "Regarder les parties n'est pas disponible pour le moment."},
    {"spectate_not_started", "Cette partie n'a pas encore commencé."},
    {"spectate_over", "Cette partie est terminée."},
    {"spectate_private", "Les salons privés ne peuvent pas être regardés."},
    {"spectate_target_gone", "Ton ami n'est plus dans cette partie."},
    {"spectate_full", "Il y a déjà trop de monde pour regarder cette partie."},
    {"spectate_not_friends", "Tu ne peux regarder que les parties de tes amis."},
    {"spectate_declined", "Un joueur de cette partie ne souhaite pas être regardé."},
    {"spectate_busy", "Tu es déjà dans une partie."},
};

// Compares the whole code, unlike `_note_join_failure()`, which searches within a longer text.
// Returns null for an unknown code; the text still has to go through `tr()`.
static const char* _text_for(std::string_view code)
{
    const auto* denial = std::ranges::find(JOIN_DENIALS, code, &Denial::first);
    return denial == std::end(JOIN_DENIALS) ? nullptr : denial->second;
}

std::string join_refusal_text(std::string_view code)
{
    const char* text = _text_for(code);
    return text ? tr(text) : "";
}

std::string MatchLink::take_join_error_message(const std::string& fallback)
{
    // Taking the code out is what makes each reason appear once; a second call gets the fallback.
    const std::string denial = std::exchange(_last_join_denial, "");
    // This code has no entry in the table, since its text comes from the refusal itself.
    if (denial == RemoteConfig::FEATURE_DISABLED_ERROR)
        return _last_disabled_message;
    const std::string text = join_refusal_text(denial);
    return text.empty() ? fallback : text;
}

void MatchLink::_note_join_failure(const BackendAnswer& answer, const std::string& context)
{
    const std::string fault = answer.fault();
    // Status 0 stands for no reply at all. Callers use this to tell a refusal from a broken line.
    _is_join_refused = answer.status != 0;
    // The fault may hold more than the code, so it is searched. What is stored is the bare code,
    // which `find_quick_match_async()` compares exactly when it decides whether to try again.
    const auto* denial =
        std::ranges::find_if(JOIN_DENIALS, [&](const Denial& entry) { return fault.find(entry.first) != fault.npos; });
    _last_join_denial = denial == std::end(JOIN_DENIALS) ? "" : denial->first;
    log_warning("NetworkManager: {} ({})", context, fault);
}

bool MatchLink::_note_feature_disabled(const Json& reply)
{
    // Replies to calls that aren't procedures only name the feature.
    if (text_in(reply, "error") != RemoteConfig::FEATURE_DISABLED_ERROR && text_in(reply, "feature").empty())
        return false;
    _last_join_denial = RemoteConfig::FEATURE_DISABLED_ERROR;
    auto* config = find_service<RemoteConfig>();
    // Without the service, the message in the reply is used as it is.
    _last_disabled_message = config ? config->note_server_refusal(reply) : text_in(reply, "message");
    return true;
}

/// Clears what belongs to an earlier match. Has to be called before joining, since messages may arrive before the
/// reply.
Generation::Run MatchLink::_begin_joining()
{
    // `match_id` isn't touched here: it is replaced when a join succeeds or cleared when the match
    // is forgotten.
    _last_match_start = last_lobby_state = Json::object();
    private_match_code.clear();
    local_seat = -1;
    _last_join_denial.clear();
    _is_join_refused = false;
    // A new run makes earlier ones stale, so a call that is still waiting gives up at its next
    // `is_current()` check.
    return _joinings.begin();
}

Task<Json> MatchLink::_ask(std::string id, Json payload, std::string context)
{
    const BackendAnswer answer = co_await call_async(std::move(id), std::move(payload));
    if (!answer.is_ok())
        log_warning("NetworkManager: échec du RPC {} ({})", context, answer.fault());
    // Null means that the call failed or that its body isn't an object. An empty object counts as
    // a reply, so callers have to test for null.
    co_return answer.is_ok() && answer.body.is_object() ? answer.body : Json();
}

Task<bool> MatchLink::_join(
    std::string id, OnlineMatchType::Kind kind, Generation::Run joining, std::string context, Json how)
{
    // The waits before this call may have outlived the run or the socket. Returning here notes no
    // denial.
    if (!joining.is_current() || !is_socket_connected())
        co_return false;
    // Set before the call, so that `coming_match_id()` already names this match if its messages
    // overtake the reply.
    _joining_id = id;
    how["match_id"] = id;
    // Has to be read before `how` is moved into the call.
    const bool returns = bool_in(how, "back");
    const BackendAnswer answer =
        co_await late_call_async("join_match", std::move(how), [this, id, returns](const BackendAnswer&) {
            const bool tries_again = returns && coming_match_id().empty(); // leaving would cost the player the seat
            if (id != match_id && id != _joining_id && !tries_again)
                _send_leave(id);
        });
    // After a newer call, `_joining_id` may belong to that one, so it isn't cleared here. A join
    // that succeeded for a stale run is left, except when the same match is current or being
    // joined again, as leaving would then also remove the player from the newer attempt.
    if (!joining.is_current()) {
        if (answer.is_ok() && id != match_id && id != _joining_id)
            _send_leave(id);
        co_return false;
    }
    _joining_id.clear();
    if (!answer.is_ok()) {
        _note_join_failure(answer, context);
        co_return false;
    }
    watch_line(kind != OnlineMatchType::PRIVATE); // a private room waits for players who switch apps to share its code
    match_id = id;
    match_kind = kind;
    // Callers that know of an event fill this in after the join.
    match_event_id.clear();
    spectator_count = 0;
    match_joined.emit();
    co_return true;
}

// ---------------------------------------------------------------------------------------------------------------------

Task<bool> MatchLink::find_quick_match_async(int party_size, std::string event_id, std::string table)
{
    if (!is_socket_connected()) {
        log_warning("NetworkManager: find_quick_match_async() appelé sans socket connecté");
        co_return false;
    }
    const auto joining = _begin_joining();
    // The player may leave or start another join while the line is being checked.
    if (!co_await confirm_line_async() || !joining.is_current())
        co_return false;
    Json request{{"size", party_size}, {"eventId", event_id}};
    if (!table.empty())
        request["table"] = table;
    // Another player may be quicker to take the last seat.
    for (int tries = 0; tries < 3; tries++) {
        // The request is copied, not moved, because a later try needs it again.
        const Json reply = co_await _ask("rpc_find_or_create_quick_match", request, "quick match");
        if (reply.is_null() || _note_feature_disabled(reply))
            co_return false;
        const std::string id = text_in(reply, "matchId"), error = text_in(reply, "error");
        // A known code is kept for `take_join_error_message()`. An unknown one without a match id
        // is just logged.
        if (_text_for(error))
            _last_join_denial = error;
        else if (id.empty())
            log_warning("NetworkManager: réponse RPC quick match invalide : {}", to_text(reply));
        if (id.empty())
            co_return false;
        const auto kind = event_id.empty() ? OnlineMatchType::QUICK : OnlineMatchType::EVENT;
        if (co_await _join(id, kind, joining, "échec pour rejoindre le match")) {
            match_event_id = event_id;
            co_return true;
        }
        // Another search only helps if the match filled up or started between the reply and the
        // join. Any other failure ends the search, as does a stale run. After the third try the
        // last denial remains, so the player still gets a reason.
        if (!joining.is_current() || (_last_join_denial != "match_full" && _last_join_denial != "match_in_progress"))
            co_return false;
    }
    co_return false;
}

Task<std::string> MatchLink::create_private_match_async(int size, Json scenario, std::string variant, bool dev_bots)
{
    if (!is_socket_connected()) {
        log_warning("NetworkManager: create_private_match_async() appelé sans socket connecté");
        co_return "";
    }
    const auto joining = _begin_joining();
    if (!co_await confirm_line_async() || !joining.is_current())
        co_return "";
    Json request{{"size", size}};
    if (!variant.empty())
        request["freestyle"] = variant;
    if (IS_FOR_DEVELOPERS && dev_bots)
        request["bots"] = true;
    if (IS_FOR_DEVELOPERS && !scenario.empty())
        request["scenario"] = scenario;
    const Json reply = co_await _ask("rpc_create_private_match", std::move(request), "création de salle");
    if (reply.is_null() || _note_feature_disabled(reply))
        co_return "";
    const std::string id = text_in(reply, "matchId"), code = text_in(reply, "code");
    // The code is required as well as the id, since it is this function's result, and "" would
    // mean failure.
    if (id.empty() || code.empty()) {
        log_warning("NetworkManager: réponse RPC création de salle invalide : {}", to_text(reply));
        co_return "";
    }
    if (!co_await _join(id, OnlineMatchType::PRIVATE, joining, "échec pour rejoindre la salle créée"))
        co_return "";
    // Stored after the join, so that a failed attempt leaves no code behind.
    private_match_code = code;
    co_return code;
}

Task<MatchLink::Joined> MatchLink::join_match_by_code_async(std::string code)
{
    if (!is_socket_connected()) {
        log_warning("NetworkManager: join_match_by_code_async() appelé sans socket connecté");
        co_return Joined{false, "no_socket"};
    }
    const auto joining = _begin_joining();
    if (!co_await confirm_line_async() || !joining.is_current())
        co_return Joined{false, "no_socket"};
    const Json reply = co_await _ask("rpc_join_match_by_code", {{"code", code}}, "rejoindre par code");
    if (reply.is_null())
        co_return Joined{false, "rpc_failed"};
    // A reply without "ok" is treated like a failed call. With "ok" set to false, the back end's
    // own error code is passed on, or "unknown" if it gives none.
    if (!reply.contains("ok")) {
        log_warning("NetworkManager: réponse RPC rejoindre par code invalide : {}", to_text(reply));
        co_return Joined{false, "rpc_failed"};
    }
    if (!bool_in(reply, "ok")) {
        // Called for its side effect of keeping the message; the join has failed whatever it
        // returns.
        _note_feature_disabled(reply);
        co_return Joined{false, text_in(reply, "error", "unknown")};
    }
    if (!co_await _join(text_in(reply, "matchId"), OnlineMatchType::PRIVATE, joining, "échec pour rejoindre le match"))
        co_return Joined{false, "join_failed"};
    private_match_code = code;
    co_return Joined{true};
}

Task<MatchLink::Joined> MatchLink::join_match_by_id_async(std::string target_match_id, OnlineMatchType::Kind kind)
{
    if (!is_socket_connected()) {
        log_warning("NetworkManager: join_match_by_id_async() appelé sans socket connecté");
        co_return Joined{false, "no_socket"};
    }
    if (target_match_id.empty())
        co_return Joined{false, "invalid_match"};
    const auto joining = _begin_joining();
    // A stale run needs no check here, because `_join()` starts with one.
    if (!co_await confirm_line_async())
        co_return Joined{false, "no_socket"};
    const bool is_in = co_await _join(target_match_id, kind, joining, "échec pour rejoindre le match invité");
    // Separates a refusal from silence: an answer with a status other than 0 gives "join_failed",
    // while status 0 gives "no_socket".
    co_return Joined{is_in, is_in ? "" : _is_join_refused ? "join_failed" : "no_socket"};
}

// ---------------------------------------------------------------------------------------------------------------------
// Ranked

Task<bool> MatchLink::find_ranked_match_async(int party_size)
{
    if (!is_socket_connected()) {
        log_warning("NetworkManager: find_ranked_match_async() appelé sans socket connecté");
        co_return false;
    }
    const auto joining = _begin_joining();
    // Withdraws a search that nobody wants any more. It serves both a reply that comes after the
    // wait was given up and one that comes in time for a stale run; otherwise the back end would
    // go on searching with a ticket that isn't stored here.
    const auto stop = [this](const BackendAnswer& found) {
        if (is_socket_connected())
            socket_call_async("stop_search", {{"ticket", text_in(found.body, "ticket")}});
    };
    const BackendAnswer answer = co_await late_call_async("search_match", {{"count", party_size}}, stop);
    if (!answer.is_ok()) {
        _note_join_failure(answer, "échec de la mise en file Classée");
        // Has to follow `_note_join_failure()`, which would otherwise overwrite the denial set
        // here.
        _note_feature_disabled(answer.body);
        co_return false;
    }
    const std::string ticket = text_in(answer.body, "ticket");
    if (!joining.is_current()) {
        stop(answer);
        co_return false;
    }
    // From here on `is_searching_ranked()` is true, and a found match is recognised by this
    // ticket.
    _ranked_matchmaker_ticket = ticket;
    ranked_party_size = party_size;
    co_return true;
}

Task<> MatchLink::cancel_ranked_queue_async()
{
    // The ticket is taken before the wait, so the search counts as over at once and a match
    // announced in the meantime is ignored.
    const std::string ticket = std::exchange(_ranked_matchmaker_ticket, "");
    if (is_socket_connected() && !ticket.empty())
        co_await socket_call_async("stop_search", {{"ticket", ticket}});
}

Task<> MatchLink::_on_received_matchmaker_matched(Json message)
{
    // Ignores matches for a search that was cancelled or replaced.
    if (_ranked_matchmaker_ticket.empty() || text_in(message, "ticket") != _ranked_matchmaker_ticket)
        co_return;
    _ranked_matchmaker_ticket.clear();
    const auto joining = _begin_joining();
    // The ticket is gone by now, so this flag keeps `is_searching_ranked()` true during the join.
    Raised is_joining(_ranked_joining);
    const bool is_in = co_await _join(
        text_in(message, "match_id"), OnlineMatchType::RANKED, joining, "échec pour rejoindre le match Classé");
    // Lowered before the signals, so that their listeners don't find the player still searching.
    is_joining.lower();
    // A player who has left or begun another join gets neither signal.
    if (!joining.is_current())
        co_return;
    auto& events = service<GameEvents>();
    is_in ? events.net_ranked_matched.emit() : events.net_connection_lost.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Joining in the middle of a match

Task<Json> MatchLink::_join_running_match(
    std::string id, OnlineMatchType::Kind kind, Generation::Run joining, std::string context, Json how)
{
    // Prepared before the join, because the snapshot may arrive ahead of the reply.
    _spectate_snapshot = Json::object();
    _expecting_spectate_snapshot = true;
    const bool is_in = co_await _join(std::move(id), kind, joining, std::move(context), std::move(how));
    // Looks for the snapshot every 0.05 seconds, which makes about 100 rounds in the 5 seconds
    // allowed. Leaving the match ends the wait early.
    for (double waited = 0;
        is_in && joining.is_current() && _spectate_snapshot.empty() && waited < SPECTATE_SNAPSHOT_TIMEOUT_SEC;
        waited += 0.05)
        co_await seconds(0.05, Pace::REAL);
    if (!joining.is_current()) // a newer call may be waiting for its own snapshot
        co_return Json();
    _expecting_spectate_snapshot = false;
    const Json snapshot = std::exchange(_spectate_snapshot, Json::object());
    // Without a snapshot there is nothing to show, so the match is left again. The caller still
    // gets the empty object, which tells this case from the null of a failed join.
    if (is_in && snapshot.empty())
        leave_match_async();
    co_return is_in ? snapshot : Json();
}

Task<Json> MatchLink::return_to_match_async(
    std::string former_match_id, OnlineMatchType::Kind kind, std::string event_id)
{
    const auto joining = _begin_joining();
    const Json snapshot = co_await _join_running_match(
        former_match_id, kind, joining, "échec du retour dans la partie", {{"back", true}});
    const Json& start = dictionary_in(snapshot, "start");
    // A failed join, a missing snapshot and a player without a seat all end up as -1 and are
    // handled together below.
    const int seat = int32_in(dictionary_in(start, "seatOfUser"), get_user_id(), -1);
    if (!BoardConfig::is_seat(seat)) {
        // Keeps a refusal that `_join()` has noted and adds the case where the join worked but
        // brought no seat. After a null snapshot the flag stays as it was, so a lost line isn't
        // mistaken for a refusal.
        _is_join_refused |= !snapshot.is_null();
        co_return Json();
    }
    local_seat = seat;
    match_event_id = event_id;
    private_match_code = text_in(start, "code");
    // Overrides the choice made in `_join()`: a private match that is already running is watched
    // closely too, unlike a room that waits for players.
    watch_line(true);
    co_return snapshot;
}

Task<MatchLink::Watched> MatchLink::spectate_async(std::string spectate_match_id, std::string target_user_id)
{
    if (!is_socket_connected())
        co_return Watched{false, tr("Connexion indisponible.")};
    // Checked before `_begin_joining()`, which would clear the seat and the start data of the
    // match in progress.
    if (!match_id.empty())
        co_return Watched{false, tr(_text_for("spectate_busy"))};
    if (spectate_match_id.empty() || target_user_id.empty())
        co_return Watched{false, tr(_text_for("spectate_target_gone"))};
    const auto joining = _begin_joining();
    const Json snapshot = co_await _join_running_match(spectate_match_id, OnlineMatchType::UNKNOWN, joining,
        "échec pour regarder le match", {{"spectate_of", target_user_id}});
    // Null means that joining failed, possibly with a noted reason. Empty means that the snapshot
    // was late and the match has been left already. On success `local_seat` stays -1, as a
    // spectator has no seat.
    if (snapshot.is_null())
        co_return Watched{false, take_join_error_message(tr("Impossible de regarder cette partie."))};
    if (snapshot.empty())
        co_return Watched{false, tr("Impossible de rejoindre cette partie pour le moment.")};
    co_return Watched{true, "", snapshot};
}

// ---------------------------------------------------------------------------------------------------------------------
// Leaving

void MatchLink::_send_leave(const std::string& id)
{
    // Leaves the match state alone, so it can be used for a match other than the current one. The
    // reply isn't awaited.
    if (is_socket_connected())
        socket_call_async("leave_match", {{"match_id", id}});
}

void MatchLink::_forget_match()
{
    watch_line(false);
    match_id.clear();
    match_kind = OnlineMatchType::UNKNOWN;
    match_event_id.clear();
    local_seat = -1;
    _joining_id.clear();
    // Makes pending joins stale. If one of them still succeeds, `_join()` sees this and leaves
    // that match.
    _joinings.end_all();
}

/// Forgets the match at once, so that the next one can be joined before the back end has replied.
Task<> MatchLink::leave_match_async()
{
    // Copied because `_forget_match()` clears the member, while the id is needed for the call at
    // the end. With no current match, the function still calls off a pending join.
    const std::string former_id = match_id;
    // Emitted before anything is cleared, so listeners can still read which match it was.
    if (!former_id.empty())
        match_left.emit();
    _forget_match();
    _last_match_start = last_lobby_state = Json::object();
    private_match_code.clear();
    _drop_held_gameplay_messages();
    if (!former_id.empty() && is_socket_connected())
        co_await socket_call_async("leave_match", {{"match_id", former_id}});
}

void MatchLink::_on_socket_lost()
{
    // Unlike leaving, this neither emits `match_left` nor tells the back end, and it keeps the
    // start data and the lobby state.
    _forget_match();
    _drop_held_gameplay_messages();
    // Without a ticket, a later match message for the old search is ignored.
    _ranked_matchmaker_ticket.clear();
}
