/*
 * Shows a preview of the player's name plate above or beside a grid of decorations, and equips or
 * removes the one that is pressed. _show_tab fills the grid with the catalogue items of one
 * category, or shows the country picker instead. _toggle and _take_all_off write to
 * PlayerCustomizationManager and leave the redraw to _refresh, which is connected to its
 * equipped_changed signal. _refresh reads everything again from the services, so the screen keeps
 * no copy of what is worn.
 */
#include "game/belongings/wardrobe/customization_screen.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/connections/countries/country_picker.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/table/nameplate/plate_look.h"
#include "game/table/nameplate/player_tag_renderer.h"
#include "game/table/nameplate/rarity_frame.h"

// Indexed by int(item.category), so the order must follow the Category enum. A category inserted
// there shifts the glyphs of those behind it.
static constexpr const char* GLYPHS[] = {"image", "medal", "label", "sparkle", "signature"};

// The key under which a category's item is equipped, such as "identity_2" for the category with
// the number 2. Renumbering the enum would make existing keys point to other categories.
static std::string _place_of(CosmeticItemDefinition::Category category)
{
    return fmt::format("identity_{}", int(category));
}

/// Returns the id to store for the item: "" for one that means no item.
static std::string _id_to_wear(const CosmeticItemDefinition& item)
{
    return item.is_empty_choice() ? "" : item.id;
}

// An empty choice is compared as "", so it counts as worn when its place holds no item.
static bool _is_worn(const CosmeticItemDefinition& item)
{
    return service<PlayerCustomizationManager>().get_equipped_id(_place_of(item.category)) == _id_to_wear(item);
}

CustomizationCell::CustomizationCell(const CosmeticItemDefinition& item) : Card(item.display_name), _item(item)
{
    set_visual_glyph(GLYPHS[int(item.category)]);
    set_picture(plate_icon(item.id));
    if (item.rarity >= Rarity::RARE) {
        StyleBox frame = rarity_box(item.rarity);
        frame.margin = {}; // the picture fills it
        visual_slot().override_theme("panel", frame);
        set_light(rarity_color(item.rarity));
    }
    refresh();
}

void CustomizationCell::refresh()
{
    // Ownership is checked first, so an item that is equipped but not owned is shown as locked and
    // not highlighted.
    const bool is_owned = service<EconomyManager>().owns(_item.id), is_worn = is_owned && _is_worn(_item);
    set_state(is_owned ? OWNED : LOCKED);
    // Set after the state, so that the picture ends up fully opaque for locked items too.
    visual_slot().set_opacity(1);
    set_variant(is_worn ? HIGHLIGHT : STANDARD);
    const std::string hint = _item.unlock_hint.empty() ? "À débloquer" : _item.unlock_hint;
    set_tag(!is_owned ? hint : is_worn ? "Équipé" : Rarity::display_name(_item.rarity));
}

// ---------------------------------------------------------------------------------------------------------------------

CustomizationScreen::CustomizationScreen()
    : _frame((add<Panel>("Surface0").place(anchors::FULL), add<Margin>())),
      _body(_frame.add<Narrow>(1200.f).add<Box>(Box::COLUMN, 12.f)),
      _stage(_body.add<Center>()),
      _plate(add_part<PlayerTagRenderer>(_stage, "Preview")),
      _column(_body.add<Column>(12)),
      _tabs(add_part<SegmentedTabs>(
          _column, "Tabs", std::vector<std::string>{"Pays", "Cadres", "Badges", "Titres", "Effets", "Signatures"})),
      _countries(_column.add<CountryPicker>()),
      _scroll(_column.add<ScrollView>()),
      _grid(_scroll.add<CardGrid>(150.f, 12.f, 4)),
      _reset(add_part<Button>(_column, "ResetButton", "Tout enlever", "CtaTertiary")),
      _bar(add<TopBar>("Mon identité"))
{
    place(anchors::FULL);
    _frame.place(anchors::FULL);
    auto& light = _stage.add<Lamp>(Lamp::COOL, 1.2f);
    light.set_floating(true);
    // The plate was added to _stage before the lamp, so the lamp needs a lower draw order to shine
    // from behind it.
    light.set_draw_order(-1);
    light.place(anchors::FULL, {0, -60, 0, 60});
    _plate.name_label().set_variation("TitleM");
    // Must have the same number and order as the long names given in the constructor's
    // initialisers.
    _tabs.set_short_tabs({"Pays", "Cadre", "Badge", "Titre", "Effet", "Signat."});
    _tabs.set_fill(true);
    _tabs.tab_selected.connect(this, &CustomizationScreen::_show_tab);
    _column.set_horizontal(Align::FILL, 1);
    _column.set_vertical(Align::FILL, 1);
    _scroll.set_vertical(Align::FILL, 1);
    _reset.set_horizontal(Align::CENTER);
    _reset.pressed.connect(this, &CustomizationScreen::_take_all_off);
    ScreenFrame::apply(&_frame, &_bar);
    ButtonJuice::attach(*this);
}

