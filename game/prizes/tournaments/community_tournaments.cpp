/*
 * Turns operations on player-organised tournaments into named remote calls, and their JSON replies
 * into typed results. The shared path is `_ask()`, which sends the request through
 * `EconomyManager`, fills in the common fields and lets a reader function extract the rest.
 * Joining, leaving, creating and cancelling also pass through `_then_refresh()`, so that their
 * callers resume after the event list has been fetched again, unless the connection failed.
 */
#include "game/prizes/tournaments/community_tournaments.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/session/saved_account.h"
#include "game/prizes/events/event_manager.h"
#include "game/prizes/tournaments/tournament_link.h"

void CommunityTournaments::ready()
{
    // A provider that was set earlier is kept. There must be one from here on, as `_with_device()`
    // calls it unchecked and an empty `std::function` throws.
    if (!device_id_provider)
        device_id_provider = device_identifier;
    // Banners fetched for one player aren't carried over to the next.
    service<BackendTransport>().player_changed.connect(this, [this] { _banners.clear(); });
}

// Accepts a bare code or a link's query: "?c=abc234&x=1" is cut to "abc234", then becomes
// "ABC234".
std::string CommunityTournaments::normalize_code(std::string_view text)
{
    std::string code = trimmed(text);
    if (const auto place = code.find("c="); place != code.npos)
        code = split(code.substr(place + 2), "&")[0];
    // Must precede the filter, which keeps only capitals and digits and would strip "abc234" down
    // to "234".
    code = upper(code);
    std::erase_if(code, [](char sign) { return !(sign >= 'A' && sign <= 'Z') && !(sign >= '0' && sign <= '9'); });
    // What the filter leaves can still have the wrong form, so the final decision is left to the
    // same class that reads links.
    return TournamentLink::is_valid_code(code) ? code : "";
}

// ---------------------------------------------------------------------------------------------------------------------
// Requests to the back end

Json CommunityTournaments::_with_device(Json payload) const
{
    // Without an id the key is left out, not sent as an empty string.
    if (const std::string device = device_id_provider(); !device.empty())
        payload["device"] = device;
    return payload;
}

// The parameters are taken by value because the coroutine needs them across its wait, when the
// caller's temporaries may be gone. Callers name `Result` explicitly, since it can't be deduced
// from a lambda.
template <class Result>
Task<Result> CommunityTournaments::_ask(std::string rpc, Json payload, void (*read)(const Json& reply, Result& result))
{
    Result result;
    result.raw = co_await service<EconomyManager>().call_server_async(std::move(rpc), std::move(payload));
    result.ok = bool_in(result.raw, "ok");
    result.error = text_in(result.raw, "error");
    // Runs for refusals too, so a reader must cope with a reply that lacks its fields.
    read(result.raw, result);
    co_return result;
}

// For replies that matter only for their success or error, hence the empty reader.
Task<CallResult> CommunityTournaments::_call(std::string rpc, Json payload)
{
    return _ask<CallResult>(std::move(rpc), std::move(payload), [](const Json&, CallResult&) { });
}

/// Also refreshes after a refusal: the request may have succeeded earlier, and only the reply got lost.
template <class Result> Task<Result> CommunityTournaments::_then_refresh(Task<Result> call)
{
    Result result = co_await std::move(call);
    // If the connection failed, the result is returned at once, without trying a refresh over the
    // same connection.
    if (result.error == EconomyManager::ERROR_OFFLINE || result.error == "network_error")
        co_return result;
    // A refresh that is already running was started before the change, so wait for it and start another one.
    while (co_await service<EventManager>().refresh_remote_async() == "busy")
        co_await seconds(0.1, Pace::REAL);
    // This is the outcome of the request itself. A refresh that fails ends the loop as well and
    // isn't reported here.
    co_return result;
}

// Joining and leaving

Task<TournamentPreview> CommunityTournaments::resolve_code_async(std::string code)
{
    return _ask<TournamentPreview>("rpc_community_tournament_resolve_code", {{"code", code}}, tournament_preview_in);
}

