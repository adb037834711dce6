/*
 * Declares the events screen as a tree of widgets that are created along with the object and then
 * held by reference. The tab selects which events fill `_cards`; `_empty` takes their place if
 * there are none. `_live` outlasts the cards, which are rebuilt when the list changes.
 */
#pragma once
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/connections/online/live_stats.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/prizes/events/event_definition.h"

/// The list of current, upcoming and past events. Here, players also organise tournaments and join them.
class EventsScreen : public Control, public EventsDoor {
public:
    // The values serve as indices into the tables of `_show_tab` and `_refresh`.
    enum Tab { CURRENT, UPCOMING, PAST };

    EventsScreen();

private:
    void ready() override;
    void _add_tournament_buttons();
    void _show_tab(int tab);
    void _refresh();
    void _show_participants();

    // Each initialiser adds a child to an earlier member, so the order of these declarations
    // matters: `_scroll`, then `_frame`, then `_column`, then its contents.
    Panel& _ground = add<Panel>("Surface0");
    ScrollView& _scroll = add<ScrollView>();
    Margin& _frame = _scroll.add<Margin>();
    Column& _column = _frame.add<Narrow>(880.f).add<Column>(12);
    Column& _tournaments = _column.add<Column>(0);
    SegmentedTabs& _tabs = _column.add<SegmentedTabs>();
    EmptyState& _empty = _column.add<EmptyState>("", "", "trophy");
    CardGrid& _cards = _column.add<CardGrid>(300.f, 12.f, 2);
    TopBar& _bar = add<TopBar>("Événements");
    LiveRecord _live;
};
