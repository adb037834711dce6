#pragma once
#include "engine/base/json.h"
#include "game/ludo/arsenal_rules/item_id.h"
#include "game/table/hud/match_feed.h"

/// What the game tells of what happens to items.
struct FeedLine {
    int seat = -1;
    ItemId item = ItemId::NONE;
    std::string text;
    bool is_boom = false;
};

/// Nothing for events that speak for themselves, or that another line tells. `is_own`: whether the player decides for
/// a seat.
std::optional<FeedLine> feed_line_of(const Json& event, const std::function<bool(int seat)>& is_own);

/// What happens to items, line by line.
class EventFeed : public MatchFeed {
public:
    EventFeed() : MatchFeed(2.8) { }
    void tell(FeedLine line);
};
