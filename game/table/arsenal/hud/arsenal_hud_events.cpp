/*
 * Shows the questions and events that the match sends while items are in play. A question cancels
 * any aim, opens its panel, refreshes so that the panel gets its place, and only then removes
 * notices that cover it. Answers and outside decisions both end in _close_choice or _close_portal,
 * which do nothing if the panel is already hidden. _on_event adds lines to the feed and starts
 * _fly for items from boxes, which uses _bags and _in_flight to keep an item out of its slot until
 * it lands.
 */
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/arsenal/hud/arsenal_hud.h"
#include "game/table/board/table/ludo_board_layout.h"
#include "game/table/feedback/game_toast_layer.h"

// Questions and events of the match.

void ArsenalHud::_ask_for_room(int seat, ItemId item)
{
    if (_setup.is_ai(seat))
        return;
    _targeting.cancel_targeting();
    _choice.ask(item, _bag.cards().front()->size());
    _overlay.begin(ArsenalTargetOverlay::CELL, {}, {});
    // Places the panel, whose rectangle _uncover compares with the toasts. Before this, the
    // rectangle could be an old one.
    _refresh();
    _uncover(_choice);
    MotionPresets::play_enter(_choice, MotionPresets::POPUP);
    Sounds::play("sfx_notification");
}

/// Removes the notices if they cover a question.
void ArsenalHud::_uncover(const ItemPanel& question)
{
    GameToastLayer* toasts = _toasts();
    if (toasts && !toasts->column().interface_rect().intersection(question.interface_rect()).is_empty())
        toasts->dismiss_all();
}

// The panel closes only if the match accepts the answer. Otherwise the item returns to its place
// and the player can choose again.
void ArsenalHud::_resolve_pickup(std::string_view action, int slot)
{
    if (!_turns.freestyle_resolve_pickup(action, slot))
        return _choice.take_back();
    if (action == "refuse")
        _feed.tell({_viewer, ItemId::NONE, tr("Objet laissé · la caisse est consommée")});
    _close_choice();
}

/// Also called if the server or a computer player has answered instead.
void ArsenalHud::_close_choice()
{
    // This can be called twice for one answer, by _resolve_pickup and by the match's event. The
    // second call must not clear an overlay that something else has begun to use.
    if (!_choice.is_visible())
        return;
    _choice.hide();
    _overlay.clear();
    _refresh_soon();
}

void ArsenalHud::_ask_about_portal(int seat, int pawn_id, int from, int to)
{
    if (!_setup.is_played_here(seat) || !_session())
        return;
    const Pawn* pawn = _turns.board_manager()->get_pawn_by_id(pawn_id);
    // Compares both places in the pawn's own progress. From 12 to 25 the jump is 13; from 12 to 5
    // it is -7, a step back. An unknown pawn gives 0, for which the panel names no distance.
    const int jump = pawn ? ArsenalSession::progress_on_ring(pawn->player, to) - pawn->progress : 0;
    _targeting.cancel_targeting();
    _portal.ask(jump);
    _refresh();
    _uncover(_portal);
    MotionPresets::play_enter(_portal, MotionPresets::POPUP);
    _overlay.begin(ArsenalTargetOverlay::CELL, {to}, PortalPanel::accent(), {to}, {pawn_id});
    _overlay.set_anchor_cell(from);
    _overlay.set_snap(to);
    _overlay.set_ghost(ItemId::PORTAILS);
    Sounds::play("sfx_notification");
}

void ArsenalHud::_close_portal()
{
    if (!_portal.is_visible())
        return;
    _portal.hide();
    _overlay.clear();
    _refresh_soon();
}

// Events --------------------------------------------------------------------------------------------------------------

void ArsenalHud::_on_event(const Json& event)
{
    using namespace arsenal_event;
    const std::string type = text_in(event, "type");
    const int seat = int32_in(event, "seat", -1), cell = int32_in(event, "ring_index", -1);
    const bool is_from_box = type == ITEM_GRANTED && text_in(event, "source") == "box";
    // Reads the mark of the previous event while setting it for this one, so a choice only affects
    // the event that directly follows it.
    const bool was_chosen = std::exchange(_was_chosen, type == ITEM_CHOICE_RESOLVED && seat == _viewer);
    if (type == BOX_TAKEN)
        _box_cell = cell;
    if (auto line = feed_line_of(event, [this](int player) { return _setup.is_played_here(player); }))
        _feed.tell(std::move(*line));
    if (type == MINE_PLACED && _setup.is_played_here(seat))
        _hint.flash(tr("Mauvaise case ? Touche ta mine pour la déplacer avant la fin du tour"));
    // The flight starts from the event's own cell, else from the last opened box. After a choice,
    // -1 makes _fly skip the flight.
    if (is_from_box) // no flight if the player chose the slot, as that is no surprise
        _fly(seat, int32_in(event, "slot", -1), item_named(text_in(event, "item_id")),
            was_chosen      ? -1
                : cell >= 0 ? cell
                            : _box_cell);
    _refresh_soon();
}

Task<> ArsenalHud::_fly(int seat, int slot, ItemId item, int ring_index)
{
    const Bag* bag = BoardConfig::is_seat(seat) ? &_bags[std::size_t(seat)] : nullptr;
    if (!bag || slot < 0 || slot >= bag->size())
        co_return;
    ItemCard* card = seat == _viewer ? _bag.card(slot) : nullptr;
    Control* to = card ? card : _minis.contains(seat) ? &_minis[seat]->slot(slot) : nullptr;
    const Camera* eye = WorldView::camera_on(*this);
    // Limits -1 to 0 just to get a valid cell; the condition below still tests the real index and
    // prevents a flight.
    const Vec3 from = LudoBoardLayout::center_of(LudoBoardLayout::ring_cell(std::max(ring_index, 0)));
    // Writes the item into the shown copy at once, as _copy_bags may be held back while the board
    // presents. _in_flight hides it until the flight ends.
    _bags[std::size_t(seat)][slot] = item;
    if (to && eye && ring_index >= 0 && !Motion::reduced() && !eye->is_behind(from)) {
        const std::pair place(seat, slot);
        _in_flight.push_back(place);
        _refresh();
        co_await _flights.fly(item, eye->project(from), *to);
        std::erase(_in_flight, place);
    }
    _refresh();
    if (card)
        card->pop();
}

void ArsenalHud::_warn_of_frozen()
{
    // Uses the active seat instead of _viewer, which may still be the former player until the next
    // refresh.
    const int seat = _turns.active_player();
    if (!_session() || !_may_act(seat))
        return;
    const auto count = std::ranges::count(_session()->pawn_effects.frozen, seat, &PawnEffects::Freeze::owner);
    if (count > 0)
        _hint.flash(count == 1 ? tr("Un de tes pions est gelé : il ne bouge pas ce tour")
                               : tr("%d de tes pions sont gelés : ils ne bougent pas ce tour", int(count)));
}
