#pragma once
#include "engine/base/json.h"
#include "engine/base/signal.h"
#include "game/ludo/match/match_intents.h"

/// The connection to the server that decides an online match. The online module provides it as a service. This base
/// class discards all messages, which is also what happens without a connection.
class MatchServer {
public:
    virtual ~MatchServer() = default;

    /// Returns the message with which the server started the match.
    virtual Json last_match_start() const { return Json::object(); }
    /// Pays the energy for the match that was joined. Returns false if the player had too little.
    virtual bool consume_energy() { return true; }
    /// Call when the match can be shown. Delivers at once all messages held back since the match began.
    virtual void release_gameplay_messages() { }
    /// Emitted after the messages that this device has missed. The arguments are the seconds left for the current turn
    /// (0 if there are no turns) and the strikes of its player.
    Signal<int, int> caught_up;
    /// Tells the server that the player leaves the match for good.
    virtual void leave_match() { }

    /// With `deferred`, the player wants to play the whole turn before it is sent.
    virtual void send_roll(bool deferred) { }
    virtual void send_select(int die_id, int pawn_id) { }
    /// Sends a whole turn that was played on this device.
    virtual void send_validate_turn(const std::vector<MoveIntent>& moves) { }

    // Items of a variant
    virtual void send_item_activate(int slot, int target, int second_target) { }
    virtual void send_item_choice(std::string_view action, int slot) { }
    virtual void send_pass() { }
    virtual void send_mine_move(int target) { }
    virtual void send_portal_choice(bool traverse) { }

    // A race, which begins once all players have opened their board. `action` is an id that this device has chosen for
    // the request.
    virtual void send_board_open() { }
    virtual void send_runner_move(int cycle, int die, int pawn, int destination, const std::string& action) { }
    virtual void send_runner_mine(int cycle, int die, int cell, const std::string& action) { }
};
