/*
 * Lists the player's goods in a grid filtered by tab, and previews the pressed one in a panel from
 * which it can be equipped. _show_tab sets _filter and _fill_grid rebuilds the cells from the
 * catalogues, while _refresh only updates the cells that exist. _preview stores the good in
 * _shown_id, which _equip and _refresh then act on. There is one panel, and resize moves it
 * between the dock beside the grid and a sheet.
 */
#include "game/belongings/wardrobe/inventory_screen.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/shared/goods/shop_item_definition.h"
#include "game/shared/goods/worn.h"

// Places other than the three named here get the emote glyph.
static const char* _icon_of(const std::string& place)
{
    return place == "skin" ? "pawn" : place == "yard" ? "castle" : place == "die" ? "dice" : "emote";
}

InventoryCosmeticCell::InventoryCosmeticCell(const Good& good) : Card(good.display_name), _good(good)
{
    auto& icon = add<GlyphBox>(_icon_of(worn_place(good.id)), 20.f, "text_secondary");
    icon.set_floating(true);
    icon.place(anchors::TOP_LEFT, {14, 14, 34, 34});
    visual_slot().add<LookPicture>(good.id);
    refresh();
}

void InventoryCosmeticCell::refresh()
{
    const bool is_equipped = CosmeticEquipService::is_equipped(_good.id);
    // The cells stand for owned goods, so OWNED and AVAILABLE here tell equipped goods from the
    // rest.
    set_state(is_equipped ? OWNED : AVAILABLE);
    set_variant(is_equipped ? HIGHLIGHT : STANDARD);
    visual_slot().set_opacity(1);
    set_tag(is_equipped ? "équipé" : "Cosmétique");
}

// ---------------------------------------------------------------------------------------------------------------------

InventoryScreen::InventoryScreen()
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _frame.place(anchors::FULL);
    _column.set_horizontal(Align::FILL, 1);
    _scroll.set_vertical(Align::FILL, 1);
    _empty.set_vertical(Align::FILL, 1);
    _tabs.set_fill(true);
    _tabs.tab_selected.connect(this, &InventoryScreen::_show_tab);
    _panel.equip_requested.connect(this, &InventoryScreen::_equip);
    // Empties the panel on closing, so that the last good isn't left in it.
    _sheet.closed.connect(&_panel, &CosmeticPreviewPanel::show_empty_state);
    auto emotes = std::make_unique<IconButton>("emote");
    emotes->set_tooltip("Mes émotes");
    emotes->pressed.connect(&_wheel, &EmoteWheel::open);
    _bar.set_show_back(false);
    _bar.add_action(std::move(emotes));
    ScreenFrame::apply(&_frame, &_bar, ScreenFrame::NAV_CLEARANCE);
    ButtonJuice::attach(*this);
}

void InventoryScreen::ready()
{
    const bool has_any_yard = std::ranges::any_of(YardSkinCatalog::shared().all(), &Good::is_drawn);
    std::vector<std::string> names;
    for (const auto& [name, filter] :
        {std::pair("Tous", ALL), {"Skins", SKINS}, {"Émotes", EMOTES}, {"Yards", YARDS}, {"Dés", DICE}}) {
        // Skipping the tab must skip both vectors, since _show_tab uses the tab's index in
        // _filters. Without yards, tab 3 is "Dés" and _filters[3] is DICE.
        if (filter == YARDS && !has_any_yard)
            continue;
        names.emplace_back(name);
        _filters.push_back(filter);
    }
    _tabs.set_tabs(names);
    _tabs.set_selected(0);
    _show_tab(0);
    // A purchase can add goods, so a new balance rebuilds the grid. A change of equipment leaves
    // the list as it is, and refreshing the cells is enough.
    service<EconomyManager>().balance_changed.connect(this, &InventoryScreen::_fill_grid);
    service<PlayerCustomizationManager>().equipped_changed.connect(this, &InventoryScreen::_refresh);
}

