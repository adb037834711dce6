/*
 * Turns presses on the viewer's cards into a drag, a tap that opens the item sheet, or an answer
 * to the full-bag question. _press_card stores the press in _press, _move_press makes it a drag
 * beyond a small distance, and _end_press clears it and drops the item or opens the sheet. The
 * sheet offers the second way to use an item: directly, or by tapping a target after it has
 * closed.
 */
#include "engine/base/translation.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/arsenal/hud/arsenal_hud.h"
#include "game/table/arsenal/hud/item_words.h"
#include "game/table/feedback/game_toast_layer.h"
#include <glm/geometric.hpp>

// Input on the cards of the player's bag.

void ArsenalHud::_press_card(ItemCard& card, const InputEvent& event)
{
    // A second finger must not start a new press during a drag, and the portal question has to be
    // answered first.
    if (_portal.is_visible() || _targeting.mode() == ItemTargeting::DRAG)
        return;
    if (_choice.is_visible())
        return _resolve_pickup("replace", card.slot());
    // A press during tap targeting always ends the aim. On the same card that is all; on another
    // card it goes on as a new press.
    if (_targeting.mode() == ItemTargeting::TAP) {
        const bool is_same = _targeting.slot() == card.slot();
        _targeting.cancel_targeting();
        if (is_same)
            return _hint.flash(tr("Annulé · l'objet reste dans ton sac"));
    }
    _sheet.close();
    _press = {card.slot(), event.position, event.is_touch()};
    card.set_lifted(true);
}

// Only messages use this changed reason. _state_of asks the match directly, so the card's look
// isn't affected.
std::string ArsenalHud::_why_not_now(int slot) const
{
    std::string reason = _turns.freestyle_check_activation(slot);
    // Before the roll, the text for "wrong_phase" would tell the player to wait, while the match waits for the player.
    return reason == "wrong_phase" && _turns.can_local_player_roll() ? "turbo_needs_dice" : reason;
}

void ArsenalHud::_move_press(const InputEvent& event)
{
    constexpr float DRAG_THRESHOLD = 8;
    if (!_press)
        return;
    if (_targeting.mode() == ItemTargeting::NONE) {
        // From (100, 100) to (105, 105) is about 7.1, still a tap; (106, 106) is about 8.5 and
        // starts the drag. Once dragging, this block is skipped, so moving back doesn't undo it.
        if (glm::distance(event.position, _press->start) < DRAG_THRESHOLD)
            return;
        ItemCard& card = *_bag.card(_press->slot);
        const std::string reason = _may_act(_viewer) ? _why_not_now(card.slot()) : "not_your_turn";
        if (!reason.empty()) {
            card.shake();
            _hint.flash(reason_text(reason), true);
        }
        if (!reason.empty() || !_targeting.begin_targeting(card.slot(), ItemTargeting::DRAG)) {
            card.set_lifted(false);
            // Forgets the press, so further moves don't shake the card again and the release
            // doesn't open the sheet.
            _press.reset();
            return;
        }
    }
    _targeting.drag_to(event.position, _press->is_touch);
}

void ArsenalHud::_end_press(const InputEvent& event)
{
    // Cleared before anything else, so what follows can't find an old press.
    const auto press = std::exchange(_press, {});
    if (!press)
        return;
    _bag.card(press->slot)->set_lifted(false);
    if (_targeting.mode() == ItemTargeting::DRAG)
        event.is_cancelled ? _targeting.cancel_targeting() : _targeting.drop();
    else if (!event.is_cancelled)
        open_sheet(_viewer, press->slot);
}

// Item sheet ----------------------------------------------------------------------------------------------------------

void ArsenalHud::open_sheet(int seat, int slot)
{
    if (!_session() || _session()->inventory.item_at(seat, slot) == ItemId::NONE)
        return;
    if (GameToastLayer* toasts = Responsive::is_landscape() ? _toasts() : nullptr)
        toasts->dismiss_all(); // they would cover the sheet
    _sheet_seat = seat;
    _sheet_slot = slot;
    _sheet.show();
    // Needs a visible sheet, as _fill_sheet returns early otherwise, and has to precede the
    // placing, which depends on the sheet's content.
    _fill_sheet();
    _place_panels();
    MotionPresets::play_enter(_sheet, MotionPresets::POPUP);
}

void ArsenalHud::_fill_sheet()
{
    if (!_sheet.is_visible())
        return;
    const ItemId id = _session()->inventory.item_at(_sheet_seat, _sheet_slot);
    const ItemDefinition* item = ItemCatalog::shared().get_def(id);
    const bool is_own = _sheet_seat == _viewer;
    // Since each refresh comes through here, the sheet also closes by itself once its item has no
    // definition or an aim or a question begins.
    if (!item || _targeting.mode() != ItemTargeting::NONE || _choice.is_visible() || _portal.is_visible())
        return _sheet.close();
    ItemSheet::Content content{.item = *item};
    if (!is_own) {
        content.owner = PlayerPalette::shared().player_name(_sheet_seat);
        // Without a turn, the viewer's own item gets neither a button nor a note.
        content.note = tr("%s pourra l'activer à son tour.", content.owner);
    } else if (_may_act(_viewer)) {
        const std::string reason = _why_not_now(_sheet_slot);
        content.has_button = true;
        content.is_refusal = !reason.empty();
        content.note = !reason.empty() ? reason_text(reason)
            : id == ItemId::TURBO      ? tr("Dice Pool : %s", turbo_text(_turns, _sheet_slot))
                                       : tr("Plus rapide : %s.", tr(words_for(id).tip));
    }
    _sheet.show_item(content);
}

void ArsenalHud::_use_from_sheet()
{
    const ItemDefinition* item = ItemCatalog::shared().get_def(_session()->inventory.item_at(_sheet_seat, _sheet_slot));
    _sheet.close();
    if (!item)
        return;
    if (item->target_kind != ItemDefinition::TargetKind::NONE) {
        _targeting.begin_targeting(_sheet_slot, ItemTargeting::TAP);
        return;
    }
    // An item without a target takes effect at once. Only a refusal is told here.
    if (const ItemResult result = _turns.freestyle_activate(_sheet_slot); !result.ok)
        _hint.flash(reason_text(result.reason), true);
}