void CustomizationScreen::ready()
{
    service<EconomyManager>().balance_changed.connect(this, &CustomizationScreen::_refresh);
    service<PlayerCustomizationManager>().equipped_changed.connect(this, &CustomizationScreen::_refresh);
    // Unlike the two services above, this one may be missing, and then the screen works without
    // following country changes.
    if (auto* countries = find_service<PlayerCountries>())
        countries->country_changed.connect(this, &CustomizationScreen::_refresh);
    _tabs.set_selected(DEFAULT_TAB);
    // Called directly, so that the grid is filled whether or not set_selected emits tab_selected.
    _show_tab(DEFAULT_TAB);
}

/// Places the name plate above the items, or next to them on a wide screen.
void CustomizationScreen::resize()
{
    constexpr float HEIGHT = 132, SHARE = 0.36f, LARGE_FROM = 1000, LARGE = 1.5f;
    const bool is_wide = size().x > size().y;
    // A 1200 x 800 screen puts the stage in a row with a width of 432 and enlarges the plate to
    // 1.5. At 390 x 844 the stage is 132 high and the plate keeps its size.
    _body.set_direction(is_wide ? Box::ROW : Box::COLUMN);
    _plate.set_scale(size().x >= LARGE_FROM ? LARGE : 1);
    _stage.set_minimum_size(is_wide ? Vec2(size().x * SHARE, 0) : Vec2(0, HEIGHT));
}

void CustomizationScreen::_show_tab(int tab)
{
    const bool is_country = tab == COUNTRY_TAB;
    _countries.set_visible(is_country);
    _scroll.set_visible(!is_country);
    _grid.free_children();
    // The country tab has no category and would give index -1. Tab 1 gives index 0, the frames,
    // and tab 5 gives index 4, the signatures.
    if (!is_country)
        for (const auto* item : CustomizationCatalog::shared().by_category(TAB_CATEGORIES[tab - FIRST_COSMETIC_TAB]))
            _grid.add<CustomizationCell>(*item).pressed.connect(this, [this, item] { _toggle(*item); });
    _scroll.set_offset({0, 0});
    // Must follow the visibility changes above, because _refresh decides from _scroll whether the
    // reset button is shown.
    _refresh();
}

void CustomizationScreen::_refresh()
{
    PlayerTagData tag = PlayerTagData::preview();
    tag.name = service<PlayerIdentity>().my_display_name();
    tag.seat = 0;
    tag.user_id = service<NetworkManager>().get_user_id();
    // Has to be read before the tag is moved into the plate.
    const bool wears_something = tag.items != PlateItems();
    _plate.set_tag(std::move(tag));
    _reset.set_visible(_scroll.is_visible() && wears_something);
    // The cells are updated in place, not rebuilt, which keeps the scroll offset.
    for (CustomizationCell* cell : _grid.all<CustomizationCell>())
        cell->refresh();
}

void CustomizationScreen::_toggle(const CosmeticItemDefinition& item)
{
    // Pressing a worn item stores "" and so takes it off. If equip returns false, there is neither
    // sound nor animation.
    const std::string id = _is_worn(item) ? "" : _id_to_wear(item);
    if (!service<PlayerCustomizationManager>().equip(_place_of(item.category), id))
        return;
    Sounds::play("sfx_ui_confirm");
    MotionPresets::pop(_plate);
}

void CustomizationScreen::_take_all_off()
{
    // Empties the five cosmetic places. The country is not among them and stays as it is.
    for (const Category category : TAB_CATEGORIES)
        service<PlayerCustomizationManager>().equip(_place_of(category), "");
}
