/*
 * Tells the other reaction code whether reactions are possible, which seat the player acts for and
 * which seats are heard. A new match brings in its board and pawns and lifts all mutes, and the
 * end of the game closes the stage. Turn changes and a lost connection also lead to
 * `_emit_availability`, since they can change the answer of `is_available`.
 */
#include "game/talk/reactions/reaction_stage.h"
#include "engine/scene/tree.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/analytics_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/match_people.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"

void ReactionStage::ready()
{
    service<MatchOpening>().begun.connect(this, &ReactionStage::_set_up);
    auto& events = service<GameEvents>();
    events.game_over.connect(this, &ReactionStage::_end);
    events.turn_state_changed.connect(this, &ReactionStage::_emit_availability);
    events.net_connection_lost.connect(this, &ReactionStage::_emit_availability);
}

void ReactionStage::_set_up(MatchScene& match)
{
    _board = match.board_manager();
    _pawns = match.pawns();
    _is_live = true;
    // Goes through a copy, because `set_seat_muted` removes seats from `_muted` on the way. Unlike
    // clearing the set, this also emits `seat_changed` for each seat that was muted.
    for (const int seat : Seats(_muted))
        set_seat_muted(seat, false);
    _emit_availability();
}

void ReactionStage::_end()
{
    _is_live = false;
    _emit_availability();
}

void ReactionStage::_emit_availability()
{
    // Stores the new answer and compares the old one with it, so that the signal is emitted only
    // on a change.
    if (std::exchange(_was_available, is_available()) != is_available())
        availability_changed.emit(_was_available);
}

bool ReactionStage::is_available() const
{
    const bool is_connected =
        service<GameSetup>().mode != GameSetup::ONLINE || service<NetworkManager>().is_connected_to_match();
    return get_board() && get_acting_seat() >= 0 && is_connected;
}

PawnController* ReactionStage::get_pawns() const
{
    return get_board() ? _pawns.get() : nullptr;
}

// ---------------------------------------------------------------------------------------------------------------------
// Seats

Seats ReactionStage::get_active_seats() const
{
    return _board ? _board->active_players : service<GameSetup>().get_active_players();
}

int ReactionStage::get_acting_seat() const
{
    const auto& setup = service<GameSetup>();
    const Seats seats = get_active_seats();
    const auto is_own = [&](int seat) { return seats.contains(seat) && !setup.is_ai(seat); };
    // On a shared device the acting seat follows the turn. While an AI has its turn, `is_own`
    // fails and the result is -1.
    if (setup.mode == GameSetup::ONLINE || setup.is_same_device_multiplayer()) {
        const int seat = setup.mode == GameSetup::ONLINE ? setup.local_seat : service<TurnManager>().active_player();
        return is_own(seat) ? seat : -1;
    }
    // Otherwise the first active seat without an AI acts, such as seat 2 if AIs have seats 0 and
    // 1.
    const int* seat = std::ranges::find_if(seats, is_own);
    return seat == seats.end() ? -1 : *seat;
}

void ReactionStage::set_seat_muted(int seat, bool muted)
{
    // A call that changes nothing ends here, so `seat_changed` always stands for a real change.
    if (!BoardConfig::is_seat(seat) || is_seat_muted(seat) == muted)
        return;
    if (muted) {
        _muted.add(seat);
        service<AnalyticsManager>().log_event("reaction_muted");
    } else
        _muted.remove(seat);
    seat_changed.emit(seat);
}

static bool _is_seat_blocked(int seat)
{
    // A seat without a user id can't be looked up among the blocked players, so it counts as not
    // blocked.
    const std::string user_id = service<MatchPeople>().user_id(seat);
    return !user_id.empty() && service<SocialManager>().is_blocked(user_id);
}

bool ReactionStage::is_heard(int seat) const
{
    return get_active_seats().contains(seat) && !is_seat_muted(seat) && !_is_seat_blocked(seat);
}
