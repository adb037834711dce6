#pragma once
#include "engine/base/geometry.h"
#include "engine/scene/node.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/turns/move_record.h"
#include "game/ludo/match/turns/shown_pawn.h"
#include "game/ludo/match/turns/turn_state.h"
#include "game/ludo/match/turns/validation_view.h"
#include "game/ludo/rules/dice_pool.h"
#include "game/ludo/rules/move_result.h"

class FreestyleSession;

/// The signals of a match, its lobby, its chat and its saved games. Everything that reacts to a match connects here.
///
/// Signals about decisions are emitted as soon as these are made, with the current pawns. Those marked "shown" follow
/// later, in the same order, when the board shows what was decided, with the pawns as shown. `move_validated`,
/// `pawn_captured`, `barrier_set_changed` and `move_confirmed` are only emitted once a move can no longer be undone.
/// Seats are 0 to 3, -1 for none.
class GameEvents : public Node {
public:
    // The match
    Signal<GameSetup::Mode, GameSetup::WinMode, int, Seats, Seats>
        match_context_started; ///< mode, win mode, player count, seats that count for the local profile, computer seats
    Signal<int> game_started; ///< active player
    Signal<MatchRules> match_rules_changed; ///< only the win format can change during a match
    Signal<int> win_format_change_pending; ///< the format that will be applied later, -1 if none is pending any more
    Signal<int, int> player_finished_ranked; ///< player, place from 1
    Signal<int> victory; ///< the first to finish, once the board has shown it
    Signal<int, PawnList> captives_released; ///< the seat that has finished, its former hostages, now in their yards
    Signal<Seats> game_over; ///< ranking, first place first
    Signal<Seats, int, int, int, int>
        match_context_ended; ///< ranking; of the local seat: place (-1 for none), pawns lost, captures, turns

    // The turn
    Signal<TurnState, TurnState> turn_state_changed; ///< old, new; equal if listeners should read the state again
    Signal<int, int> turn_ended; ///< previous player, next player
    Signal<int> turn_busted; ///< player, whose turn ends because they rolled one extra roll too many
    Signal<int> no_legal_move; ///< player
    Signal<int> turn_timer_started; ///< seconds
    Signal<int> turn_penalty_changed; ///< strikes: turns in a row that the active player has let run out

    // Dice
    Signal<int, int, bool> dice_rolled; ///< shown: a, b (0 for one die), whether it is a double six
    Signal<int, DieValues, int, int, bool, bool>
        dice_outcome; ///< shown: player, values, sum, number of sixes, equal faces, double six
    Signal<int, int> dice_revealed; ///< the dice have come to rest
    Signal<int, DicePool> dice_pool_changed; ///< player, the dice that may still be played

    // Choosing a pawn
    Signal<int, Ids, int> pawns_offered; ///< player, pawns that a die can move, unused (-1)
    Signal<int, int, Ids> active_pawn_changed; ///< player, pawn that the next die moves (-1: none), its playable dice
    Signal<Ids> die_queue_changed; ///< dice queued for the active pawn
    Signal<int, std::string> die_queue_rejected; ///< die, reason; the queue was cleared
    Signal<int> pawn_selection_required; ///< the die that was tapped although no pawn was selected
    Signal<Pawn, std::string, int> move_blocked; ///< pawn, reason, ring cell of the barrier (-1: none)
    Signal<int, Vec2, bool> pawn_pie_requested; ///< pawn, point on the screen, whether the pointer is still down

    // Moves and captures
    Signal<Pawn, int, MoveResult> move_played; ///< pawn, value or sum of the dice, result
    Signal<Pawn, Pawn> capture_played; ///< victim, captor
    Signal<Pawn, int, MoveResult> move_validated; ///< final: the arguments of move_played
    Signal<Pawn, Pawn> pawn_captured; ///< final: victim, captor; a mine is a captor with id -1
    Signal<int, Ids, Ids> barrier_set_changed; ///< final: owner, ring cells with a new barrier, cells that lost theirs
    Signal<int> move_confirmed; ///< final: serial of the move; reactions to it that were held back may run now
    Signal<ShownPawn> pawn_spawned; ///< shown: leaves its yard
    Signal<ShownPawn> pawn_step; ///< shown: one hop
    Signal<ShownPawn, int> pawn_moved; ///< shown: has landed; value or sum of the dice
    Signal<ShownPawn, PawnState, int, PawnState, int, int, int>
        pawn_advanced; ///< like pawn_moved: old state and progress, new state and progress, dice value, distance
    Signal<ShownPawn, int> barrier_formed; ///< shown; ring cell, -1 in a home lane
    Signal<ShownPawn> pawn_entered_home; ///< shown
    Signal<ShownPawn> pawn_finished; ///< shown
    Signal<ShownPawn, ShownPawn> capture_impact; ///< shown: victim, captor
    Signal<Vec3, Vec3> capture_cinematic_started; ///< position in the world, viewing direction
    Signal<> capture_cinematic_ended;
    Signal<int> sanctuary_completed; ///< shown: player whose last pawn has reached the centre

