#pragma once
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/shared/goods/looks.h"

class CardGrid;
class GlyphBox;
class Row;
class SegmentedTabs;

/// An emote that can be chosen, or that the player doesn't have yet.
class EmoteCell : public Button {
public:
    static constexpr float THUMBNAIL_MAX_WIDTH = 28, LOCKED_ICON_ALPHA = 0.5f;

    explicit EmoteCell(const EmoteDefinition& emote);
    void refresh();

private:
    const EmoteDefinition& _emote;
    Row& _row;
    GlyphBox& _sign;
};

/// Chooses what the player's pawns show when they capture, and when they have won.
class EmoteWheel : public ModalBase {
public:
    EmoteWheel();
    /// On the moment that was looked at last.
    void open();

private:
    using Category = EmoteDefinition::Category;
    void _show_moment();

    std::vector<Category> _moments; ///< by tab
    SegmentedTabs& _tabs;
    CardGrid& _grid;
};
