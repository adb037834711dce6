#pragma once
#include "engine/scene/tree.h"

/// The number of rewards, requests or notifications that wait for the player. Each count is a service of the module
/// that knows it. Without that module, it is 0.
class WaitingCount {
public:
    virtual int count() const = 0;
    Signal<> changed;
    int last_count = 0; ///< the count when a badge last asked for it

protected:
    ~WaitingCount() = default;
};
/// Missions and pass tiers whose reward can be claimed.
class WaitingRewards : public WaitingCount { };
/// Players who want to be friends.
class WaitingFriendRequests : public WaitingCount { };
/// Notifications that the player has not read.
class UnreadNotifications : public WaitingCount { };

/// The counts for the badges of all screens. If a count has risen, the first badge that asks for it plays a sound.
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
