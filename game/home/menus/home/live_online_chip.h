#pragma once
#include "engine/scene/timer.h"
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "game/connections/online/live_stats.h"

class Label;

/// A quiet line that shows the game is alive: how many players are online, then who has just won, one after another.
/// Hidden while there is nothing to tell.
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
    void _count_to(int count, bool fades);
    void _swap_text(std::string text, bool fades);

    Label& _label;
    LiveRecord _live;
    std::size_t _slot = 0;
    std::optional<int> _shown_count; ///< while the number of players is what one reads
    Timer _rotation;
    Tween _counting, _fading;
};
