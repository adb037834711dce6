/*
 * Lets the player look through the pawns, yards and dice of their collection during a match and
 * wear one. open sets the seat and shows the first tab; _show_tab loads _entries, builds the cells
 * and selects the worn look. Selecting only changes the preview, while _equip_selected asks
 * LookChange, whose signals either close the sheet or bring a message into _status. _refresh
 * derives the texts and button states from _entries, _selected_id, _status and the managers. _fit
 * arranges the same nodes for portrait, landscape or a very low landscape screen and then
 * refreshes them.
 */
#include "game/belongings/wardrobe/wardrobe_sheet.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/looks/dice_skin_manager.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/dialogs/scrim.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/nameplate/rarity_frame.h"

static constexpr float TOUCH = IconButton::TOUCH;
static constexpr float SCROLL_BAR_SPACE = 10; ///< to the right of the grid
static constexpr float EDGE_DISTANCE = 8; ///< from the sheet to the edges of a wide screen

WardrobeSheet::WardrobeSheet()
    : _scrim(add<Scrim>()),
      _card(add_part<PanelBox>(*this, "Card", "SheetPanel")),
      _column(_card.add<Column>(10)),
      _header(_column.add<Row>(10)),
      _badge(_header.add<Drawn>([this](Canvas& canvas) {
          canvas.disc({20, 24}, 20, PlayerPalette::shared().main(_seat));
          IconCatalog::get_icon("wardrobe").draw(canvas, {{8, 12}, Vec2(24)}, Color());
      })),
      _titles(_header.add<Column>(0)),
      _subtitle(_titles.add<Label>("Change de skin sans quitter la partie", "Caption")),
      _close(add_part<IconButton>(_header, "CloseButton", "close")),
      _tabs(add_part<SegmentedTabs>(_column, "Tabs", std::vector<std::string>{"Pions", "Yard", "Dés"})),
      _body(_column.add<Box>(Box::COLUMN, 10.f)),
      _stage(_body.add<Box>(Box::ROW, 12.f)),
      _window(_stage.add<Control>()),
      _light(_window.add<Lamp>()),
      _preview(_window.add<CosmeticPreview>()),
      _worn_mark(add_part<PanelBox>(_window, "WornMark")),
      _info(_stage.add<Column>(2)),
      _rarity(_info.add<Label>("", "Caption")),
      _name(add_part<Label>(_info, "LookName", "", "TitleS")),
      _source(add_part<Label>(_info, "LookSource", "", "BodyS")),
      _collection(_body.add<Column>(6)),
      _caption(_collection.add<Row>()),
      _count(_caption.add<Label>("", "Caption")),
      _scroll(_collection.add<ScrollView>()),
      _grid(_scroll.add<Margin>(Sides{0, 0, SCROLL_BAR_SPACE, 0}).add<CardGrid>(CollectionCell::LEAST_WIDTH, 8.f)),
      _foot(_column.add<Row>(12)),
      _foot_texts(_foot.add<Column>(4)),
      _hint(add_part<Label>(_foot_texts, "Hint", "", "Caption")),
      _pips(_foot_texts.add<Drawn>([this](Canvas& canvas) {
          for (int i = 0; i < LookChange::ONLINE_MAX_CHANGES; i++)
              canvas.disc({5 + 14 * float(i), 5}, 5,
                  i < _change.changes_left() ? PlayerPalette::shared().main(_seat) : Color().with_alpha(0.16f));
      })),
      _equip_button(add_part<Button>(_foot, "EquipButton", "Équiper", "CtaPrimary"))
{
    place(anchors::FULL);
    // Together with pointer_event, this keeps input from reaching the match behind the sheet.
    set_pointer_mode(PointerMode::STOP);
    join_group(Sheet::GROUP);
    hide();
    _build();
}

