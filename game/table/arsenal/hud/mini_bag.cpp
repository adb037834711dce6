/*
 * Builds a row of small item tiles and reports which one is touched. The constructor creates a
 * fixed number of tiles and ties each to its slot number; show_items() later changes only what
 * they display.
 */
#include "game/table/arsenal/hud/mini_bag.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/ludo/arsenal_rules/item_catalog.h"

namespace {

// One tile of the row. It must be a direct child of a MiniBag, because has_point() casts its
// parent to one to read the reach.
class MiniItem : public Control {
public:
    MiniItem()
    {
        set_minimum_size(Vec2(MiniBag::SIDE));
        // Leaves (25 - 19) / 2 = 3 on each side, so the glyph is 19 wide.
        const float edge = (MiniBag::SIDE - 19) / 2;
        _glyph.place(anchors::FULL, {edge, edge, -edge, -edge});
        _glyph.set_minimum_size({});
        show_item(ItemId::NONE);
    }

    void show_item(ItemId item)
    {
        // Null means that there is nothing to show: the tile is drawn as an empty slot and ignores
        // the pointer.
        const ItemDefinition* definition = ItemCatalog::shared().get_def(item);
        _accent = definition ? std::optional(definition->accent) : std::nullopt;
        _glyph.set_item(item);
        _glyph.set_visible(definition);
        set_tooltip(definition ? definition->display_name : "");
        set_pointer_mode(definition ? PointerMode::STOP : PointerMode::IGNORE);
        queue_redraw();
    }
    Signal<> pressed;

private:
    void draw(Canvas& canvas) override
    {
        const Rect tile{{}, size()};
        if (!_accent) {
            canvas.rounded(tile, 8, ink::DARK.with_alpha(0.3f));
            return canvas.rounded_outline(tile, 8, 1, Color{1, 1, 1, 0.35f});
        }
        canvas.rounded({{0, 3}, size()}, 8, ink::DARK.with_alpha(0.5f));
        canvas.rounded(tile, 8, _accent->darkened(0.1f));
        canvas.rounded_outline(tile, 8, 2, {});
    }
    bool has_point(Vec2 point) const override
    {
        // The reach is added only at the bottom, so neighbours in the row don't compete for a
        // touch. A tile 25 high with a reach of 16 accepts y from 0 to just below 41.
        const float reach = static_cast<const MiniBag*>(parent())->reach;
        return point.x >= 0 && point.x < size().x && point.y >= 0 && point.y < size().y + reach;
    }
    bool pointer_event(const InputEvent& event) override
    {
        if (event.is_tap_down())
            pressed.emit();
        return event.is_tap_down();
    }

    std::optional<Color> _accent;
    ItemGlyph& _glyph = add<ItemGlyph>();
};

}

MiniBag::MiniBag(int slot_count) : Row(3)
{
    set_name("MiniBag");
    set_pointer_mode(PointerMode::IGNORE);
    // The slot is captured by value, as the callback runs long after the loop variable is gone.
    for (int slot = 0; slot < slot_count; slot++)
        add<MiniItem>().pressed.connect(this, [this, slot] { slot_pressed.emit(slot); });
}

void MiniBag::show_items(const std::vector<ItemId>& items)
{
    // Surplus items are ignored, and tiles beyond the end of a shorter list keep what they showed
    // before. To empty a slot, pass ItemId::NONE for it.
    for (std::size_t slot = 0; slot < items.size() && int(slot) < child_count(); slot++)
        static_cast<MiniItem&>(child(int(slot))).show_item(items[slot]);
}
