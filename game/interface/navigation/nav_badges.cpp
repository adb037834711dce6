/*
 * Reads waiting counts from their services and plays a sound when one has risen since the last
 * read.
 */
#include "game/interface/navigation/nav_badges.h"
#include "game/interface/widgets/motion/sounds.h"

static int _read_count(WaitingCount* source)
{
    const int count = source ? source->count() : 0;
    // Falls are stored too: after 3, then 1, a 2 sounds again.
    if (source && count > std::exchange(source->last_count, count))
        Sounds::play("sfx_notification");
    return count;
}

int NavBadges::rewards_count()
{
    return _read_count(find_service<WaitingRewards>());
}

int NavBadges::friend_requests_count()
{
    return _read_count(find_service<WaitingFriendRequests>());
}