void WardrobeSheet::_build()
{
    constexpr float DIM = 0.6f;
    _scrim.set_opacity(DIM);
    _card.join_group(DisplayMetrics::IGNORE_GROUP);
    _badge.set_minimum_size({40, TOUCH});
    // The subtitle was already added by the constructor's initialisers, so the title has to be
    // moved above it.
    _titles.add<Label>("Mon look", "TitleS").move_to(_titles, 0);
    _titles.set_horizontal(Align::FILL, 1);
    _titles.set_packing(Align::CENTER);
    _subtitle.set_cut(true);
    _close.set_tooltip("Fermer");
    _tabs.set_fill(true);
    _body.set_vertical(Align::FILL, 1);
    _light.place(anchors::FULL, {-14, -14, 14, 14});
    _preview.place(anchors::FULL);
    StyleBox pill = StyleBox::flat(Tokens::color("accent_success"), 999);
    pill.margin = Sides::both(8, 1);
    _worn_mark.override_theme("panel", pill);
    _worn_mark.add<Label>("PORTÉ", "Caption").override_theme("text", Color::hex("#1A1638"));
    _info.set_packing(Align::CENTER);
    _info.set_horizontal(Align::FILL, 1);
    // _refresh gives these labels names or texts that have already been through tr, so they must
    // not be translated again.
    for (Label* text : {&_name, &_source, &_rarity})
        text->set_translated(false);
    _name.set_cut(true);
    _source.set_wrap(true);
    _hint.set_translated(false);
    _hint.set_wrap(true);
    auto& caption = _caption.add<Label>("MA COLLECTION", "Caption");
    caption.move_to(_caption, 0);
    caption.set_horizontal(Align::FILL, 1);
    _collection.set_horizontal(Align::FILL, 1);
    _collection.set_vertical(Align::FILL, 1);
    _scroll.set_vertical(Align::FILL, 1);
    _foot_texts.set_horizontal(Align::FILL, 1);
    _foot_texts.set_packing(Align::CENTER);
    // Three discs of radius 5 have their centres at x = 5, 19 and 33 and end at 38, so a width of
    // 40 holds them. A higher ONLINE_MAX_CHANGES needs more.
    _pips.set_minimum_size({40, 10});
    _equip_button.set_vertical(Align::CENTER);
}

void WardrobeSheet::ready()
{
    _close.pressed.connect(this, &WardrobeSheet::close);
    _tabs.tab_selected.connect(this, &WardrobeSheet::_show_tab);
    _equip_button.pressed.connect(this, &WardrobeSheet::_equip_selected);
    _change.equip_done.connect(this, &WardrobeSheet::close);
    // The message is empty unless a change was refused. A closed sheet isn't refreshed, as it may
    // not have loaded any entries yet, and _selected needs at least one.
    _change.changed.connect(this, [this](const std::string& refusal) {
        _status = refusal;
        if (is_open())
            _refresh();
    });
    // Refreshes the button alone, as the seconds are shown nowhere else.
    _countdown.timeout.connect(this, &WardrobeSheet::_refresh_button);
    service<GameEvents>().game_over.connect(this, &WardrobeSheet::close);
}

void WardrobeSheet::open()
{
    const int seat = service<PlayerCustomizationManager>().local_cosmetic_seat();
    // A negative seat means that there is no local player to dress. If the sheet is already open,
    // its tab and selection are kept.
    if (seat < 0 || is_open())
        return;
    // Set before _show_tab, which passes the seat to the cells and the preview.
    _seat = seat;
    _badge.queue_redraw();
    _light.set_light(PlayerPalette::shared().main(seat));
    // Must come before _show_tab, because _fit does nothing while the sheet is closed.
    show();
    _tabs.set_selected(TAB_PAWNS);
    _show_tab();
    _slide.kill();
    if (Motion::reduced())
        return;
    const bool is_wide = size().x > size().y;
    // Starts outside the screen, to the left in landscape and below in portrait. This uses the
    // size of the card, which is up to date because _show_tab has just laid out the interface.
    _card.set_visual_offset(is_wide ? Vec2(-_card.size().x - 12, 0) : Vec2(0, _card.size().y));
    _card.set_opacity(0);
    _slide = tween(_card).offset({0, 0}).over(0.24).curve(CUBIC_OUT).opacity(1).over(0.16);
}

void WardrobeSheet::close()
{
    // An unfinished slide is stopped and undone, or the card would still be shifted and faint at
    // the next opening if motion is reduced by then. This also runs when a game ends with the
    // sheet closed.
    _slide.kill();
    _countdown.stop();
    _card.set_visual_offset({0, 0});
    _card.set_opacity(1);
    _preview.clear();
    hide();
}