/// Places the preview next to the grid if there is enough space, else in a sheet above it.
void InventoryScreen::resize()
{
    constexpr float MIN_WIDTH = 280, WIDTH_SHARE = 0.36f; // next to the grid
    constexpr float MAX_HEIGHT = 340, SHEET_FRAME = 124; // in the sheet
    constexpr float LEAST_FOR_BOTH = 660; // with two columns in the grid
    // In landscape the preview is always docked. In portrait it needs a width of 660, so a screen
    // 700 wide docks it with 280, as 36 % would be only 252, and one 1000 wide gives it 360.
    const bool is_narrow = !Responsive::is_landscape() && size().x < LEAST_FOR_BOTH;
    _dock.set_visible(!is_narrow);
    const float height = std::min(Sheet::MAX_VIEWPORT_SHARE * size().y - SHEET_FRAME, MAX_HEIGHT);
    _panel.set_minimum_size(is_narrow ? Vec2(0, height) : Vec2(std::max(MIN_WIDTH, size().x * WIDTH_SHARE), 0));
    // On a wide screen the panel is moved only if it isn't in the dock yet, so further resizes
    // don't close the sheet again.
    if (is_narrow)
        _panel.move_to(_sheet.content_slot());
    else if (_panel.parent() != &_dock) {
        _sheet.close();
        _panel.move_to(_dock);
    }
}

// ---------------------------------------------------------------------------------------------------------------------

void InventoryScreen::_show_tab(int tab)
{
    _filter = _filters[std::size_t(tab)];
    _fill_grid();
    _scroll.set_offset({0, 0});
}

void InventoryScreen::_fill_grid()
{
    // Collects pointers into the shared catalogues. The cells and their handlers keep referring to
    // these goods, so the definitions must outlive the cells.
    std::vector<const Good*> goods;
    const auto add_owned = [&](Filter kind, const auto& all) {
        for (const auto& good : all)
            if ((_filter == ALL || _filter == kind) && good.is_drawn && service<EconomyManager>().owns(good.id))
                goods.push_back(&good);
    };
    // by_category gives pointers, while add_owned loops over a range of goods. A span of length 1
    // lets it take a single skin without copying it, so the stored address is the catalogue's own.
    for (const ShopItemDefinition* skin : ShopCatalog::shared().by_category(ShopItemDefinition::Category::SKIN))
        add_owned(SKINS, std::span(skin, 1));
    add_owned(EMOTES, EmoteCatalog::shared().all());
    add_owned(YARDS, YardSkinCatalog::shared().all());
    add_owned(DICE, DiceCatalog::shared().all());

    _grid.free_children();
    for (const Good* good : goods)
        _grid.add<InventoryCosmeticCell>(*good).pressed.connect(this, [this, good] { _preview(*good); });
    _scroll.set_visible(!goods.empty());
    _empty.set_visible(goods.empty());
}

void InventoryScreen::_preview(const Good& good)
{
    const auto payload = worn_place(good.id) == "die" ? CosmeticPreviewPayload::for_die(good.id)
                                                      : CosmeticPreviewPayload::for_item(good.id);
    // Remembered for _equip, which gets no argument from the panel's signal.
    _shown_id = good.id;
    _panel.show_item(*payload, CosmeticEquipService::is_equipped(good.id));
    _sheet.set_title(payload->kind_label());
    // A hidden dock means that resize has moved the panel into the sheet, which has to be opened
    // for the good to be seen.
    if (!_dock.is_visible())
        _sheet.open();
}

void InventoryScreen::_equip()
{
    auto& customization = service<PlayerCustomizationManager>();
    // Works as a switch. A worn good is taken off by storing "" for its place, and any other is
    // equipped by its id.
    if (CosmeticEquipService::is_equipped(_shown_id))
        customization.equip(worn_place(_shown_id), "");
    else
        CosmeticEquipService::equip(_shown_id);
    _refresh();
    Sounds::play("sfx_ui_confirm");
    // The grid may no longer contain the shown good, for instance after a change of tab, and then
    // no cell moves.
    for (InventoryCosmeticCell* cell : _grid.all<InventoryCosmeticCell>())
        if (cell->item_id() == _shown_id)
            MotionPresets::pop(*cell);
}

void InventoryScreen::_refresh()
{
    for (InventoryCosmeticCell* cell : _grid.all<InventoryCosmeticCell>())
        cell->refresh();
    _panel.set_equipped(CosmeticEquipService::is_equipped(_shown_id));
}
