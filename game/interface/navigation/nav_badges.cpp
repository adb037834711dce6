#include "game/interface/navigation/nav_badges.h"
#include "game/interface/widgets/motion/sounds.h"

static int _heard(WaitingCount* source)
{
    const int count = source ? source->count() : 0;
    if (source && count > std::exchange(source->last_heard, count))
        Sounds::play("sfx_notification");
    return count;
}

int NavBadges::rewards_count()
{
    return _heard(find_service<WaitingRewards>());
}

int NavBadges::friend_requests_count()
{
    return _heard(find_service<WaitingFriendRequests>());
}
