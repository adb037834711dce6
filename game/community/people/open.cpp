#include "game/community/people/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/community/people/player_card_modal.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/online/matches/seat_names.h"
#include "game/interface/navigation/nav_stack.h"

namespace {

/// Opens a card for the player at a seat.
class SeatCards final : public SeatNames {
public:
    bool has_cards() const override { return true; }
    void open_card(int seat) override
    {
        if (!_card)
            _card = tree().current_scene()->add<Layer>(NavStack::LAYER).add<PlayerCardModal>();
        _card->open_for_seat(seat);
    }

private:
    Weak<PlayerCardModal> _card; ///< destroyed with the match's screen
};

class FriendRequests final : public Node, public WaitingFriendRequests {
public:
    int count() const override { return service<SocialManager>().get_pending_incoming_count(); }

private:
    void ready() override
    {
        service<SocialManager>().friends_updated.connect(this, [this] { changed.emit(); });
        service<NotificationManager>().notification_received.connect(this, [this](const NotificationEntry& entry) {
            // The notification plays a sound itself. The badges only play theirs if the count exceeds this one.
            if (entry.type == "FRIEND_REQUEST")
                last_count = count() + 1;
        });
    }
};

}

void open_people(Tree& tree)
{
    tree.provide_service<MatchPeople>(tree.start_service<SeatCards>());
    tree.provide_service<WaitingFriendRequests>(tree.start_service<FriendRequests>());
}
