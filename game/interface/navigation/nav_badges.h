#pragma once
#include "engine/scene/tree.h"

/// How much waits for the player elsewhere in the game. Each is provided by the room that knows; without it, 0.
class WaitingCount {
public:
    virtual int count() const = 0;
    Signal<> changed;
    int last_heard = 0; ///< the count when a badge asked last

protected:
    ~WaitingCount() = default;
};
/// Missions and pass tiers whose reward can be claimed.
class WaitingRewards : public WaitingCount { };
/// Players who want to be friends.
class WaitingFriendRequests : public WaitingCount { };
/// Notifications that the player has not read.
class UnreadNotifications : public WaitingCount { };

/// The counts that badges show on any screen. A count that has risen is heard once, whoever asks first.
class NavBadges {
public:
    static int rewards_count();
    static int friend_requests_count();
    /// Calls `refresh` of `owner` whenever the count may have changed.
    template <class Owner, class Handler> static void watch_rewards(Owner* owner, Handler refresh)
    {
        if (auto* rewards = find_service<WaitingRewards>())
            rewards->changed.connect(owner, refresh);
    }
    template <class Owner, class Handler> static void watch_friend_requests(Owner* owner, Handler refresh)
    {
        if (auto* requests = find_service<WaitingFriendRequests>())
            requests->changed.connect(owner, refresh);
    }
};
