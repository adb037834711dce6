#pragma once
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/shared/goods/looks.h"

class CardGrid;
class GlyphBox;
class Row;
class SegmentedTabs;

/// An emote in the `EmoteWheel`. It is locked if the player doesn't own it.
class EmoteCell : public Button {
public:
    static constexpr float THUMBNAIL_MAX_WIDTH = 28, LOCKED_ICON_ALPHA = 0.5f;

    explicit EmoteCell(const EmoteDefinition& emote);
    void refresh();

private:
    const EmoteDefinition& _emote;
    Row& _row;
    GlyphBox& _icon;
};

/// A dialog for choosing the emotes that the player's pawns play when they capture and when they have won.
class EmoteWheel : public ModalBase {
public:
    EmoteWheel();
    /// Opens the dialog with the last selected tab.
    void open();

private:
    using Category = EmoteDefinition::Category;
    void _show_tab();

    std::vector<Category> _categories; ///< by tab
    SegmentedTabs& _tabs;
    CardGrid& _grid;
};
