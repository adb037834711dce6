/*
 * Declares the inventory screen and its cells. The screen builds its node tree in the default
 * values of its members, each of which adds a node to one declared before it. The members after
 * the tree hold the state that links the tabs, the grid and the preview.
 */
#pragma once
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/belongings/wardrobe/cosmetic_preview_panel.h"
#include "game/belongings/wardrobe/emote_wheel.h"
#include "game/interface/navigation/bottom_nav_bar.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "game/interface/widgets/kit/card.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/segmented_tabs.h"

/// A good that the player owns, with its picture.
class InventoryCosmeticCell : public Card {
public:
    explicit InventoryCosmeticCell(const Good& good);
    const std::string& item_id() const { return _good.id; }
    void refresh();

private:
    // A reference, so the good must live longer than the cell.
    const Good& _good;
};

/// The inventory: all skins, emotes, yards and dice that the player owns. The selected one is shown from all sides and
/// can be equipped.
class InventoryScreen : public Control, public InventoryDoor {
public:
    InventoryScreen();

private:
    // These values are not tab numbers, because the yard tab can be missing. _filters translates
    // between the two.
    enum Filter { ALL, SKINS, EMOTES, YARDS, DICE };

    void ready() override;
    void resize() override;
    void _show_tab(int tab);
    void _fill_grid();
    void _preview(const Good& good);
    void _equip();
    void _refresh();

    // Members are initialised in the order of declaration, so a parent must stay above its
    // children. The ground comes first to lie behind the rest.
    Panel& _ground = add<Panel>("Surface0");
    Margin& _frame = add<Margin>();
    Row& _row = _frame.add<Row>(16);
    Column& _column = _row.add<Column>(12);
    SegmentedTabs& _tabs = _column.add<SegmentedTabs>();
    ScrollView& _scroll = _column.add<ScrollView>();
    CardGrid& _grid = _scroll.add<CardGrid>(150.f, 12.f, 4);
    EmptyState& _empty = _column.add<EmptyState>(
        "Rien à personnaliser", "Débloquez des skins et des émotes dans la boutique et le Pass.", "backpack");
    Margin& _dock = _row.add<Margin>();
    TopBar& _bar = add<TopBar>("Inventaire");
    BottomNavBar& _nav = add<BottomNavBar>(BottomNavBar::INVENTAIRE);
    Sheet& _sheet = add<Sheet>(460.f);
    EmoteWheel& _wheel = add<EmoteWheel>();
    // Starts in the dock, but resize may move it to the sheet.
    CosmeticPreviewPanel& _panel = _dock.add<CosmeticPreviewPanel>();

    std::vector<Filter> _filters; ///< by tab
    Filter _filter = ALL;
    // Empty until a good is first pressed.
    std::string _shown_id; ///< the good in the preview
};
