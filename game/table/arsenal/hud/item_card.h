#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/kit/holdable.h"
#include "game/table/arsenal/hud/item_glyph.h"

/// One place in a bag, and what may be done with the item in it.
class ItemCard : public Holdable {
public:
    enum State {
        READY, ///< can be used now: it glows
        LOCKED, ///< refused for now
        WAIT, ///< the dice come first
        IDLE, ///< not the player's moment
        EMPTY,
    };

    ItemCard();

    /// Without an item the place is empty, whatever the state.
    void show_item(int seat, int slot, ItemId item, State state);
    int seat() const { return _seat; }
    int slot() const { return _slot; }
    ItemId item() const { return _item; }
    State state() const { return _state; }

    /// The item is out of the bag: the player aims with it.
    void set_out(bool out);
    bool is_out() const { return _is_out; }
    /// The player's finger holds it.
    void set_lifted(bool lifted);
    /// The item could free a player who has no move.
    void set_rescue(bool rescue);
    bool shows_rescue() const { return _is_rescue && _state == READY && !_is_out; }

    void pop();
    void shake();

    /// A press on an item.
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
