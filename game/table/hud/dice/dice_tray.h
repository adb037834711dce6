#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"

class DicePoolView;

/// The dice of a turn side by side, in two lines if one would be too long.
class DiceRow : public Grid {
public:
    static constexpr float GAP = 6;
    DiceRow() : Grid(1, Vec2(GAP)) { }
};

/// A frame in a seat's colours around the row of dice. If there are no dice, it shows where they will lie.
class DiceTray : public PanelBox {
public:
    static constexpr int GHOST_SLOTS = 2;

    /// Determines how large a die is.
    Weak<DicePoolView> pool_view;

    /// Moves the row into this tray, out of its former one.
    void adopt_row(DiceRow& row);
    bool holds_row() const;
    int seat() const { return _seat; }
    /// Returns the tray's size with as many dice as a roll has.
    Vec2 rest_size() const;

protected:
    bool _has_dice() const;
    void _set_ghosts(Color color, float opacity);
    void ready() override;
    float content_width() const override;
    float content_natural_width() const override { return content_width(); }
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;

    int _seat = -1;

private:
    /// Returns the row, or null if it is elsewhere.
    DiceRow* _held_row() const;
    Vec2 _ghost_block() const;
    void _changed();

    Color _ghost_color;
};
