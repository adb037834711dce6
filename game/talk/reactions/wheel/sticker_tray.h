#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/dialogs/abilities.h"

class Column;
class Grid;
class Label;
class ScrollView;

/// All stickers during a match, not only those of the deck. The one shown last comes first, then the player's others,
/// then those that can still be won.
class StickerTray : public PanelBox, public Closable, public Openable {
public:
    static constexpr float CELL_SIZE = 56, GAP = 6;
    static constexpr int COLUMNS = 4, MAX_VISIBLE_ROWS = 3;

    StickerTray();
    /// Opens the tray next to or below `anchor`, within `bounds`.
    void open(const Rect& anchor, const Rect& bounds);
    void close() override { hide(); }
    bool is_open() const override { return is_visible(); }
    Signal<std::string> sticker_chosen; ///< id
    void show_hint(const std::string& text);

private:
    void ready() override;
    void _rebuild();

    Column& _column;
    Label& _hint;
    ScrollView& _scroll;
    Grid& _grid;
};
