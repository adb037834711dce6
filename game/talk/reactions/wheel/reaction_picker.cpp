/*
 * Lists the catalogue by kind and puts the chosen reaction into one slot of the deck. Opening
 * stores the slot and fills the grids again, and a tap on a cell goes to _pick. An owned reaction
 * is set at once, one for sale goes through _ask_price and _buy, and others only show how to get
 * them. Messages go out through hint_changed, and the picker's own label repeats those that matter
 * while it stays open.
 */
#include "game/talk/reactions/wheel/reaction_picker.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/belongings/shop/shop_manager.h"
#include "game/connections/online/analytics_manager.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/shared/goods/good.h"
#include "game/talk/reactions/reaction_deck.h"
#include "game/talk/reactions/wheel/reaction_cell.h"

static constexpr float GAP = 6;
static constexpr int GRID_COLUMNS = 4;

namespace {

struct PickerSection {
    Reaction::Kind kind;
    const char *title, *subtitle;
};

}

// The order must match the values of Reaction::Kind, with PHRASE last, because _fill uses the kind
// as an index into the grids made from this table.
static constexpr PickerSection SECTIONS[] = {
    {Reaction::STICKER, "Stickers", "Jaillissent du plateau, en 3D"},
    {Reaction::THROW, "Projectiles", "À lancer sur un adversaire : vise sa pastille"},
    {Reaction::ANIM, "Émotes animées", "Tes pions s'animent, vus de toute la table"},
    {Reaction::PHRASE, "Messages", "Une bulle près du joueur, comme un message"},
};

ReactionPicker::ReactionPicker()
    : PanelBox("Surface2"),
      _column(add<Margin>(PICKER_PADDING).add<Column>(4)),
      _hint(add_part<Label>(_column, "PickerHint", "", "Caption")),
      _scroll(_column.add<ScrollView>()),
      _sections(_scroll.add<Column>(4))
{
    set_name("ReactionPicker");
    set_pointer_mode(PointerMode::STOP);
    hide();
    auto& head = _column.add<Row>(0);
    // The initialiser list has already added the hint and the list, so the header has to be moved
    // in front of them.
    head.move_to(_column, 0);
    auto& title = head.add<Label>("Remplacer par…", "RowTitle");
    title.set_horizontal(Align::FILL, 1);
    title.set_vertical(Align::CENTER);
    title.set_cut(true);
    auto& cancel = add_part<IconButton>(head, "CancelButton", "close");
    cancel.set_tooltip("Annuler");
    cancel.set_focus_mode(FocusMode::NONE);
    cancel.pressed.connect(this, [this] { hide(); });
    _scroll.set_vertical(Align::FILL, 1);
    _scroll.set_bar(true, true);
    _hint.set_translated(false);
    _hint.set_wrap(true);
    _hint.override_theme("text", Color{1, 0.78f, 0.25f});
    _hint.move_to(_column);
    for (const PickerSection& section : SECTIONS) {
        auto& name = _sections.add<Label>(section.title, "Section");
        name.override_theme("text", ReactionLook::color_of(section.kind));
        _sections.add<Label>(section.subtitle, "Caption").set_wrap(true);
        _grids.push_back(&_sections.add<Grid>(GRID_COLUMNS, Vec2(GAP)));
    }
}

// The slot is stored before the picker is shown, so that whoever reacts to it appearing reads the
// new value from slot(). Filling on each opening picks up changes in what the player owns.
void ReactionPicker::open(const ReactionSlot& slot)
{
    _slot = slot.slot;
    _hint.set_text(tr("Remplace « %s »", tr(slot.label)));
    _fill();
    _scroll.set_offset({0, 0});
    show();
}

void ReactionPicker::_fill()
{
    for (Grid* grid : _grids)
        grid->free_children();
    for (const Reaction& reaction : ReactionCatalog::all_entries()) {
        // A kind beyond PHRASE goes to the messages instead of past the end of the grids.
        const auto section = std::size_t(std::min(reaction.kind, Reaction::PHRASE));
        _grids[section]
            ->add<ReactionCell>(reaction, PICKER_CELL, reaction.is_owned)
            .pressed.connect(this, [this, reaction] { _pick(reaction); });
    }
}

