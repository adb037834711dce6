/*
 * Shows either the selected look with its name and buttons, or a hint to select one. `show_item`
 * and `show_empty_state` switch between the two by hiding the widgets of the other. The equip
 * button changes nothing itself: it emits `equip_requested`, and the button's text changes only
 * through `set_equipped`.
 */
#include "game/belongings/wardrobe/cosmetic_preview_panel.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/part.h"

// Members are built in the order of the header, so `_window` and `_actions` must be declared
// before the parts they hold.
CosmeticPreviewPanel::CosmeticPreviewPanel()
    : Column(10),
      _window(add<Control>()),
      _light(_window.add<Lamp>()),
      _preview(_window.add<CosmeticPreview>()),
      _empty(add_part<Label>(_window, "EmptyLabel", "Touche une de tes affaires pour la voir de près.", "BodyM")),
      _name(add_part<Label>(*this, "NameLabel", "", "TitleM")),
      _hint(add_part<Label>(*this, "HintLabel", "Cosmétique : ne change rien au jeu", "Caption")),
      _actions(add<Row>(8)),
      _replay(add_part<Button>(_actions, "ReplayButton", "Rejouer", "CtaSecondary")),
      _equip(add_part<Button>(_actions, "EquipButton", "Équiper", "CtaPrimary"))
{
    _window.set_vertical(Align::FILL, 1);
    _light.place(anchors::FULL);
    _preview.place(anchors::FULL);
    for (Label* text : {&_empty, &_name, &_hint}) {
        text->set_text_align(HorizontalAlign::CENTER);
        text->set_wrap(true);
    }
    _empty.place(anchors::FULL, {24, 0, -24, 0});
    _equip.set_horizontal(Align::FILL, 1);
    _replay.pressed.connect(this, [this] { _preview.stage().replay_emote(); });
    _equip.pressed.connect(this, [this] { equip_requested.emit(); });
    // Comes last because it needs all the widgets above.
    show_empty_state();
}

void CosmeticPreviewPanel::show_item(const CosmeticPreviewPayload& payload, bool is_equipped)
{
    _empty.hide();
    for (Control* part : std::initializer_list<Control*>{&_name, &_hint, &_actions})
        part->show();
    _name.set_text(payload.display_name);
    // Only an emote can be replayed.
    _replay.set_visible(payload.kind == CosmeticPreviewPayload::EMOTE);
    set_equipped(is_equipped);
    _preview.show_look(payload);
}

void CosmeticPreviewPanel::show_empty_state()
{
    _preview.clear();
    _empty.show();
    for (Control* part : std::initializer_list<Control*>{&_name, &_hint, &_actions})
        part->hide();
}

void CosmeticPreviewPanel::set_equipped(bool is_equipped)
{
    // Both texts lead to the same signal, so the listener must know whether to equip or take off.
    _equip.set_text(is_equipped ? "Déséquiper" : "Équiper");
    _equip.set_variation(is_equipped ? "CtaSecondary" : "CtaPrimary");
}
