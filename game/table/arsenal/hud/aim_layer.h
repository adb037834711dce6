#pragma once
#include "engine/scene/tween.h"
#include "game/table/arsenal/hud/item_glyph.h"

/// Draws the item that the player drags, and a trail of dots from the bag to its target.
class AimLayer : public Control {
public:
    AimLayer();
    /// Starts dragging. `from` is the item's place in the bag; a mine that is moved has none.
    void take(ItemId item, std::optional<Rect> from);
    /// Moves the item to `place`, and its trail to `end`. Over a target the item is hidden, as the target shows it.
    void carry(Vec2 place, Vec2 end, bool is_on_target);
    /// For items that are used on the dice: draws a frame around them. `is_over` is true if the item is above the dice.
    void frame_dice(const Rect& tray, bool is_over);
    /// Hides the item and its trail. An item that is flying back continues.
    void stop();
    /// Does the same, but the item flies back into the bag.
    void fly_home();

protected:
    void draw(Canvas& canvas) override;

private:
    void _draw_disc(Canvas& canvas) const;

    ItemId _item = ItemId::NONE;
    std::optional<Rect> _from;
    Vec2 _end{0};
    Rect _dice;
    bool _is_held = false, _is_over_dice = false;
    Control& _token;
    ItemGlyph& _glyph;
    Tween _flying;
};
