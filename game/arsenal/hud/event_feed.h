#pragma once
#include "engine/base/json.h"
#include "engine/ui/containers.h"
#include "game/arsenal_rules/item_id.h"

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

/// The latest lines, the newest below; each goes after a moment.
class EventFeed : public Column {
public:
    static constexpr int MOST = 3;

    EventFeed();
    void tell(FeedLine line);
    /// The side on which the lines stand.
    void set_side(Align side);

private:
    Task<> _show(Weak<Control> line);

    Align _side = Align::CENTER;
};
