#pragma once
#include "engine/scene/tween.h"
#include "game/table/arsenal/hud/item_glyph.h"

/// The item in the player's hand, on its way from his bag, and a trail of dots to where it would go.
class AimLayer : public Control {
public:
    AimLayer();
    /// Out of the bag, `from` there; a mine that is moved comes from nowhere.
    void take(ItemId item, std::optional<Rect> from);
    /// `end`: where the trail leads. Over a target, which shows the item itself, the hand is empty.
    void carry(Vec2 place, Vec2 end, bool is_on_target);
    /// The dice take the item: a frame around them says so.
    void frame_dice(const Rect& tray, bool is_over);
    void let_go();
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
