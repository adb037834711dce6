/*
 * Fills a dialog with one cell per emote of the selected moment, and equips the emote whose cell
 * is pressed. _show_tab finds the moment by using the index of the selected tab in _categories,
 * which the constructor fills together with the tab names. open rebuilds the cells before showing
 * the dialog, so they reflect what is owned by then.
 */
#include "game/belongings/wardrobe/emote_wheel.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/cosmetics.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/segmented_tabs.h"

EmoteCell::EmoteCell(const EmoteDefinition& emote)
    : _emote(emote),
      _row(add<Margin>(Sides::both(8, 6)).add<Row>(6)),
      _icon(_row.add<GlyphBox>("lock", 20.f))
{
    _row.add<LookPicture>(emote.id).set_minimum_size(Vec2(THUMBNAIL_MAX_WIDTH));
    auto& name = _row.add<Label>(emote.display_name, "BodyS");
    name.set_horizontal(Align::FILL, 1);
    name.set_wrap(true);
    // The icon was made before the picture and the name, so it is moved to the end of the row.
    _icon.move_to(_row);
    _icon.set_vertical(Align::CENTER);
    refresh();
}

void EmoteCell::refresh()
{
    const bool is_owned = CosmeticGrantService::is_owned(_emote.id);
    const bool is_equipped = is_owned && CosmeticEquipService::is_equipped(_emote.id);
    set_disabled(!is_owned);
    set_variation(is_equipped ? "CardHighlight" : "CardButton");
    set_tooltip(is_equipped ? "Équipée" : is_owned ? "" : "Verrouillée");
    _row.set_opacity(is_owned ? 1 : LOCKED_ICON_ALPHA);
    _icon.set_visible(is_equipped || !is_owned);
    _icon.set_glyph(is_equipped ? "check_circle" : "lock");
}

EmoteWheel::EmoteWheel() : _tabs(lay_out(440).add<SegmentedTabs>()), _grid(content_box()->add<CardGrid>(150.f, 8.f, 2))
{
    hide();
    set_header("Mes émotes");
    // Moments without emotes get no tab. If there were none for victories, tab 1 would be
    // "Provocation", and _categories[1] would be TURN_START_TAUNT to match.
    std::vector<std::string> names;
    for (const auto& [name, moment] : {std::pair("Capture", Category::CAPTURE), {"Victoire", Category::VICTORY},
             {"Provocation", Category::TURN_START_TAUNT}})
        if (!EmoteCatalog::shared().by_category(moment).empty()) {
            names.emplace_back(name);
            _categories.push_back(moment);
        }
    _tabs.set_tabs(names);
    _tabs.set_fill(true);
    _tabs.tab_selected.connect(this, &EmoteWheel::_show_tab);
}

void EmoteWheel::open()
{
    _show_tab();
    show();
}

void EmoteWheel::_show_tab()
{
    _grid.free_children();
    for (const EmoteDefinition* emote : EmoteCatalog::shared().by_category(_categories[std::size_t(_tabs.selected())]))
        _grid.add<EmoteCell>(*emote).pressed.connect(this, [this, emote] {
            CosmeticEquipService::equip(emote->id);
            // Refreshes the other cells too, since the emote worn until now may have been
            // replaced.
            for (EmoteCell* cell : _grid.all<EmoteCell>())
                cell->refresh();
        });
    _clamp_panel();
}
