#include "game/table/hud/turn/turn_timer_view.h"
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"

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
    _second.timeout.connect(this, [this] {
        _left--;
        _tell();
    });
}

void TurnTimerView::_start(int seconds)
{
    _left = std::max(seconds, 0);
    _second.start(1, true);
    show();
    _tell();
}

void TurnTimerView::_tell()
{
    if (_left <= 0)
        _second.stop();
    set_icon("timer");
    set_text(filled("%ds", _left));
    set_color(_left <= LOW_TIME_THRESHOLD_SEC ? LOW_TIME_COLOR : theme_color("text", "Label"));
}
