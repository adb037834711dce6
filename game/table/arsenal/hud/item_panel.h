#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"

/// A small panel beside the bag, which explains or asks something.
class ItemPanel : public PanelBox {
public:
    explicit ItemPanel(std::string name);
    /// Places the panel with the given corner at that point, moved if it would leave the screen. Its height follows
    /// from its content.
    void stand_above(Vec2 lower_right);
    void stand_below(Vec2 upper_right);
    void stand_beside(Vec2 lower_left);
    bool fits_above(Vec2 lower_right) const { return _needed().y + EDGE <= lower_right.y; }
    bool fits_beside(Vec2 lower_left) const;

    static constexpr Color BLUE{0.102f, 0.149f, 0.408f};

protected:
    void set_frame(Color border, float width, const Sides& margin);
    /// True in landscape: the panel is beside the board, where it has less width.
    static bool is_beside_board();

private:
    static constexpr float EDGE = 8;
    Vec2 _needed() const;
    void _stand(Vec2 upper_left);
};
