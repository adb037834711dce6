#pragma once
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/card.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/shared/goods/looks.h"

/// A card for a sticker.
class StickerCell : public Card {
public:
    explicit StickerCell(const StickerDefinition& sticker);
    const StickerDefinition& sticker() const { return _sticker; }
    /// Updates whether the sticker is owned and equipped.
    void refresh();

private:
    const StickerDefinition& _sticker;
};

/// Lists all stickers and lets the player equip one.
class StickerScreen : public Control, public StickersDoor {
public:
    StickerScreen();

private:
    void ready() override;
    void _show_tab();
    void _refresh();

    Margin& _frame;
    Column& _column;
    Box& _head; ///< the equipped sticker and the tabs, side by side in landscape
    GlyphBox& _equipped;
    Label& _equipped_name;
    SegmentedTabs& _tabs;
    ScrollView& _scroll;
    CardGrid& _grid;
    TopBar& _bar;
};
