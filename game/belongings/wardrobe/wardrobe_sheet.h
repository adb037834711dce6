#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "game/belongings/looks/cosmetic_preview.h"
#include "game/belongings/wardrobe/collection_cell.h"
#include "game/belongings/wardrobe/look_change.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/table/hud/rail/wardrobe.h"

class Drawn;
class Label;
class Lamp;
class PanelBox;
class Scrim;

/// A sheet for changing the looks of the player's seat without leaving the match. It is at the lower edge in portrait
/// and at the left in landscape, so that the board stays visible.
class WardrobeSheet : public Control, public Closable, public Openable {
public:
    enum Tab { TAB_PAWNS, TAB_YARD, TAB_DICE };
    static constexpr const char* PLACES[] = {"skin", "yard", "die"}; ///< by tab

    WardrobeSheet();
    void open();
    void close() override;
    bool is_open() const override { return is_visible(); }

private:
    void ready() override;
    void resize() override { _fit(); }
    bool pointer_event(const InputEvent& event) override;

    // Collection
    const char* _place() const { return PLACES[_tabs.selected()]; }
    std::string _worn_id() const;
    const CollectionEntry& _selected() const;
    void _show_tab();
    void _select(const std::string& id);

    // Texts and states
    void _refresh();
    void _refresh_button();
    void _refresh_foot();
    void _equip_selected();

    // Layout
    void _build();
    void _fit();
    void _fit_portrait(Vec2 screen);
    void _fit_landscape(Vec2 screen);
    void _arrange(bool is_wide, bool is_compact);

    LookChange& _change = add<LookChange>();
    Scrim& _scrim;
    PanelBox& _card;
    Column& _column;
    Row& _header;
    Drawn& _badge;
    Column& _titles;
    Label& _subtitle;
    IconButton& _close;
    SegmentedTabs& _tabs;
    Box& _body;
    Box& _stage;
    Control& _window; ///< the model, and the light behind it
    Lamp& _light;
    CosmeticPreview& _preview;
    PanelBox& _worn_mark;
    Column& _info;
    Label& _rarity;
    Label& _name;
    Label& _source;
    Column& _collection;
    Row& _caption;
    Label& _count;
    ScrollView& _scroll;
    CardGrid& _grid;
    Row& _foot;
    Column& _foot_texts;
    Label& _hint;
    Drawn& _pips; ///< a dot for each change that is left
    Button& _equip_button;

    std::vector<CollectionEntry> _entries;
    std::string _selected_id;
    std::string _status; ///< why the last change was refused, or ""
    int _seat = 0;
    bool _is_compact = false;
    Timer _countdown;
    Tween _slide;
};
