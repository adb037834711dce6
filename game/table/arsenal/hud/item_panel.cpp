/*
 * Sizes a panel to its content and keeps it inside its parent. Each `stand_` method turns the
 * corner it is given into the upper left one, and `_stand` clamps that and applies the size. The
 * parent must be a `Control`, and the content should be set before placing, as the size follows
 * from it.
 */
#include "game/table/arsenal/hud/item_panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/ink.h"

ItemPanel::ItemPanel(std::string name)
{
    set_name(std::move(name));
    set_pointer_mode(PointerMode::STOP);
    set_frame(ink::DARK, 2, Sides::all(12));
}

void ItemPanel::set_frame(Color border, float width, const Sides& margin)
{
    StyleBox frame = StyleBox::flat(BLUE, 18);
    frame.border = Sides::all(width);
    frame.border_color = border;
    frame.shadow_size = 10;
    frame.shadow_offset = {0, 6};
    frame.shadow_color = Color{0, 0, 0, 0.5f};
    frame.margin = margin;
    override_theme("panel", frame);
}

bool ItemPanel::is_beside_board()
{
    return Responsive::is_landscape();
}

Vec2 ItemPanel::_needed() const
{
    constexpr float STEP = 20;
    const Vec2 room = dynamic_cast<const Control*>(parent())->size() - 2 * EDGE;
    float width = std::max(is_beside_board() ? 236.f : 280.f, minimum_width());
    // Starts at the preferred width and widens in steps until the height fits. In a room 330 wide,
    // 280 can grow to 300, 320 and 340, and is then cut to 330.
    while (width < room.x && height_for(width) > room.y) // the screen is too low for the text
        width += STEP;
    width = std::min(width, room.x);
    return {width, height_for(width)};
}

void ItemPanel::_stand(Vec2 upper_left)
{
    const Vec2 needed = _needed();
    // A panel too large for its parent would make this limit smaller than `EDGE`. The maximum
    // prevents that, as `glm::clamp` needs ordered limits.
    const Vec2 last = glm::max(dynamic_cast<const Control*>(parent())->size() - needed - EDGE, Vec2(EDGE));
    set_position(glm::clamp(upper_left, Vec2(EDGE), last));
    set_size(needed);
}

void ItemPanel::stand_above(Vec2 lower_right)
{
    _stand(lower_right - _needed());
}

void ItemPanel::stand_below(Vec2 upper_right)
{
    _stand(upper_right - Vec2(_needed().x, 0));
}

void ItemPanel::stand_beside(Vec2 lower_left)
{
    _stand(lower_left - Vec2(0, _needed().y));
}

bool ItemPanel::fits_beside(Vec2 lower_left) const
{
    return lower_left.x + _needed().x + EDGE <= dynamic_cast<const Control*>(parent())->size().x;
}
