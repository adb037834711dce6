#pragma once
#include "engine/ui/widgets/panel.h"

class Box;
class DicePoolView;

/// A frame in a seat's colours around the row of dice. While there are none, it shows where they will lie.
class DiceTray : public PanelBox {
public:
    static constexpr int GHOST_SLOTS = 2;

    /// Tells how large a die is.
    Weak<DicePoolView> pool_view;

    /// Takes the row in; it leaves where it was.
    void adopt_row(Box& row);
    bool holds_row() const;
    int seat() const { return _seat; }

protected:
    void _set_ghosts(Color color, float opacity);
    void ready() override;
    float content_width() const override;
    float content_natural_width() const override { return content_width(); }
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;

    int _seat = -1;

private:
    /// The row, if it lies here.
    Box* _held_row() const;
    bool _has_dice() const;
    float _gap() const;
    Vec2 _ghost_block() const;
    void _changed();

    Color _ghost_color;
};
