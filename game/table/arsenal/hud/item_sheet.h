#pragma once
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/ludo/arsenal_rules/item_catalog.h"
#include "game/table/arsenal/hud/item_glyph.h"
#include "game/table/arsenal/hud/item_panel.h"

/// Explains an item of any bag. The player can use their own items from here.
class ItemSheet : public ItemPanel, public Closable, public Openable {
public:
    struct Content {
        const ItemDefinition& item;
        std::string owner; ///< name of the item's owner; empty for the player's own
        std::string note;
        bool is_refusal = false; ///< `note` says why the item can't be used
        bool has_button = false;
    };

    ItemSheet();
    void show_item(const Content& content);
    void close() override { hide(); }
    bool is_open() const override { return is_visible(); }
    Signal<> use_pressed;

private:
    Column& _column = add<Column>(0.f);
    PanelBox& _head = _column.add<PanelBox>();
    Row& _head_row = _head.add<Row>(10.f);
    ItemGlyph& _glyph = _head_row.add<ItemGlyph>(ItemId::NONE, 52.f);
    Column& _names = _head_row.add<Column>(0.f);
    Label& _title = _names.add<Label>("", "TitleS");
    Label& _subtitle = _names.add<Label>("", "Caption");
    IconButton& _close = add_part<IconButton>(_head_row, "CloseButton", "close");
    Margin& _body_margin = _column.add<Margin>(Sides{12, 10, 12, 12});
    Column& _body = _body_margin.add<Column>(8.f);
    Label& _description = _body.add<Label>("", "BodyS");
    Label& _fine_print = _body.add<Label>("", "Caption");
    Label& _note = _body.add<Label>("", "BodyS");
    Button& _use = add_part<Button>(_body, "ActivateButton", "Utiliser", "CtaPrimary");
};
