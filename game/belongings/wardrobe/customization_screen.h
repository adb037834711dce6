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

/// Something that a name plate can wear. A press puts it on, or takes it off.
class CustomizationCell : public Card {
public:
    explicit CustomizationCell(const CosmeticItemDefinition& item);
    const CosmeticItemDefinition& item() const { return _item; }
    /// Whether it is his, and whether he wears it, may have changed.
    void refresh();

private:
    const CosmeticItemDefinition& _item;
};

/// Where the player dresses his name plate, which stands above as others see it, and chooses his country.
class CustomizationScreen : public Control, public CustomizationDoor {
public:
    enum Tab { COUNTRY_TAB, FIRST_COSMETIC_TAB };

    CustomizationScreen();

private:
    using Category = CosmeticItemDefinition::Category;

    void ready() override;
    void resize() override;
    void _show_tab(int tab);
    void _refresh();
    void _toggle(const CosmeticItemDefinition& item);
    void _take_all_off();

    Margin& _frame;
    Box& _body;
    Control& _stage; ///< where the plate stands in its light
    PlayerTagRenderer& _plate;
    Column& _column;
    SegmentedTabs& _tabs;
    CountryPicker& _countries;
    ScrollView& _scroll;
    CardGrid& _grid;
    Button& _reset;
    TopBar& _bar;
};
