#pragma once
#include "engine/scene/timer.h"
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "game/connections/online/live_stats.h"

class Label;

/// A small line that shows in turn how many players are online and who has just won. Hidden if there is no news.
class LiveOnlineChip : public Row {
public:
    static constexpr double ROTATE_S = 6, COUNT_TWEEN_S = 0.8, FADE_S = 0.25;
    static constexpr std::size_t MAX_FEED_LINES = 3;

    LiveOnlineChip();
    void apply(const LiveRecord& live);

private:
    std::size_t _slot_count() const;
    void _show_next();
    void _show_slot(bool fades);
    void _count_to(int count);
    void _swap_text(std::string text, bool fades);

    Label& _label;
    LiveRecord _live;
    std::size_t _slot = 0;
    std::optional<int> _shown_count; ///< the displayed number of players; empty while another text is displayed
    Timer _rotation;
    Tween _counting, _fading;
};
