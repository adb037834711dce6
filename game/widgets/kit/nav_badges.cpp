/*
 * Counts waiting rewards and friend requests, and plays a sound when a count has risen since it
 * was last asked for.
 */
#include "game/widgets/kit/nav_badges.h"
#include "game/widgets/motion/sounds.h"

static int _last_rewards = 0, _last_requests = 0;

static int _heard(const WaitingCount* source, int& last)
{
    // A missing service counts as zero.
    const int count = source ? source->count() : 0;
    // The new count is stored even when it falls: after 3, 1, 2 the last one sounds again.
    if (count > std::exchange(last, count))
        Sounds::play("sfx_notification");
    return count;
}

int NavBadges::rewards_count()
{
    return _heard(find_service<WaitingRewards>(), _last_rewards);
}

int NavBadges::friend_requests_count()
{
    return _heard(find_service<WaitingFriendRequests>(), _last_requests);
}

void NavBadges::reset_for_tests()
{
    _last_rewards = _last_requests = 0;
}
