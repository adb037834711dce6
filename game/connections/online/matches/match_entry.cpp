/*
 * Prepares the shared GameSetup for a match and then opens its scene. A match that has just
 * started uses the start that NetworkManager already holds. For a match in progress, rejoined or
 * watched, the start is taken from a snapshot, stored, and announced before the scene opens.
 * Watching also validates the snapshot first and gives the player no seat.
 */
#include "game/connections/online/matches/match_entry.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_setup.h"

static void _open_match()
{
    service<NavStack>().reset(std::string(NavStack::MATCH_SCENE));
}

void MatchEntry::enter_lobby(std::string_view beneath)
{
    auto& nav = service<NavStack>();
    if (!nav.is_loading())
        return nav.reset(std::string(LOBBY_SCENE), {std::string(beneath)});
    auto& network = service<NetworkManager>();
    // Neither call is awaited, so this returns before the queue and the match are really left.
    network.cancel_ranked_queue_async();
    network.leave_match_async();
}

static void _set_up_match()
{
    const auto& network = service<NetworkManager>();
    const Json start = network.last_match_start();
    auto& setup = service<GameSetup>();
    // Comes before the assignments, so that nothing it resets can overwrite them.
    setup.end_spectating();
    setup.mode = GameSetup::ONLINE;
    setup.local_seat = network.local_seat;
    setup.player_count = int(list_in(start, "activePlayers").size());
    setup.online_match_type = network.match_kind;
    // Cleared for other kinds of match, so that the id of an earlier event doesn't linger.
    setup.active_event_id = network.match_kind == OnlineMatchType::EVENT ? network.match_event_id : "";
    setup.online_server_defers_moves = bool_in(start, "deferredMoves");
}

void MatchEntry::enter_started_match()
{
    _set_up_match();
    _open_match();
}

void MatchEntry::enter_match_again(const Json& snapshot)
{
    auto& network = service<NetworkManager>();
    // Must come before _set_up_match, which reads the player count and the deferred moves from the
    // stored start.
    network.set_match_start(dictionary_in(snapshot, "start"));
    _set_up_match();
    auto& setup = service<GameSetup>();
    // Set after _set_up_match, because that ends spectating first.
    setup.has_come_late = true;
    setup.spectate_live = dictionary_in(snapshot, "live");
    // A start that comes as a message is announced on arrival. This one comes from a snapshot, so
    // it has to be announced here.
    network.announce_match_start();
    _open_match();
}

// ---------------------------------------------------------------------------------------------------------------------

std::string SpectateEntry::validate(const Json& snapshot)
{
    const Json &start = dictionary_in(snapshot, "start"), &live = dictionary_in(snapshot, "live");
    if (start.empty() || live.empty())
        return "snapshot_shape";
    const std::vector<int> seats = ints_in(start, "activePlayers");
    if (seats.size() < 2)
        return "no_seats";
    const Json& pawns = list_in(live, "allPawns");
    if (pawns.empty())
        return "no_pawns";
    if (!std::ranges::all_of(pawns, [](const Json& pawn) { return pawn.is_object() && pawn.contains("id"); }))
        return "bad_pawn";
    // A missing activePlayer reads as -1, which is no seat, so it is refused too.
    if (std::ranges::find(seats, int32_in(live, "activePlayer", -1)) == seats.end())
        return "active_player_not_seated";
    constexpr std::string_view TURN_STATES[] = {"WAITING_FOR_ROLL", "WAITING_FOR_REROLL", "WAITING_FOR_SELECTION"};
    // A missing state passes as WAITING_FOR_ROLL; only an unknown one is refused.
    const std::string state = text_in(live, "turnState", "WAITING_FOR_ROLL");
    return std::ranges::find(TURN_STATES, state) == std::end(TURN_STATES) ? "bad_turn_state" : "";
}

Json SpectateEntry::merged_match_start(const Json& snapshot)
{
    Json start = dictionary_in(snapshot, "start");
    const Json& live = dictionary_in(snapshot, "live");
    if (live.contains("allPawns"))
        start["allPawns"] = live["allPawns"];
    // The live values win: with 0 in the start and 2 in the live part, seat 2 is active. Only
    // activePlayer falls back to the start; the timer and strikes are overwritten even if the live
    // part lacks them.
    start["activePlayer"] = int32_in(live, "activePlayer", int32_in(start, "activePlayer"));
    start["turnTimerSec"] = int32_in(live, "turnTimerSec");
    start["strikes"] = int32_in(live, "strikes");
    return start;
}

bool SpectateEntry::enter(const Json& snapshot, const std::string& target_user_id)
{
    // Checked before any shared state is written, so a refused snapshot leaves the network and the
    // setup as they were.
    if (const std::string reason = validate(snapshot); !reason.empty()) {
        log_warning("SpectateEntry: snapshot refusé ({})", reason);
        return false;
    }
    auto& network = service<NetworkManager>();
    const Json start = merged_match_start(snapshot);
    network.set_match_start(start);
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::ONLINE;
    setup.player_count = int(list_in(start, "activePlayers").size());
    setup.local_seat = -1;
    setup.online_match_type = OnlineMatchType::UNKNOWN;
    setup.active_event_id.clear();
    setup.online_server_defers_moves = false;
    setup.spectating = setup.has_come_late = true;
    setup.spectate_target_user_id = target_user_id;
    setup.spectate_live = dictionary_in(snapshot, "live");
    network.announce_match_start();
    _open_match();
    return true;
}

// The texts are taken by value because the coroutine still needs them after its wait, when a
// caller's own strings may be gone.
Task<SpectateEntry::Watched> SpectateEntry::watch_async(std::string match_id, std::string target_user_id)
{
    auto& network = service<NetworkManager>();
    const auto watched = co_await network.spectate_async(match_id, target_user_id);
    if (!watched.ok)
        co_return Watched{false, watched.error};
    if (enter(watched.snapshot, target_user_id))
        co_return Watched{true};
    // The match was already joined when the snapshot arrived, so a refusal has to leave it again.
    network.leave_match_async();
    co_return Watched{false, tr("Impossible d'afficher cette partie pour le moment.")};
}
