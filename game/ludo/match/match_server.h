#pragma once
#include "engine/base/json.h"
#include "engine/base/signal.h"
#include "game/ludo/match/match_intents.h"

/// The way to the server that referees an online match. The online room provides it as a service; this one leads
/// nowhere: what is sent without a connection is lost.
class MatchServer {
public:
    virtual ~MatchServer() = default;

    /// What the server said when the match began.
    virtual Json last_match_start() const { return Json::object(); }
    /// Pays for the match that was joined; false when the player had too little.
    virtual bool consume_energy() { return true; }
    /// The match can be shown from now on: whatever has happened since it began is told at once.
    virtual void release_gameplay_messages() { }
    /// All that was told before had happened while the player was cut off. The seat on turn has this many seconds left,
    /// 0 where there are no turns, and this many strikes.
    Signal<int, int> caught_up;
    /// The player has had enough of it.
    virtual void leave_match() { }

    /// `deferred`: the player wants to play his whole turn before it is sent.
    virtual void send_roll(bool deferred) { }
    virtual void send_select(int die_id, int pawn_id) { }
    /// A whole turn that was played on this device.
    virtual void send_validate_turn(const std::vector<MoveIntent>& moves) { }

    // For a variant's items
    virtual void send_item_activate(int slot, int target, int second_target) { }
    virtual void send_item_choice(std::string_view action, int slot) { }
    virtual void send_pass() { }
    virtual void send_mine_move(int target) { }
    virtual void send_portal_choice(bool traverse) { }

    // For a race, which begins once all have their board before them. `action`: the number that this device gives the
    // wish
    virtual void send_board_open() { }
    virtual void send_runner_move(int cycle, int die, int pawn, int destination, const std::string& action) { }
    virtual void send_runner_mine(int cycle, int die, int cell, const std::string& action) { }
};
