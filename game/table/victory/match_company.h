#pragma once
#include "engine/base/task.h"
#include <string>
#include <vector>

/// Another player of an online match.
struct MatchOpponent {
    int seat = -1;
    std::string user_id; ///< empty for a computer player
    std::string name; ///< as he goes by; empty while unknown
    bool is_bot = false;
    bool friendable = false; ///< false for guests
    int relation = -1; ///< a SocialManager::FriendState; -1: none
};

/// Where an online match leads when it is over. Provided by the room for lobbies; without it only to the home screen.
class MatchCompany {
public:
    /// All but the player of this device, by seat.
    virtual std::vector<MatchOpponent> opponents() const = 0;
    /// Whom of them the player can invite to another match.
    virtual std::vector<MatchOpponent> rematch_candidates() const = 0;
    /// Asks whom of them to invite to a new room, and goes there.
    virtual void offer_rematch() = 0;
    /// Leaves it for another one like it: in the same private room, or with whoever is found.
    virtual void play_again() = 0;
    virtual void leave_match() = 0;

protected:
    ~MatchCompany() = default;
};

/// Being friends with other players. Provided by the room for it; without it nobody is offered to.
class OpponentFriends {
public:
    /// He is no friend yet, and may be asked.
    virtual bool can_add(const std::string& user_id) const = 0;
    /// False when the wish did not reach him.
    virtual Task<bool> add(std::string user_id) = 0;

protected:
    ~OpponentFriends() = default;
};

/// Whom the player may write to. Provided by the room for it; without it nobody is offered to.
class OpponentMessages {
public:
    virtual bool can_message(const std::string& user_id) const = 0;

protected:
    ~OpponentMessages() = default;
};
