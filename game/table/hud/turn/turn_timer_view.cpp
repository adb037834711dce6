/*
 * Counts a turn's seconds down on the device itself, starting from the number that each timer
 * event brings. Every change goes through one refresh, which also stops the timer at zero.
 */
#include "game/table/hud/turn/turn_timer_view.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/line_watch.h"

TurnTimerView::TurnTimerView() : IconLabel("", "", "Numeric")
{
    label().override_theme("outline", Color{0.05f, 0.09f, 0.17f, 0.9f});
    label().override_theme("outline_size", 5.f);
    hide();
}

void TurnTimerView::ready()
{
    if (service<GameSetup>().mode != GameSetup::ONLINE)
        return;
    auto& events = service<GameEvents>();
    events.turn_timer_started.connect(this, &TurnTimerView::_start);
    events.game_over.connect(this, [this] {
        _second.stop();
        hide();
    });
    events.net_line_waiting.connect(this, &TurnTimerView::_refresh);
    _second.timeout.connect(this, [this] {
        _seconds_left--;
        _refresh();
    });
}

void TurnTimerView::_start(int seconds)
{
    _seconds_left = std::max(seconds, 0);
    // The timer must start before the refresh: with 0 seconds, the refresh stops it again, and the
    // count can't fall below zero.
    _second.start(1, true);
    show();
    _refresh();
}

void TurnTimerView::_refresh()
{
    if (_seconds_left <= 0)
        _second.stop();
    const bool is_known = !LineWatch::is_waiting(); // without a connection, the turn may have changed
    set_icon(is_known ? "timer" : "wifi-off");
    set_text(is_known ? filled("%ds", _seconds_left) : "…");
    // The colour is set each time, so a new turn or a lost connection also removes the warning
    // colour.
    set_color(is_known && _seconds_left <= LOW_TIME_THRESHOLD_SEC ? LOW_TIME_COLOR : theme_color("text", "Label"));
}
