/*
 * Provides the two panels that ask about items: what to do with a new item when the bag is full,
 * and whether to go through a portal. They only show the question and emit the answer, and leave
 * it to the listener to apply it and hide them.
 */
#include "game/table/arsenal/hud/choice_panels.h"
#include "engine/base/translation.h"
#include "engine/ui/control_tween.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/arsenal_rules/item_catalog.h"
#include "game/table/arsenal/hud/target_colors.h"

/// Lays out texts beside an icon: as wide as possible, vertically centred.
static void _set_up(Column& texts, std::initializer_list<Label*> lines)
{
    texts.set_horizontal(Align::FILL, 1);
    texts.set_vertical(Align::CENTER);
    for (Label* line : lines)
        line->set_wrap(true);
}

FullBagPanel::FullBagPanel() : ItemPanel("ChoicePanel")
{
    _set_up(_texts, {&_title, &_text});
    _description.set_wrap(true);
    _description.override_theme("text", Color());
    _refuse.pressed.connect(this, [this] { refused.emit(); });
    _card.set_draw_order(1);
    _card.pressed_down.connect(this, [this](ItemCard&, const InputEvent& event) {
        // Stops the flight back, which would otherwise pull the card away from the finger.
        _returning.kill();
        // Keeps the card under the finger where it was gripped. Pressed at (100, 50) while still
        // 10 to the right, this is (90, 50), so the card doesn't jump; a move to (130, 90) gives
        // an offset of (40, 40).
        _grabbed = event.position - _card.visual_offset();
    });
    _card.press_moved.connect(
        this, [this](const InputEvent& event) { _card.set_visual_offset(event.position - _grabbed); });
    _card.press_ended.connect(this, [this](const InputEvent& event) {
        if (event.is_cancelled)
            take_back();
        else
            dropped.emit(event.position);
    });
    hide();
}

void FullBagPanel::ask(ItemId item, Vec2 card_size)
{
    const ItemDefinition* definition = ItemCatalog::shared().get_def(item);
    _card.set_minimum_size(card_size);
    // The last drag may have left the card where it was dropped, as a successful drop doesn't call
    // take_back.
    _card.set_visual_offset({});
    // The item has no seat or slot yet, hence -1 for both.
    _card.show_item(-1, -1, item, ItemCard::READY);
    _text.set_text(tr(
        "%s : glisse-le sur l'objet à remplacer, ou touche celui-ci.", definition ? tr(definition->display_name) : ""));
    _description.set_text(definition ? definition->description : "");
    show();
}

void FullBagPanel::take_back()
{
    _returning = tween(_card).offset({}).over(Motion::dur(0.2)).curve(BACK_OUT);
}

Color PortalPanel::accent()
{
    const ItemDefinition* portals = ItemCatalog::shared().get_def(ItemId::PORTAILS);
    // A colour is needed even if the catalogue has no portals.
    return portals ? portals->accent : target_colors::REV_VIOLET;
}

PortalPanel::PortalPanel() : ItemPanel("PortalPanel")
{
    set_frame(accent().lightened(0.25f), 3, {12, 10, 12, 12});
    _set_up(_texts, {&_title, &_text});
    _close.set_vertical(Align::START);
    for (Button* answer : {&_no, &_yes}) {
        answer->set_horizontal(Align::FILL, 1);
        answer->override_theme("text_size", 17.f);
    }
    _no.pressed.connect(this, [this] { answered.emit(false); });
    _close.pressed.connect(this, [this] { answered.emit(false); });
    _yes.pressed.connect(this, [this] { answered.emit(true); });
    hide();
}

// Answers stand in a row only if the panel isn't beside the board and the screen isn't narrow;
// otherwise they are stacked.
void PortalPanel::fit()
{
    const bool fit_beside_each_other = !is_beside_board() && !Responsive::is_narrow();
    _answers.set_direction(fit_beside_each_other ? Box::ROW : Box::COLUMN);
}

void PortalPanel::ask(int jump)
{
    _text.set_text(jump > 0 ? tr("Ton pion avance de %d cases d'un coup.", jump)
            : jump < 0      ? tr("Attention : ton pion recule de %d cases.", -jump)
                            : tr("Ton pion passe à l'autre portail."));
    show();
}
