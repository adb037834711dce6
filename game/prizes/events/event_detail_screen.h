/*
 * Declares the page of a single event and builds its widget tree in the member initialisers. Each
 * initialiser adds a widget to one declared above it, so the order of the members is both the
 * order of construction and the order of children, and moving a line can change the layout or use
 * a parent before it exists. The `_refresh` methods each take the event's definition and cover one
 * part of that tree, while the leaderboard arrives separately through a coroutine.
 */
#pragma once
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/prizes/events/community_sections.h"
#include "game/prizes/events/event_carousel.h"
#include "game/prizes/events/event_countdown.h"
#include "game/prizes/events/event_manager.h"

// Only pointers to rows are stored in this header, so the complete type isn't needed here.
class EventRewardRow;

/// The page of one event: its rules and rewards, the player's progress, the leaderboard, and the button that leads to
/// its matches.
class EventDetailScreen : public Control, public EventDetailDoor {
public:
    EventDetailScreen();

private:
    void ready() override;
    void _lay_out();
    void _refresh();
    void _refresh_status(const EventDefinition& event);
    void _refresh_sponsors(const EventDefinition& event);
    void _refresh_rules(const EventDefinition& event);
    void _refresh_rewards(const EventDefinition& event);
    void _refresh_cta(const EventDefinition& event);
    void _render_leaderboard(const EventLeaderboard* leaderboard);
    Task<> _load_leaderboard();

    void _on_cta_pressed();
    // Takes the tier by value because a coroutine can outlive its caller's string: a reference
    // could dangle after the first suspension.
    Task<> _claim(std::string tier_id);
    void _announce_reward(const std::string& event_id, const std::string& tier_id, int coins, int xp);

    std::string _event_id;
    std::map<std::string, EventRewardRow*> _rewards; ///< by tier
    bool _is_loading = false; ///< the leaderboard is being loaded
    bool _wants_leaderboard = false; ///< it has to be loaded, or loaded again after the current request
    CommunityEntry* _entry = nullptr; ///< null unless a player has organised the event

    Panel& _ground = add<Panel>("Surface0");
    Row& _halves = add<Row>(0);
    Margin& _stage = _halves.add<Margin>(); ///< in landscape, contains `_head` and is beside the rest
    Column& _stage_column = _stage.add<Column>(0);
    Column& _page = _halves.add<Column>(0);
    ScrollView& _scroll = _page.add<ScrollView>();
    Margin& _frame = _scroll.add<Margin>();
    Column& _column = _frame.add<Narrow>(880.f).add<Column>(12);

    Column& _head = _column.add<Column>(12);
    Control& _banner_place = _head.add<Control>();
    EventCarousel& _banner = _banner_place.add<EventCarousel>();
    Label& _name = _head.add<Label>("", "DisplayL");
    EventCountdown& _countdown = _head.add<EventCountdown>();
    Label& _description = _column.add<Label>("", "BodyS");
    Column& _community = _column.add<Column>(0);
    Label& _sponsors = _column.add<Label>("", "Caption");
    Label& _progress = _column.add<Label>("", "Caption");
    Section& _rewards_section = _column.add<Section>("Récompenses");
    Tray& _reward_rows = _rewards_section.add<Tray>();
    // Refers to the column inside the section, not to the section as `_rewards_section` does, so
    // rows added here come below the title.
    Column& _rules = _column.add<Section>("Règles").add<Column>(4);
    Section& _leaderboard_section = _column.add<Section>("Classement");
    Column& _leaderboard = _leaderboard_section.add<Column>(4);

    // A child of `_page` and not of `_scroll`, so the button and the reason stay in place while
    // the content scrolls. The width limit is the same as that of `_column`, which keeps both
    // aligned.
    Column& _deck = _page.add<Margin>(Sides{16, 8, 16, 16}).add<Narrow>(880.f).add<Column>(6);
    Button& _cta = add_part<Button>(_deck, "ActionButton", "", "CtaPrimary");
    Label& _reason = _deck.add<Label>("", "Caption");
    TopBar& _bar = add<TopBar>("");
};
