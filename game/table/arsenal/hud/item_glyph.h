#pragma once
#include "engine/ui/control.h"
#include "game/ludo/arsenal_rules/item_id.h"

/// The icon of an item, in the largest square that fits. Without an item it is a gift, which stands for the content of
/// a box.
class ItemGlyph : public Control {
public:
    explicit ItemGlyph(ItemId item = ItemId::NONE, float side = 40);
    ItemId item() const { return _item; }
    void set_item(ItemId item);
    /// True if the icon is grey, as the item can't be used now.
    bool is_dimmed() const { return _is_dimmed; }
    void set_dimmed(bool dimmed);

protected:
    void draw(Canvas& canvas) override;

private:
    ItemId _item;
    bool _is_dimmed = false;
};
