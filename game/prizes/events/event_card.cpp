/*
 * Presents one event as a button with a banner above its name, status and countdown. The
 * constructor builds the controls, and `_refresh` fills them whenever the events change. The card
 * keeps only the event's id and looks the event up each time, so it never holds a pointer to an
 * old definition. The number of participants comes separately, through `set_participants`.
 */
#include "game/prizes/events/event_card.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "game/connections/online/live_stats.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/prizes/events/event_catalog.h"
#include "game/prizes/events/event_manager.h"

static constexpr float EDGE = 2, ROUNDING = 14;

// Later members are built inside earlier ones, for example `_subtitle` and `_facts` in the parent
// of `_title`, so the class has to declare them in this order.
EventCard::EventCard(std::string event_id)
    : Button("", "CardButton"),
      _event_id(std::move(event_id)),
      _column(add<Margin>(Sides{EDGE, EDGE, EDGE, 12}).add<Column>(10)),
      _ground(_column.add<Drawn>([this](Canvas& canvas) { _draw_ground(canvas); })),
      _banner(_ground.add<BannerPicture>(ROUNDING - EDGE, true)),
      _sign(_ground.add<GlyphBox>("trophy")),
      _title(_column.add<Margin>(Sides{14, 0, 14, 0}).add<Column>(2).add<Label>("", "TitleS")),
      _subtitle(_title.parent()->add<Label>("", "Caption")),
      _facts(_title.parent()->add<Row>(8)),
      _status(_facts.add<Label>("", "BodyS")),
      _countdown(_facts.add<EventCountdown>()),
      _participants(_facts.add<IconLabel>("group", "", "Caption"))
{
    _banner.place(anchors::FULL);
    _sign.place(anchors::CENTER, {-24, -24, 24, 24});
    for (Label* text : {&_title, &_subtitle, &_status, &_countdown.label()}) {
        text->set_translated(false); // they may contain texts by players
        text->set_cut(text != &_status && text != &_title);
    }
    _title.set_wrap(true);
    _status.override_theme("text", Font{.bold = true});
    _countdown.set_icon("");
    _countdown.set_horizontal(Align::FILL, 1);
    _participants.set_icon_side(16);
    _participants.hide();
    pressed.connect(this, [this] {
        // The id has to be in place before `push` opens the page that it is meant for.
        EventDetailDoor::pending_event_id = _event_id;
        service<NavStack>().push(std::string(EventDetailDoor::SCENE));
    });
}

void EventCard::ready()
{
    service<EventManager>().events_updated.connect(this, &EventCard::_refresh);
    _refresh();
}

/// Lightens dark colours: those of sponsors are made for paper.
static Color _light_enough(Color color)
{
    constexpr float LEAST = 0.5f;
    const float light = color.luminance();
    // The share of white is chosen so that the result reaches `LEAST`: a luminance of 0.2 gives
    // 0.3 / 0.8 = 0.375, and 0.2 + 0.375 * 0.8 = 0.5. The divisor can't be 0, as `light` is below
    // 0.5 here.
    return light < LEAST ? color.lightened((LEAST - light) / (1 - light)) : color;
}

void EventCard::_refresh()
{
    auto& events = service<EventManager>();
    const EventDefinition* found = events.get_event(_event_id);
    // If the event is gone, the card keeps showing what it last knew.
    if (!found)
        return;
    const EventDefinition& event = *found;
    const std::int64_t now = tree().clock().unix_seconds();
    auto banner = events.banner_of(event);
    const auto status = EventCatalog::compute_status(event, now);
    const bool is_active = status == EventDefinition::ACTIVE, is_ended = status == EventDefinition::ENDED;
    _color = event.theme_color;
    // Has to come before the next line, which moves `banner` away and leaves it empty.
    _sign.set_visible(!banner);
    _banner.set_texture(std::move(banner));
    _title.set_text(event.shown_name());
    _subtitle.set_text(subtitle_of(event));
    _status.set_text(is_active ? tr_context("événement", "En cours") : tr(is_ended ? "Terminé" : "Bientôt"));
    _status.override_theme("text", is_active ? _light_enough(event.theme_color) : ink::WHITE);
    if (is_ended)
        _countdown.stop("");
    else
        _countdown.set_target(is_active ? event.ends_at : event.starts_at);
    set_opacity(is_ended ? 0.6f : 1);
    // The ground's colour and inset depend on the event and its banner, but are only read while
    // drawing.
    _ground.queue_redraw();
}

void EventCard::set_participants(int count, bool is_capped)
{
    _participants.set_visible(count > 0);
    _participants.set_text(LiveStats::participants_text(count, is_capped));
}

std::string EventCard::subtitle_of(const EventDefinition& event)
{
    static constexpr const char* KINDS[] = {"Tournoi", "Défi", "Saisonnier", "Communautaire", "Sponsorisé"};
    if (event.is_community()) {
        // A name that is empty or only spaces is replaced by a general word for a player.
        const std::string organizer = trimmed(PlayerIdentity::translated(text_in(event.community, "organizer_name")));
        return tr("Par %s", organizer.empty() ? tr("un joueur") : organizer)
            + (event.is_community_private() ? " · " + tr("Privé") : "");
    }
    // The type is used as an index, so `KINDS` has to follow the order of the enumeration, and a
    // new type needs an entry.
    const std::string kind = tr(KINDS[event.event_type]);
    const EventSponsorDefinition* sponsor = event.primary_sponsor();
    return sponsor ? sponsor->sponsor_name + " · " + kind : kind;
}

float EventCard::banner_height(float width, float screen_height)
{
    const float most = std::min(BANNER_MAX_HEIGHT, BANNER_MAX_SCREEN_FRACTION * screen_height);
    // On a low screen, `most` can be less than the minimum height. The inner `max` then raises it,
    // because `std::clamp` is undefined if its lower bound exceeds the upper one.
    return std::clamp(width / BANNER_RATIO, BANNER_MIN_HEIGHT, std::max(BANNER_MIN_HEIGHT, most));
}

void EventCard::resize()
{
    // The height of the screen can only be asked for inside the tree.
    if (is_in_tree())
        _ground.set_minimum_size({0, std::round(banner_height(size().x, interface().size().y))});
}

void EventCard::_draw_ground(Canvas& canvas) const
{
    StyleBox ground = StyleBox::flat(_color);
    // The ground lies `EDGE` inside the card, so its upper corners have a radius of 14 - 2 = 12,
    // like the banner's. The lower ones are square because the texts follow below.
    ground.radii = {ROUNDING - EDGE, ROUNDING - EDGE, 0, 0};
    const float inset = _banner.texture() ? 1 : 0; // otherwise, a thin line of the ground shows beside the picture
    // With a picture, a ground of 300 x 100 is drawn as 298 x 98, starting at (1, 1).
    canvas.box(ground, {Vec2(inset), _ground.size() - 2 * inset});
}
