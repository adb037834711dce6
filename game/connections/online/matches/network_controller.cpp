/*
 * Joins the back end's match messages, which arrive as GameEvents signals, to the turn engine.
 * Most handlers pass their payload straight on to TurnManager. Two cases take the player out of
 * the match instead, an ejection for inactivity and a lost connection, and both end in
 * `_return_to_menu`. A final ranking sets `_is_decided`, after which a lost connection no longer
 * takes the player away.
 */
#include "game/connections/online/matches/network_controller.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/turns/turn_manager.h"

// The handlers hold a reference to `turns`, so it must live for as long as they can be called.
void NetworkController::setup(TurnManager& turns)
{
    auto& events = service<GameEvents>();
    events.net_roll_result.connect(this, [&turns](const Json& payload) { turns.apply_server_roll(payload); });
    events.net_move_applied.connect(this, [&turns](const Json& payload) { turns.apply_server_move(payload); });
    events.net_turn_changed.connect(this, [&turns](int previous, int next, int timer_sec, int strikes) {
        turns.apply_server_turn_changed(previous, next, timer_sec, strikes);
    });
    events.net_game_over.connect(this, [this, &turns](const Seats& ranking) {
        // Set before the test for a race, so that a connection lost later leaves the player at the
        // result there too.
        _is_decided = true;
        if (!turns.runner_active) // a race handles this itself
            turns.apply_server_game_over(ranking);
    });
    events.net_intent_rejected.connect(
        this, [&turns](const std::string& reason, int op, int index) { turns.apply_server_reject(reason, op, index); });
    events.net_arsenal_state.connect(
        this, [&turns](const Json& payload) { turns.apply_server_arsenal_state(payload); });
    events.net_arsenal_private.connect(
        this, [&turns](const Json& payload) { turns.apply_server_arsenal_private(payload); });
    events.net_arsenal_event.connect(
        this, [&turns](const Json& payload) { turns.apply_server_arsenal_event(payload); });
    events.net_dice_pool_updated.connect(
        this, [&turns](const Json& payload) { turns.apply_server_dice_pool(payload); });
    events.net_player_left.connect(this, &NetworkController::_on_player_left);
    events.net_connection_lost.connect(this, &NetworkController::_on_connection_lost);
    if (service<GameSetup>().mode != GameSetup::ONLINE)
        return;
    service<NetworkManager>().caught_up.connect(
        this, [&turns](int timer_sec, int strikes) { turns.apply_server_caught_up(timer_sec, strikes); });
    // Kept so that `leave` can tell whether the manager still has this match or already another.
    // It stays empty offline.
    _match_id = service<NetworkManager>().match_id;
    if (_match_id.empty())
        _on_connection_lost(); // it was lost while the scene was loading
}

/// Leaves the match together with the scene, so that nobody waits for the player. If the system closes the game, the
/// player hasn't left.
void NetworkController::leave()
{
    const auto* device = find_service<Device>();
    if (device && device->wants_quit())
        return;
    auto* network = find_service<NetworkManager>();
    if (network && !_match_id.empty() && network->match_id == _match_id)
        network->leave_match_async();
}

void NetworkController::_on_player_left(int seat, const std::string& reason)
{
    auto& events = service<GameEvents>();
    // Just a local seat ejected for timeouts leads to the menu. If seat 2 is ejected while seat 0
    // is the local one, or a local seat leaves for another reason, the match carries on with the
    // turn engine informed.
    if (reason != "timeout_ejected" || !service<GameSetup>().is_local_seat(seat)) {
        service<TurnManager>().apply_server_player_left(seat);
        return events.player_left.emit(seat, reason);
    }
    events.ejected_from_match.emit();
    _return_to_menu("Éjecté pour inactivité répétée.");
}

void NetworkController::_on_connection_lost()
{
    // A player who sees the result stays there.
    if (service<GameSetup>().mode != GameSetup::ONLINE || _is_decided)
        return;
    service<GameEvents>().connection_lost.emit();
    _return_to_menu(CONNECTION_LOST);
}

/// Shows the reason in a notice of the menu, since the board's own notice disappears with the board.
Task<> NetworkController::_return_to_menu(std::string why)
{
    // The coroutine goes on after its caller has returned, which is why `why` is a copy and not a
    // reference.
    co_await seconds(1.2);
    Notices::match_lost(why);
    service<NetworkManager>().leave_match_async();
    service<NavStack>().reset(std::string(NavStack::MAIN_MENU_SCENE));
}
