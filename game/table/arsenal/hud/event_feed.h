#pragma once
#include "engine/base/json.h"
#include "game/ludo/arsenal_rules/item_id.h"
#include "game/table/hud/match_feed.h"

/// A message about an item.
struct FeedLine {
    int seat = -1;
    ItemId item = ItemId::NONE;
    std::string text;
    bool is_capture = false; ///< shown in another color
};

/// Returns nothing for events that the board shows clearly enough or that another message covers. `is_own` returns
/// whether a seat is played at this screen.
std::optional<FeedLine> feed_line_of(const Json& event, const std::function<bool(int seat)>& is_own);

/// Shows messages about items, one line for each event.
class EventFeed : public MatchFeed {
public:
    EventFeed() : MatchFeed(2.8) { }
    void tell(FeedLine line);
};
