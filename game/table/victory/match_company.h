#pragma once
#include "engine/base/task.h"
#include <string>
#include <vector>

/// Another player of an online match.
struct MatchOpponent {
    int seat = -1;
    std::string user_id; ///< empty for a computer player
    std::string name; ///< display name; empty if unknown
    bool is_bot = false;
    bool friendable = false; ///< false for guests
    int relation = -1; ///< a SocialManager::FriendState, or -1 for none
};

/// What can follow an online match. Implemented by the lobby module; without it, players can only return to the home
/// screen.
class MatchCompany {
public:
    /// All players except the one on this device, by seat.
    virtual std::vector<MatchOpponent> opponents() const = 0;
    /// The opponents that the player can invite to another match.
    virtual std::vector<MatchOpponent> rematch_candidates() const = 0;
    /// Asks which opponents to invite, then opens a new room.
    virtual void offer_rematch() = 0;
    /// Leaves the match for a similar one, in the same private room or with new opponents.
    virtual void play_again() = 0;
    virtual void leave_match() = 0;

protected:
    ~MatchCompany() = default;
};

/// Friend requests to opponents. Implemented by the lobby module; without it, they aren't offered.
class OpponentFriends {
public:
    /// Returns why the opponent can't be sent a request, or "" if they can.
    virtual std::string why_not(const std::string& user_id) const = 0;
    /// Sends a friend request. Returns false if that failed.
    virtual Task<bool> add(std::string user_id) = 0;

protected:
    ~OpponentFriends() = default;
};

/// Whom the player may write to. Implemented by the messages module; without it, writing isn't offered.
class OpponentMessages {
public:
    virtual bool can_message(const std::string& user_id) const = 0;

protected:
    ~OpponentMessages() = default;
};
