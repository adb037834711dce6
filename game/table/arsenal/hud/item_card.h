#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/kit/holdable.h"
#include "game/table/arsenal/hud/item_glyph.h"

/// A slot of a bag: its item, and whether that can be used.
class ItemCard : public Holdable {
public:
    enum State {
        READY, ///< can be used now, and glows
        LOCKED, ///< can't be used at the moment
        WAIT, ///< the dice must be rolled first
        IDLE, ///< the player can't act now
        EMPTY,
    };

    ItemCard();

    /// Without an item, the card is `EMPTY` whatever `state` is.
    void show_item(int seat, int slot, ItemId item, State state);
    int seat() const { return _seat; }
    int slot() const { return _slot; }
    ItemId item() const { return _item; }
    State state() const { return _state; }

    /// The item is out of the bag while the player aims with it.
    void set_out(bool out);
    bool is_out() const { return _is_out; }
    /// Call while the player presses the card.
    void set_lifted(bool lifted);
    /// Marks the item as a way out for a player who has no other move.
    void set_rescue(bool rescue);
    bool shows_rescue() const { return _is_rescue && _state == READY && !_is_out; }

    void pop();
    void shake();

    /// Emitted when a card that isn't empty is pressed.
    Signal<ItemCard&, InputEvent> pressed_down;

protected:
    void resize() override;
    void draw(Canvas& canvas) override;
    void draw_over(Canvas& canvas) override;
    bool press_begins(const InputEvent& event) override;

private:
    struct Colors {
        Color light, deep;
    };
    Colors _colors() const;
    float _radius() const;
    void _dress();
    void _shine();
    void _draw_glow(Canvas& canvas) const;
    void _draw_empty(Canvas& canvas) const;
    void _draw_badge(Canvas& canvas) const;

    int _seat = -1, _slot = -1;
    ItemId _item = ItemId::NONE;
    State _state = EMPTY;
    bool _is_out = false, _is_lifted = false, _is_rescue = false, _is_shining = false;

    Control& _glow;
    Control& _sheen;
    ItemGlyph& _glyph;
    PanelBox& _pill;
    Label& _name;
    Tween _popping, _shaking, _glowing, _sweeping;
};
