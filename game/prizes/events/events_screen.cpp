/*
 * Builds the events screen and keeps its cards in step with two sources: `EventManager` supplies
 * the events of the selected tab, `LiveStatsPoller` the numbers of participants. A change of tab
 * goes through `_show_tab`, which throws the cards away and ends in `_refresh`; an update of the
 * events calls `_refresh` directly. `_refresh` in turn ends in `_show_participants`, which also
 * runs by itself when new statistics arrive.
 */
#include "game/prizes/events/events_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/prizes/events/event_card.h"
#include "game/prizes/events/event_manager.h"
#include "game/table/sound/audio_manager.h"

using Status = EventDefinition::Status;

EventsScreen::EventsScreen()
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _scroll.place(anchors::FULL);
    // The titles must stay in the order of `Tab`, because the index of a tab also selects its
    // status and its empty text.
    _tabs.set_tabs({tr_context("événement", "En cours"), "À venir", "Terminés"});
    _tabs.set_fill(true);
    _tabs.tab_selected.connect(this, &EventsScreen::_show_tab);
    _add_tournament_buttons();
    ScreenFrame::apply(&_frame, &_bar);
    ButtonJuice::attach(*this);
}

/// Each button is only shown if its screen exists.
void EventsScreen::_add_tournament_buttons()
{
    auto& row = _tournaments.add<Row>(8);
    // The handler captures `scene` as a view without copying its characters, so the text passed in
    // must outlive the button.
    const auto add = [](Control& parent, const char* text, const char* variation, float height,
                         std::string_view scene) {
        auto& button = parent.add<Button>(text, variation);
        button.set_minimum_size({0, height});
        button.set_wrap(true);
        button.override_theme("text_size", 16.f);
        for (const char* state : {"normal", "hover", "pressed"}) {
            // Works on a copy of the box for each state, so that only the side margins differ from
            // the theme.
            StyleBox box = button.theme_box(state);
            box.margin.left = box.margin.right = 10; // half the width of a phone isn't much
            button.override_theme(state, box);
        }
        button.set_horizontal(Align::FILL, 1);
        button.set_visible(is_open(scene));
        button.pressed.connect([scene] { service<NavStack>().push(std::string(scene)); });
    };
    add(row, "Créer un tournoi", "CtaSecondary", 48, TournamentCreateDoor::SCENE);
    add(row, "J'ai un code", "CtaTertiary", 48, TournamentJoinDoor::SCENE);
    add(_tournaments, "Mes tournois", "CtaTertiary", 44, MyTournamentsDoor::SCENE);
    _tournaments.set_visible(is_open<TournamentCreateDoor>() || is_open<MyTournamentsDoor>());
}

void EventsScreen::ready()
{
    AudioManager::choose(AudioManager::RECOMPENSES);
    auto& events = service<EventManager>();
    const bool has_news = !events.get_events(Status::ACTIVE).empty() || !events.get_events(Status::UPCOMING).empty();
    // Opens the past events only if nothing is current or upcoming and something ended recently.
    // If there are only upcoming events, the current tab still opens.
    const int first = !has_news && events.has_recently_ended_events() ? PAST : CURRENT;
    // The tab must be selected before `_show_tab` runs, since `_refresh` reads the selection from
    // `_tabs` and not from an argument.
    _tabs.set_selected(first);
    _show_tab(first);
    // Connected before the request starts, so that its result can't be missed. Until then the
    // cards show what the manager already has.
    events.events_updated.connect(this, &EventsScreen::_refresh);
    events.refresh_remote_async();
    add<LiveStatsPoller>().updated.connect(this, [this](const LiveRecord& live) {
        // The record is kept because cards that are built later need the numbers, too.
        _live = live;
        _show_participants();
    });
}

void EventsScreen::_show_tab(int tab)
{
    static constexpr std::pair<const char*, const char*> NOTHING[] = {
        {"Aucun événement en cours", "Revenez plus tard pour de nouveaux tournois."},
        {"Aucun événement à venir", "Revenez plus tard pour de nouveaux tournois."},
        {"Aucun événement terminé", "L'historique des événements passés apparaîtra ici."}};
    _empty.set_title(NOTHING[tab].first);
    _empty.set_message(NOTHING[tab].second);
    _cards.free_children();
    _scroll.set_offset({0, 0});
    _refresh();
}

/// Keeps the cards unless the events have changed.
void EventsScreen::_refresh()
{
    // Indexed by the selected tab, so the order must match `Tab`.
    static constexpr Status SHOWN[] = {Status::ACTIVE, Status::UPCOMING, Status::ENDED};
    auto& events = service<EventManager>();
    const auto shown = events.get_events(SHOWN[_tabs.selected()]);
    const auto is_known = [](const EventCard* card, const EventDefinition* event) {
        return card->event_id() == event->id;
    };
    // Compares ids, their order and their number: going from events a, b to b, a rebuilds the
    // cards, but a change within an event that keeps its id doesn't.
    if (!std::ranges::equal(_cards.all<EventCard>(), shown, is_known)) {
        _cards.free_children();
        for (const EventDefinition* event : shown)
            _cards.add<EventCard>(event->id);
    }
    _empty.set_visible(shown.empty());
    _cards.set_visible(!shown.empty());
    // New cards have no numbers yet, so they get the last known ones without waiting for the next
    // poll.
    _show_participants();
}

/// The public statistics leave out players' tournaments: only those who can see such a tournament know its number of
/// members.
void EventsScreen::_show_participants()
{
    for (EventCard* card : _cards.all<EventCard>()) {
        // An event without live statistics gets an empty record, which leaves the number from
        // `community` to decide.
        const auto found = _live.events.find(card->event_id());
        const LiveRecord::Event live = found == _live.events.end() ? LiveRecord::Event() : found->second;
        const EventDefinition* event = service<EventManager>().get_event(card->event_id());
        const int members = event ? int32_in(event->community, "member_count", 0) : 0;
        // The larger number wins: 12 members and 0 live participants show 12, while 12 and 30 show
        // 30.
        card->set_participants(std::max(members, live.participants), live.capped);
    }
}
