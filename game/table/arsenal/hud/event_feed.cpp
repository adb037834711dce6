/*
 * Turns the JSON events of a match into short translated messages and hands them to the base feed.
 * `feed_line_of` reads the fields that several events share, then tests the type in one case after
 * another: the first match returns a `FeedLine`, and an event that matches none gives an empty
 * result. `EventFeed::tell` takes such a line and picks its colour and icon. No state is kept here
 * between events, so `FeedLine` is all that links the two steps.
 */
#include "game/table/arsenal/hud/event_feed.h"
#include "engine/base/translation.h"
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/arsenal_rules/item_catalog.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/arsenal/hud/item_glyph.h"

using namespace arsenal_event;

// Messages ------------------------------------------------------------------------------------------------------------

static std::string _seat_name(int seat)
{
    return PlayerPalette::shared().player_name(seat);
}

static std::string _item_name(ItemId item)
{
    // The catalog may have no definition for an item; the message then shows the plain name of its
    // id, untranslated.
    const ItemDefinition* definition = ItemCatalog::shared().get_def(item);
    return definition ? tr(definition->display_name) : std::string(name_of(item));
}

static std::string _push_text(const Json& event, ItemId kind, const std::string& player)
{
    // Zero steps means that a barrier stopped the pawn at once, so the text names the item and no
    // distance.
    const int steps = int32_in(event, "steps");
    if (steps == 0)
        return tr("%s : bloqué par une barrière", _item_name(kind));
    const std::string text = kind == ItemId::RESSORT ? tr("Ressort ! %s recule de %d", player, steps)
        : kind == ItemId::TREMPLIN                   ? tr("Tremplin ! %s avance de %d", player, steps)
                                                     : tr("%s : %s bouge de %d", _item_name(kind), player, steps);
    // A push that was cut short but still moved the pawn keeps its text and gets a suffix: 2 steps
    // from a TREMPLIN end in "avance de 2 · barrière".
    return bool_in(event, "shortened") ? text + " · " + tr("barrière") : text;
}

