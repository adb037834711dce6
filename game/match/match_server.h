#pragma once
#include "game/match/match_intents.h"

/// The way to the server that referees an online match. The online room provides it as a service. What is sent while
/// there is no connection is lost.
class MatchServer {
public:
    virtual ~MatchServer() = default;

    /// Pays for the match that was joined; false when the player had too little.
    virtual bool consume_energy() = 0;
    /// `deferred`: the player wants to play his whole turn before it is sent.
    virtual void send_roll(bool deferred) = 0;
    virtual void send_select(int die_id, int pawn_id) = 0;
    /// A whole turn that was played on this device.
    virtual void send_validate_turn(const std::vector<MoveIntent>& moves) = 0;
};
