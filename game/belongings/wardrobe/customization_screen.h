#pragma once
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/card.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/shared/goods/looks.h"

class CountryPicker;
class PlayerTagRenderer;

/// A decoration for the name plate. Pressing it puts it on or takes it off.
class CustomizationCell : public Card {
public:
    explicit CustomizationCell(const CosmeticItemDefinition& item);
    const CosmeticItemDefinition& item() const { return _item; }
    /// Call when the player may have got the item, or put it on or off.
    void refresh();

private:
    const CosmeticItemDefinition& _item;
};

/// The screen where players decorate their name plate, which is shown as others see it, and choose their country.
class CustomizationScreen : public Control, public CustomizationDoor {
public:
    enum Tab { COUNTRY_TAB, FIRST_COSMETIC_TAB, DEFAULT_TAB = FIRST_COSMETIC_TAB };

    CustomizationScreen();

private:
    using Category = CosmeticItemDefinition::Category;
    static constexpr Category TAB_CATEGORIES[] = {Category::FRAME, Category::BADGE, Category::TITLE, Category::EFFECT,
        Category::SIGNATURE}; ///< from FIRST_COSMETIC_TAB on

    void ready() override;
    void resize() override;
    void _show_tab(int tab);
    void _refresh();
    void _toggle(const CosmeticItemDefinition& item);
    void _take_all_off();

    Margin& _frame;
    Box& _body;
    Control& _stage; ///< the lit area around the name plate
    PlayerTagRenderer& _plate;
    Column& _column;
    SegmentedTabs& _tabs;
    CountryPicker& _countries;
    ScrollView& _scroll;
    CardGrid& _grid;
    Button& _reset;
    TopBar& _bar;
};