std::optional<FeedLine> feed_line_of(const Json& event, const std::function<bool(int seat)>& is_own)
{
    const std::string type = text_in(event, "type");
    const auto seat_in = [&](std::string_view key) { return int32_in(event, key, -1); };
    const auto item_in = [&](std::string_view key) { return item_named(text_in(event, key)); };
    // Which of these keys names the seat concerned depends on the type of event, so all are read
    // up front. A key that is absent gives -1, the same value as an unset `FeedLine::seat`.
    const int seat = seat_in("seat"), player = seat_in("player"), owner = seat_in("owner");
    const ItemId kind = item_in("kind");
    const std::string name = _seat_name(player);

    // Items from any other source get no message: they match no later case and reach the empty
    // result at the end.
    if (type == ITEM_GRANTED && text_in(event, "source") == "box") {
        const ItemId item = item_in("item_id");
        return FeedLine{seat, item, tr("%s obtient : %s", _seat_name(seat), _item_name(item))};
    }
    // With 3 and 4 before and 6 and 8 after, the line reads "Turbo ×2 : 3 + 4  →  6 + 8".
    if (type == DICE_BOOSTED)
        return FeedLine{seat, ItemId::TURBO,
            tr("Turbo ×2 : %s  →  %s", fmt::format("{}", fmt::join(ints_in(event, "before"), " + ")),
                fmt::format("{}", fmt::join(ints_in(event, "after"), " + ")))};
    if (type == MINE_TRIGGERED) {
        const int victim = seat_in("victim_player");
        // A blocked mine is told as a success of the shield, without the capture colour that the
        // explosion below gets.
        if (bool_in(event, "blocked"))
            return FeedLine{victim, ItemId::SHIELD, tr("Bouclier ! La mine de %s est neutralisée", _seat_name(owner))};
        return FeedLine{
            victim, ItemId::MINE, tr("BOUM ! %s saute sur la mine de %s", _seat_name(victim), _seat_name(owner)), true};
    }
    if (type == REVERSE_APPLIED)
        return FeedLine{seat, ItemId::REVERSER, tr("Reverseur : ce pion recule pendant ce tour")};
    if (type == SHIELD_APPLIED)
        return FeedLine{seat, ItemId::SHIELD, tr("Bouclier posé jusqu'à son prochain tour")};
    // Everyone learns that a mine was placed, but the text gives no position, and the event's seat
    // is named only on other screens.
    if (type == MINE_PLACED)
        return FeedLine{seat, ItemId::MINE,
            is_own(seat) ? tr("Mine posée · toi seul la vois")
                         : tr("%s a posé une mine… quelque part", _seat_name(seat))};
    if (type == MINE_EXPIRED)
        return FeedLine{owner, ItemId::MINE, tr("Une mine de %s s'est éteinte", _seat_name(owner))};
    if (type == DEVICE_PLACED)
        return FeedLine{seat, kind, tr("%s pose : %s", _seat_name(seat), _item_name(kind))};
    if (type == DEVICE_EXPIRED)
        return FeedLine{owner, kind, tr("%s de %s : c'est fini", _item_name(kind), _seat_name(owner))};
    if (type == FORCED_MOVE)
        return FeedLine{player, kind, _push_text(event, kind, name)};
    if (type == FORCED_CAPTURE) {
        // Pawn ids run on from seat to seat, so the division gives the captor's seat: with 4 pawns
        // per player, ids 8 to 11 belong to seat 2.
        const int captor = seat_in("pawn_id") / BoardConfig::PAWNS_PER_PLAYER, victim = seat_in("victim_player");
        return FeedLine{
            victim, ItemId::NONE, tr("Capture ! %s prend un pion de %s", _seat_name(captor), _seat_name(victim)), true};
    }
    if (type == PAWN_FROZEN) {
        // Any source other than GLACE is shown as GEL.
        const ItemId source = item_in("source") == ItemId::GLACE ? ItemId::GLACE : ItemId::GEL;
        return FeedLine{
            player, source, tr(source == ItemId::GEL ? "Gel !" : "Glace !") + " " + tr("Un pion de %s est gelé", name)};
    }
    if (type == FREEZE_ENDED && text_in(event, "reason") == "turn_end")
        return FeedLine{seat, ItemId::GEL, tr("Un pion de %s dégèle", _seat_name(seat))};
    // A mine is left out because the blocked case of MINE_TRIGGERED already tells about the
    // shield; otherwise two lines would appear.
    if (type == SHIELD_ABSORBED && item_in("source") != ItemId::MINE)
        return FeedLine{player, ItemId::SHIELD,
            tr("Bouclier ! %s ne fait rien au pion de %s", _item_name(item_in("source")), name)};
    if (type == PORTAL_OFFERED && !is_own(player))
        return FeedLine{player, ItemId::PORTAILS, tr("%s hésite devant le portail…", name)};
    if (type == PORTAL_TRAVERSED) {
        // Going from progress 10 to 24 reads "avance de 14", and from 24 to 10 "recule de 14"; the
        // verb carries the sign, so the number is made positive.
        const int jump = int32_in(event, "to_progress") - int32_in(event, "from_progress");
        return FeedLine{player, ItemId::PORTAILS,
            tr("Portail ! %s %s de %d", name, tr(jump >= 0 ? "avance" : "recule"), std::abs(jump))};
    }
    if (type == PORTAL_DECLINED)
        return FeedLine{player, ItemId::PORTAILS, tr("%s ne traverse pas", name)};
    if (type == PORTAL_BLOCKED)
        return FeedLine{player, ItemId::PORTAILS,
            tr("Portail fermé : %s",
                tr(text_in(event, "reason") == "destination_occupied" ? "l'autre côté est occupé"
                                                                      : "trop loin pour ce pion"))};
    return {};
}

// Display -------------------------------------------------------------------------------------------------------------

void EventFeed::tell(FeedLine line)
{
    constexpr Color NAVY{0.0431f, 0.0627f, 0.2118f, 0.94f}, MAGENTA{0.76f, 0.09f, 0.36f, 0.95f};
    constexpr float ICON = 22;
    // Without an item there is no icon, and a null pointer is passed. Only `text` is moved out of
    // the line, so the other members can be read in any order.
    MatchFeed::tell(line.seat, std::move(line.text), line.is_capture ? MAGENTA : NAVY,
        line.item == ItemId::NONE ? nullptr : std::make_unique<ItemGlyph>(line.item, ICON));
}
