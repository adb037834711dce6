/*
 * Builds a screen with the equipped sticker and tabs at the top and a grid of sticker cards below.
 * Choosing a tab rebuilds the grid in _show_tab(), while a change of the equipped sticker only
 * updates the existing cards through _refresh(). A tap on a card doesn't touch the display itself:
 * it calls equip() on the manager, whose equipped_changed signal brings the screen up to date.
 */
#include "game/talk/reactions/sticker_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/table/nameplate/rarity_frame.h"
#include "game/talk/reactions/sticker_manager.h"

static StickerManager& _stickers()
{
    return service<StickerManager>();
}

static std::string _shown_first()
{
    return _stickers().get_equipped_id(StickerDefinition::Category::PROVOCATION);
}

StickerCell::StickerCell(const StickerDefinition& sticker) : Card(sticker.display_name), _sticker(sticker)
{
    set_picture(IconCatalog::get_icon(sticker.id));
    // Rarities below RARE keep the card's standard frame and get no light.
    if (sticker.rarity >= Rarity::RARE) {
        visual_slot().override_theme("panel", rarity_box(sticker.rarity));
        set_light(rarity_color(sticker.rarity));
    }
    refresh();
}

void StickerCell::refresh()
{
    // Both values are asked from the manager again, so a card holds no state of its own that could
    // become outdated.
    const bool is_owned = _stickers().is_owned(_sticker.id), is_first = _sticker.id == _shown_first();
    set_state(is_owned ? AVAILABLE : LOCKED);
    set_variant(is_first ? HIGHLIGHT : STANDARD);
    // The first matching case wins: a locked sticker shows how to get it, even if it is rare, and
    // an equipped free one is tagged as equipped, not as free.
    set_tag(!is_owned                     ? _sticker.unlock_hint
            : is_first                    ? "Équipé"
            : _sticker.is_default_owned() ? "Gratuit"
                                          : Rarity::display_name(_sticker.rarity));
}

// ---------------------------------------------------------------------------------------------------------------------

StickerScreen::StickerScreen()
    : _frame((add<Panel>("Surface0").place(anchors::FULL), add<Margin>())),
      _column(_frame.add<Narrow>(1200.f).add<Column>(12)),
      _head(_column.add<Box>(Box::COLUMN, 12.f)),
      _equipped(add_part<GlyphBox>(_head.add<Row>(12), "EquippedPicture", "sticker", 72.f)),
      _equipped_name(add_part<Label>(*_equipped.parent(), "EquippedLabel", "", "TitleS")),
      _tabs(add_part<SegmentedTabs>(_head, "Tabs", std::vector<std::string>{"Tous", "Gratuits", "À gagner"})),
      _scroll(_column.add<ScrollView>()),
      _grid(_scroll.add<CardGrid>(150.f, 12.f, 4)),
      _bar(add<TopBar>("Mes stickers"))
{
    place(anchors::FULL);
    _frame.place(anchors::FULL);
    // The text is already translated when _refresh() sets it, with the sticker's name inserted, so
    // it mustn't be looked up again.
    _equipped_name.set_translated(false);
    _equipped_name.set_wrap(true);
    _equipped_name.set_vertical(Align::CENTER);
    _equipped_name.set_horizontal(Align::FILL, 1);
    _equipped.above<Row>()->set_horizontal(Align::FILL, 1);
    _tabs.set_fill(true);
    _tabs.set_horizontal(Align::FILL, 1);
    _tabs.set_vertical(Align::CENTER);
    _tabs.tab_selected.connect(this, &StickerScreen::_show_tab);
    _scroll.set_vertical(Align::FILL, 1);
    ScreenFrame::apply(&_frame, &_bar);
    ButtonJuice::attach(*this);
}

void StickerScreen::ready()
{
    // Stacks the picture and the tabs in portrait and puts them side by side in landscape.
    Responsive::bind(this, [this] { _head.set_direction(Responsive::pick(Box::COLUMN, Box::ROW)); });
    _stickers().equipped_changed.connect(this, &StickerScreen::_refresh);
    // Fills the grid for the first time, as the constructor leaves it empty.
    _show_tab();
}

void StickerScreen::_show_tab()
{
    // The values are the positions of the first two tabs. The third needs no name: for 2, the
    // comparison with FREE is false, so the stickers that aren't owned by default remain.
    enum { ALL, FREE };
    _grid.free_children();
    for (const StickerDefinition& sticker : StickerCatalog::shared().all())
        if (_tabs.selected() == ALL || sticker.is_default_owned() == (_tabs.selected() == FREE))
            _grid.add<StickerCell>(sticker).pressed.connect(this, [&sticker] {
                // equip() also returns true for a sticker that is equipped already, so this is
                // checked first; otherwise another tap would play the sound again. The sticker is
                // captured by reference, as the cards keep it too, so the catalogue's entries must
                // outlive the grid.
                if (sticker.id != _shown_first() && _stickers().equip(sticker.category, sticker.id))
                    Sounds::play(sticker.sfx);
            });
    // The new list may be shorter than the old one, so it starts at the top.
    _scroll.set_offset({0, 0});
    _refresh();
}

void StickerScreen::_refresh()
{
    const std::string id = _shown_first();
    const StickerDefinition* sticker = _stickers().get_definition(id);
    _equipped.set_icon(IconCatalog::get_icon(id));
    _equipped_name.set_text(tr("Équipé : %s", tr(sticker->display_name)));
    // Equipping changes two cards, the one that loses the highlight and the one that gains it, so
    // the whole grid is refreshed.
    for (StickerCell* cell : _grid.all<StickerCell>())
        cell->refresh();
}