Task<EnteredTournament> CommunityTournaments::join_async(std::string code, std::string event_id)
{
    // Exactly one key is sent, and the code wins if both are given.
    const Json wish = code.empty() ? Json{{"event_id", event_id}} : Json{{"code", code}};
    return _then_refresh(_ask<EnteredTournament>(
        "rpc_community_tournament_join", _with_device(wish), [](const Json& reply, EnteredTournament& entered) {
            entered.event_id = text_in(reply, "event_id");
            entered.entry_fee = int32_in(reply, "entry_fee");
            entered.already = bool_in(reply, "already");
        }));
}

Task<LeftTournament> CommunityTournaments::leave_async(std::string event_id)
{
    return _then_refresh(_ask<LeftTournament>("rpc_community_tournament_leave", {{"event_id", event_id}},
        [](const Json& reply, LeftTournament& left) { left.refunded = bool_in(reply, "refunded"); }));
}

Task<MyTournaments> CommunityTournaments::fetch_mine_async()
{
    return _ask<MyTournaments>("rpc_community_tournament_mine", Json::object(), my_tournaments_in);
}

Task<FetchedBracket> CommunityTournaments::fetch_bracket_async(std::string event_id, bool checks_in)
{
    Json wish{{"event_id", event_id}};
    // Added only on demand, so that merely looking at the bracket doesn't confirm the player's
    // presence.
    if (checks_in)
        wish["checkin"] = true;
    return _ask<FetchedBracket>("rpc_community_bracket", wish, [](const Json& reply, FetchedBracket& fetched) {
        // If the bracket is missing or null, `fetched.bracket` keeps its default value, even if
        // `ok` is true.
        if (const auto bracket = reply.find("bracket"); bracket != reply.end() && bracket->is_object())
            fetched.bracket = tournament_bracket_in(*bracket);
    });
}

Task<CallResult> CommunityTournaments::report_async(std::string event_id, std::string reason, std::string details)
{
    return _call(
        "rpc_community_tournament_report", {{"event_id", event_id}, {"reason", reason}, {"details", trimmed(details)}});
}

// Organising

Task<OrganizerProfile> CommunityTournaments::fetch_profile_async()
{
    return _ask<OrganizerProfile>("rpc_community_tournament_profile", Json::object(), organizer_profile_in);
}

// `reference` is passed on unchanged, so a caller that tries again after a lost reply must send
// the same one to avoid a second tournament.
Task<CreatedTournament> CommunityTournaments::create_async(NewTournament tournament)
{
    Json wish{{"display_name", tournament.display_name}, {"description", tournament.description},
        {"visibility", tournament.visibility}, {"starts_in_s", tournament.starts_in_s},
        {"duration_s", tournament.duration_s}, {"match_party_size", tournament.match_party_size},
        {"max_players", tournament.max_players}, {"theme_color", tournament.theme_color},
        {"entry_fee", tournament.entry_fee}, {"format", tournament.format}, {"reference", tournament.reference}};
    // An unset round length is left out of the request instead of being sent as 0.
    if (tournament.round_minutes)
        wish["round_minutes"] = *tournament.round_minutes;
    return _then_refresh(_ask<CreatedTournament>(
        "rpc_community_tournament_create", _with_device(wish), [](const Json& reply, CreatedTournament& created) {
            created.event_id = text_in(reply, "event_id");
            created.invite_code = text_in(reply, "invite_code");
        }));
}

Task<CallResult> CommunityTournaments::cancel_async(std::string event_id)
{
    // The reply holds no new state, so the refresh is what brings the cancellation into the event
    // list.
    return _then_refresh(_call("rpc_community_tournament_cancel", {{"event_id", event_id}}));
}

Task<CallResult> CommunityTournaments::apply_partner_async(PartnerForm form)
{
    return _call("rpc_community_partner_apply",
        {{"link", trimmed(form.link)}, {"city", trimmed(form.city)}, {"country", trimmed(form.country)},
            {"message", trimmed(form.message)}, {"followers", form.followers}});
}

Task<CallResult> CommunityTournaments::set_payment_details_async(
    std::string holder, std::string phone, std::string operator_id)
{
    // The keys differ from the parameter names: `holder` is sent as "name" and `operator_id` as
    // "operator", which is a reserved word in C++.
    return _call("rpc_community_payment_details_set",
        {{"name", trimmed(holder)}, {"phone", trimmed(phone)}, {"operator", operator_id}});
}
