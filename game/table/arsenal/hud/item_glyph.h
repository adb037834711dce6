#pragma once
#include "engine/ui/control.h"
#include "game/ludo/arsenal_rules/item_id.h"

/// The sign of an item, in a square as large as fits; without one, a gift: what a box may hold.
class ItemGlyph : public Control {
public:
    explicit ItemGlyph(ItemId item = ItemId::NONE, float side = 40);
    ItemId item() const { return _item; }
    void set_item(ItemId item);
    /// Greyed: not to be had now.
    bool is_dimmed() const { return _is_dimmed; }
    void set_dimmed(bool dimmed);

protected:
    void draw(Canvas& canvas) override;

private:
    ItemId _item;
    bool _is_dimmed = false;
};
