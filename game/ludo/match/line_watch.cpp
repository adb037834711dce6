/*
 * Keeps the latest value of net_line_waiting for later queries; without a LineWatch service, the
 * answer is false.
 */
#include "game/ludo/match/line_watch.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"

void LineWatch::ready()
{
    service<GameEvents>().net_line_waiting.connect(this, [this](bool is_waiting) { _is_waiting = is_waiting; });
}

bool LineWatch::is_waiting()
{
    const auto* watch = find_service<LineWatch>();
    return watch && watch->_is_waiting;
}