// Prefers four columns to three, and for each the right of the wheel to the left. Four columns
// take 4 * 58 - 6 + 20 + 14 = 260, three take 202. With a wheel from 60 to 300 in bounds from 0 to
// 540, the limit is 532: four columns would end at 570 and the left has no room, but three end at
// 512 and fit.
void ReactionPicker::stand_beside(const Rect& wheel, const Rect& anchor, const Rect& bounds)
{
    constexpr float MARGIN = 8, LEAST = 160, MOST = 380, BESIDE_ANCHOR = 12;
    // Bounds 300 high give 284. The height doesn't go below 160 even in lower bounds, and then the
    // max below pins the top to the upper margin.
    const float height = std::clamp(bounds.size.y - 2 * MARGIN, LEAST, MOST);
    const float least = bounds.position.y + MARGIN;
    const float top =
        std::clamp(anchor.center().y - height / 2, least, std::max(least, bounds.end().y - MARGIN - height));
    const auto width_of = [](int columns) {
        return float(columns) * (PICKER_CELL + GAP) - GAP + 2 * PICKER_PADDING + PICKER_SCROLL_W;
    };
    const float last = bounds.end().x - MARGIN, first = bounds.position.x + MARGIN;
    // These values stay if no attempt fits: three columns beside the anchor, over the wheel.
    int columns = GRID_COLUMNS - 1;
    float left = std::clamp(anchor.end().x + BESIDE_ANCHOR, first, std::max(first, last - width_of(columns)));
    for (const int tried : {GRID_COLUMNS, GRID_COLUMNS - 1}) {
        const float right_of = wheel.end().x + PICKER_GAP, left_of = wheel.position.x - PICKER_GAP - width_of(tried);
        if (right_of + width_of(tried) > last && left_of < first)
            continue;
        columns = tried;
        left = right_of + width_of(tried) <= last ? right_of : left_of;
        break;
    }
    for (Grid* grid : _grids)
        grid->set_columns(columns);
    place(anchors::TOP_LEFT, {left, top, left + width_of(columns), top + height});
}

// The text is set here as well as sent, because the wheel hides its own card when the picker
// covers it.
void ReactionPicker::_show_message(const std::string& text)
{
    _hint.set_text(text);
    hint_changed.emit(text);
}

// ---------------------------------------------------------------------------------------------------------------------

static std::string _price_text(const Good& good)
{
    // A price in gems wins if the good has both.
    return good.price_gems > 0 ? tr("%d gemmes", good.price_gems) : tr("%d pièces", good.price_coins);
}

void ReactionPicker::_pick(const Reaction& reaction)
{
    if (reaction.is_owned) {
        // If the deck refuses the change, the picker stays open with its slot.
        if (!service<ReactionDeck>().set_slot(_slot, reaction.key()))
            return;
        hide();
        return hint_changed.emit(tr("« %s » ajoutée", tr(reaction.label)));
    }
    // A reaction may have no good at all, so the null check comes before the question whether it
    // is for sale.
    const Good* good = find_good(reaction.id);
    if (good && good->is_for_sale())
        _ask_price(reaction, _price_text(*good));
    else
        _show_message(reaction.unlock_hint.empty() ? tr("Réaction premium") : tr(reaction.unlock_hint));
}

// The first tap shows the price and the second one buys, if it is on the same reaction and at most
// 4000 ms later. After a tap at 10000, one at 13500 buys, while one at 14500 shows the price again
// and starts a new wait. Taps during a purchase do nothing.
void ReactionPicker::_ask_price(const Reaction& reaction, const std::string& price)
{
    constexpr std::int64_t BUY_CONFIRM_WINDOW_MS = 4000;
    const std::int64_t now = tree().clock().milliseconds();
    if (_is_buying)
        return;
    if (_wanted == reaction.key() && now - _wanted_at_ms <= BUY_CONFIRM_WINDOW_MS) {
        // Forgetting the reaction here means that two taps are needed again if the purchase fails.
        _wanted.clear();
        _buy(reaction.key(), reaction.id, reaction.label);
        return;
    }
    _wanted = reaction.key();
    _wanted_at_ms = now;
    hint_changed.emit(tr("Touche encore pour acheter"));
    _hint.set_text(tr("« %s » : %s. Touche encore pour acheter", tr(reaction.label), price));
}

// Translates the shop's error codes into keys for tr. An unknown code gets the general message.
static const char* _purchase_error_text(const std::string& error)
{
    if (error == "insufficient_coins")
        return "Pas assez de pièces";
    if (error == "insufficient_gems")
        return "Pas assez de gemmes";
    if (error == "already_owned")
        return "Déjà à toi";
    if (error == "feature_disabled")
        return "Boutique fermée pour le moment";
    return "Achat impossible, réessaie plus tard";
}

// The strings are taken by value because the coroutine outlives the tap, and the cell that holds
// the reaction may be freed during the wait.
Task<> ReactionPicker::_buy(std::string key, std::string id, std::string label)
{
    Raised buying(_is_buying);
    _hint.set_text(tr("Achat en cours…"));
    // The slot is copied before the wait, since the picker may be opened for another slot in the
    // meantime.
    const int slot = _slot;
    const auto purchase = co_await service<ShopManager>().purchase_async(id);
    if (!purchase.ok)
        co_return _show_message(tr(_purchase_error_text(purchase.error)));
    Sounds::play("sfx_ui_confirm");
    // The source is the part of the key before the first colon, or the whole key if it has none.
    service<AnalyticsManager>().log_event(
        "reaction_purchased", {{"source", key.substr(0, key.find(':'))}, {"detail", id}});
    service<ReactionDeck>().set_slot(slot, key);
    hide();
    hint_changed.emit(tr("« %s » achetée et ajoutée", tr(label)));
}