    // Confirming and undoing
    Signal<int, ValidationView> turn_validation_changed; ///< player
    Signal<int> turn_validated; ///< player
    Signal<> undo_requested;
    Signal<> validation_requested;
    Signal<UndoRecord> move_undone; ///< shown

    // What the player sees and hears
    Signal<bool> presentation_busy_changed; ///< check TurnManager::is_presenting() before acting on it
    Signal<double> move_speed_changed; ///< factor; above 1 while the player hurries the pawns
    Signal<std::string> sfx_requested; ///< path of the sound
    Signal<std::string> tutorial_congrats; ///< in French
    Signal<std::string> game_saved; ///< name

    // Seats handed to the computer
    Signal<int, AiDifficulty> seat_handed_to_ai;
    Signal<int> seat_reclaimed_from_ai;

    // Variants; their events are JSON objects with a "type"
    Signal<FreestyleSession*> freestyle_session_started;
    Signal<> freestyle_state_changed;
    Signal<Json> freestyle_event;
    Signal<int, std::string, int> freestyle_choice_requested; ///< player, item, ring cell where it lies
    Signal<int> freestyle_choice_resolved; ///< player
    Signal<int, int, int, int> freestyle_portal_requested; ///< player, pawn, from and to which ring cell
    Signal<int> freestyle_portal_resolved; ///< player
    Signal<int> freestyle_stuck; ///< player

    // From the server; payloads as received
    Signal<int, int, int, std::string> net_lobby_state; ///< players, countdown (-1: none), target size, host
    Signal<> net_lobby_kicked;
    Signal<std::string> net_lobby_rejected; ///< reason
    Signal<> net_ranked_matched;
    Signal<std::map<std::string, int>, Seats, std::vector<Pawn>, int>
        net_match_started; ///< seat of each user, seats in play, pawns, active player
    Signal<Json> net_roll_result;
    Signal<Json> net_move_applied;
    Signal<int, int, int, int> net_turn_changed; ///< previous player, next player, seconds, strikes
    Signal<Seats> net_game_over; ///< ranking
    Signal<std::string, int, int> net_intent_rejected; ///< reason, MatchOp, index of the refused move (-1: none)
    Signal<int, std::string> net_player_left; ///< player, reason
    Signal<Json> net_arsenal_state;
    Signal<Json> net_arsenal_private;
    Signal<Json> net_arsenal_event;
    Signal<Json> net_dice_pool_updated;
    Signal<Json> net_runner_cycle;
    Signal<Json> net_runner_move;
    Signal<Json> net_runner_state;
    Signal<std::string, std::string> net_runner_rejected; ///< reason, action
    Signal<Json> net_runner_mine;
    Signal<Json> net_runner_wave;
    Signal<bool> net_line_waiting; ///< true: no connection for some seconds, reconnecting; false: connected again
    Signal<int, bool> net_player_away; ///< player, whether they have lost their connection
    Signal<> net_connection_lost;
    Signal<Json> net_game_chat_message;
    Signal<Json, bool> net_game_chat_history; ///< messages, whether the chat is read-only
    Signal<std::string> net_game_chat_rejected; ///< reason
    Signal<int, std::string> net_provocation_played; ///< player, sticker
    Signal<int, std::string, std::string, int> net_reaction_played; ///< player, id, kind, target player
    Signal<std::string> net_reaction_rejected; ///< reason
    Signal<int, std::string, std::string, int> net_loadout_changed; ///< player, skin, yard, changes left
    Signal<std::string> net_loadout_rejected; ///< reason
    Signal<int> seat_look_changed; ///< player
    Signal<std::string, std::string, Json> net_voice_signal; ///< sender, kind, data
    Signal<std::string, int, std::string> net_profile_updated; ///< user, player, picture
    Signal<std::string, std::string> net_country_updated; ///< user, country

    // Emitted by the running match after net_player_left and net_connection_lost
    Signal<int, std::string> player_left; ///< player, reason; their seat is already out of the match
    Signal<> ejected_from_match; ///< the local player was inactive for too long; the match is closed
    Signal<> connection_lost; ///< for good; the match is closed
};