bool WardrobeSheet::pointer_event(const InputEvent& event)
{
    // A tap beside the card closes the sheet. The position is converted to interface coordinates
    // first, as it is relative to this control.
    if (event.is_tap_down() && !_card.covers(to_interface() * event.position))
        close();
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// Collection

std::string WardrobeSheet::_worn_id() const
{
    const std::string place = _place();
    // Dice are kept by a manager of their own, and the other two places by the one for
    // customization.
    return place == "die" ? service<DiceSkinManager>().get_equipped_id()
                          : service<PlayerCustomizationManager>().get_equipped_id(place);
}

const CollectionEntry& WardrobeSheet::_selected() const
{
    // Falls back to the first entry if the id isn't in the collection, so _entries must not be
    // empty.
    const auto found = std::ranges::find(_entries, _selected_id, &CollectionEntry::id);
    return found == _entries.end() ? _entries.front() : *found;
}

void WardrobeSheet::_show_tab()
{
    // A refusal belongs to the look that was asked for and would mislead on another tab.
    _status.clear();
    _entries = collection_of(_place());
    _grid.free_children();
    // The handler copies the id, because _entries is replaced at the next change of tab while a
    // reference into it would dangle.
    for (const CollectionEntry& entry : _entries)
        _grid.add<CollectionCell>(_place(), entry, _seat).pressed.connect(this, [this, id = entry.id] { _select(id); });
    const auto owned = std::ranges::count_if(_entries, &CollectionEntry::is_owned);
    _count.set_text(fmt::format("{} / {}", owned, _entries.size()));
    _select(_worn_id());
    // The order matters: _fit sets the sizes, lay_out turns them into positions, and only then can
    // the scroll view find the selected cell.
    _fit();
    interface().lay_out();
    for (const CollectionCell* cell : _grid.all<CollectionCell>())
        if (cell->item_id() == _selected_id)
            _scroll.reveal(*cell, 8);
}

void WardrobeSheet::_select(const std::string& id)
{
    _selected_id = id;
    _preview.show_look(preview_of(_place(), _selected()), _seat);
    _refresh();
}

void WardrobeSheet::_equip_selected()
{
    const CollectionEntry& look = _selected();
    // Asking for the look that is already worn would cost a request for nothing, so it ends here.
    if (!look.is_owned || look.id == _worn_id())
        return;
    // A change decided on this device emits equip_done inside ask, which closes the sheet before
    // ask returns. Hence the check before refreshing.
    _status = _change.ask(_place(), look.id);
    if (is_open())
        _refresh();
}

// ---------------------------------------------------------------------------------------------------------------------
// Texts and states

void WardrobeSheet::_refresh()
{
    const CollectionEntry& look = _selected();
    const std::string worn = _worn_id();
    // Selected and worn are separate marks, and a cell can have both.
    for (CollectionCell* cell : _grid.all<CollectionCell>())
        cell->show_state(cell->item_id() == look.id, cell->item_id() == worn);
    _worn_mark.set_visible(look.id == worn);
    const int tab = _tabs.selected();
    static constexpr const char* KINDS[] = {"SKIN", "YARD", "DÉS"};
    // A negative rarity means that the look has none. Then the label shows "CLASSIQUE" for the
    // look with the empty id, else the kind, which KINDS lists in the order of the tabs.
    const bool has_rarity = look.rarity >= 0;
    _rarity.set_text(
        has_rarity ? upper(Rarity::display_name(look.rarity)) : tr(look.id.empty() ? "CLASSIQUE" : KINDS[tab]));
    _rarity.override_theme("text", has_rarity ? rarity_color(look.rarity) : Tokens::color("text_secondary"));
    _name.set_text(look.short_name());
    // The first match wins, so a locked look names its source even on a yard tab with a single
    // entry.
    _source.set_text(!look.is_owned                  ? tr("Verrouillé · %s", look.source)
            : tab == TAB_YARD && _entries.size() < 2 ? tr("Aucun décor de yard pour l'instant.")
            : look.id == worn                        ? tr("C'est ton look actuel.")
                                                     : tr("Dans ta collection."));
    _refresh_button();
    // Comes last because it may append to the text of _source. That text is set anew above, so the
    // addition doesn't pile up.
    _refresh_foot();
}

void WardrobeSheet::_refresh_button()
{
    const CollectionEntry& look = _selected();
    const bool is_worn = look.id == _worn_id();
    const bool is_server_decided = LookChange::is_server_decided(_place());
    // Looks that the server doesn't decide about have no cooldown, even if an earlier change of
    // pawns is still recent.
    const int wait = is_server_decided ? _change.wait_s() : 0;
    const auto show = [this](const std::string& text, const char* icon, bool is_quiet) {
        _equip_button.set_variation(is_quiet ? "CtaSecondary" : "CtaPrimary");
        IconCatalog::decorate_button(_equip_button, text, icon, 20);
    };
    const bool can_change = !is_server_decided || _change.blocked_reason(_place()).empty();
    _equip_button.set_disabled(!look.is_owned || is_worn || !can_change);
    // Ordered by what matters most to the player. With no changes left, the countdown is skipped
    // and the button says "Équiper" but stays disabled, while the foot explains why.
    if (!look.is_owned)
        show("Verrouillé", "lock", true);
    else if (is_worn)
        show("Porté", "check", true);
    else if (is_server_decided && _change.is_awaited())
        show("Changement…", "", false);
    else if (_change.changes_left() > 0 && wait > 0)
        show(tr("Dans %d s", wait), "", false);
    else
        show("Équiper", "", false);
    // Updates the seconds four times per second. A running timer isn't restarted, since other
    // refreshes would keep pushing back its next tick. Once the wait is 0, this call has already
    // shown the final text and can stop it.
    if (wait > 0 && !_countdown.is_running())
        _countdown.start(0.25, true);
    else if (wait == 0)
        _countdown.stop();
}

static std::string _changes_text(int left)
{
    if (left <= 0)
        return tr("Aucun changement restant");
    // One change takes the singular and two or more the plural. Zero was handled above.
    return tr(left < 2 ? "%d changement restant" : "%d changements restants", left);
}

void WardrobeSheet::_refresh_foot()
{
    const bool is_limited = LookChange::is_server_decided(_place());
    const bool is_warning = !_status.empty();
    _pips.set_visible(is_limited && !is_warning && !_is_compact);
    _pips.queue_redraw();
    _hint.set_visible(!_is_compact || is_warning);
    // In the compact layout _info and _hint share the foot, so a warning takes the place of the
    // look's name and source.
    _info.set_visible(!_is_compact || !is_warning);
    _hint.override_theme("text", is_warning ? Color::hex("#FFCC6B") : Tokens::color("text_secondary"));
    _hint.set_text(is_warning              ? _status
            : is_limited                   ? _changes_text(_change.changes_left())
            : _tabs.selected() == TAB_DICE ? tr("Tes dés changent sur ton écran seulement, tout de suite.")
                                           : tr("Ton look reste équipé pour les parties suivantes."));
    // The compact layout hides the hint and the pips, so the count joins the source line. With two
    // left, "C'est ton look actuel." becomes "C'est ton look actuel · 2 changements restants".
    if (_is_compact && is_limited && _selected().is_owned) {
        std::string source = _source.text();
        if (source.ends_with('.'))
            source.pop_back();
        _source.set_text(source + " · " + _changes_text(_change.changes_left()));
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Layout

void WardrobeSheet::_arrange(bool is_wide, bool is_compact)
{
    constexpr float RADIUS = 20;
    _is_compact = is_compact;
    // A fresh copy of the theme's box for each arrangement. Changing the previous one instead
    // would add the safe inset to its bottom margin again at each call.
    StyleBox ground = *game_theme()->find<StyleBox>("SheetPanel", "panel");
    ground.margin = Sides::all(is_compact ? 10 : 14);
    if (is_wide)
        ground.round(RADIUS);
    else
        ground.margin.bottom += Responsive::safe_insets().bottom;
    _card.override_theme("panel", ground);
    // Position 2 in the header lies between the titles and the close button. In portrait the tabs
    // get a row of their own below the header.
    if (is_wide)
        _tabs.move_to(_header, 2);
    else
        _tabs.move_to(_column, 1);
    _tabs.set_horizontal(Align::FILL, is_wide ? 2 : 0);
    _titles.set_visible(!is_compact); // the tabs need the space
    _subtitle.set_visible(!is_wide);
    _body.set_direction(is_wide ? Box::ROW : Box::COLUMN);
    // Runs across the direction of _body. In landscape the info is below the preview and the
    // collection to the right; in portrait the info is beside the preview and the collection
    // below.
    _stage.set_direction(is_wide ? Box::COLUMN : Box::ROW);
    // The compact stage has no height to spare for the texts, so they move to the top of the foot.
    _info.move_to(is_compact ? static_cast<Node&>(_foot_texts) : _stage, is_compact ? 0 : 1);
    _rarity.set_visible(!is_compact);
    _source.set_variation(is_compact ? "Caption" : "BodyS");
    _source.set_most_lines(is_compact ? 1 : 2);
    _caption.set_visible(!is_compact);
}

void WardrobeSheet::_fit()
{
    constexpr float COMPACT_BELOW = 330; // height of the screen
    // The layout depends on the cells, which exist only after _show_tab. open calls it, so nothing
    // is lost by returning here.
    if (!is_open() || _entries.empty())
        return;
    const bool is_wide = size().x > size().y;
    _arrange(is_wide, is_wide && size().y < COMPACT_BELOW);
    is_wide ? _fit_landscape(size()) : _fit_portrait(size());
    // Needed after arranging, because _is_compact decides which texts are visible and what the
    // source line says.
    _refresh();
}

static void _set_ratio(CardGrid& grid, float ratio)
{
    for (CollectionCell* cell : grid.all<CollectionCell>())
        cell->set_ratio(ratio);
}

void WardrobeSheet::_fit_portrait(Vec2 screen)
{
    constexpr float MARGIN = 14, RATIO = 1.18f;
    constexpr float OTHER_HEIGHT = 267; // of everything but the preview and the grid
    constexpr float LEAST_GRID = 40; // kept even if the sheet covers more of a small screen than it should
    const float inset = Responsive::safe_insets().bottom;
    const float width = screen.x - 2 * MARGIN - SCROLL_BAR_SPACE;
    const float highest = std::floor(Sheet::MAX_VIEWPORT_SHARE * screen.y) - 2;
    // The height of a cell. If it is 130 and the sheet may be 560 high, the preview gets 560 - 267
    // - 195 = 98, which is within its limits of 88 and 160.
    const float cell = std::round(width / float(_grid.columns_in(width)) * RATIO);
    // One and a half rows of cells should be visible, so that the player sees that there are more.
    const float preview = std::clamp(std::floor(highest - OTHER_HEIGHT - 1.5f * cell), 88.f, 160.f);
    _set_ratio(_grid, RATIO);
    _window.set_minimum_size(Vec2(preview));
    _window.set_horizontal(Align::START);
    // The sheet is no higher than its content. With a preview of 98 and a limit of 560, a grid 130
    // high gives 267 + 98 + 130 = 495, and a long grid gives 560 and scrolls.
    const float height = std::min(
        std::max(highest, OTHER_HEIGHT + preview + LEAST_GRID), OTHER_HEIGHT + preview + _grid.height_for(width));
    // The inset is added here because _arrange has enlarged the bottom margin by the same amount.
    _card.place(anchors::BOTTOM_WIDE, {0, -height - inset, 0, 0});
}

void WardrobeSheet::_fit_landscape(Vec2 screen)
{
    constexpr float RATIO = 1.12f;
    const float margin = _is_compact ? 10 : 14, gap = _is_compact ? 8 : 10;
    // Half the screen within limits, but at most 62 % of it. A width of 1400 gives 600, 800 gives
    // 420, and 640 gives 396, because there 62 % is less than the minimum of 420.
    const float width = std::floor(std::min(std::clamp(screen.x / 2, 420.f, 600.f), 0.62f * screen.x));
    const float inner = width - 2 * margin;
    const float foot_and_gaps = _is_compact ? 48 + 2 * gap : 53 + 3 * gap;
    const float around_body = 2 * margin + TOUCH + foot_and_gaps;
    // What remains for _body after the edges, margins, header and foot.
    const float highest = std::floor(screen.y - 2 * EDGE_DISTANCE - around_body);
    // On a screen 1000 wide, the sheet has 500 and its inside 472, so the normal stage gets 198
    // and the grid 472 - 198 - 10 - 10 = 254. The compact stage follows the height instead, to
    // keep the preview roughly square.
    const float stage =
        std::floor(_is_compact ? std::clamp(highest, 72.f, 0.36f * inner) : std::clamp(0.42f * inner, 150.f, 250.f));
    const float grid = inner - stage - gap - SCROLL_BAR_SPACE;
    const float cell = grid / float(_grid.columns_in(grid));
    // Flattens the compact cells so that a whole one fits into the height. With 100 available and
    // cells 125 wide, the ratio drops from 1.12 to 0.8.
    _set_ratio(_grid, _is_compact ? std::min(RATIO, highest / cell) : RATIO);
    constexpr float CAPTION = 24, INFO = 92; // heights, with their gaps
    // Outside the compact layout, the body follows the grid from 250 upwards. A grid 200 high
    // gives 250 and one of 400 gives 424, unless the screen allows less, which takes precedence.
    const float body = _is_compact ? highest : std::min(std::max(CAPTION + _grid.height_for(grid), 250.f), highest);
    // The preview gets the height that the info leaves, so 250 - 92 = 158 for the lowest normal
    // body. In the compact layout the info is in the foot and takes nothing.
    _window.set_minimum_size({stage, std::max(64.f, body - (_is_compact ? 0 : INFO))});
    _window.set_horizontal(Align::FILL);
    const float left = Responsive::safe_insets().left + EDGE_DISTANCE;
    // Centres the sheet vertically. One that is 480 high on a screen of 600 starts at 60.
    const float top = std::max(EDGE_DISTANCE, (screen.y - around_body - body) / 2);
    _card.place(anchors::TOP_LEFT, {left, top, left + width, top + around_body + body});
}
