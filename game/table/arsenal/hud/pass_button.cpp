/*
 * Styles the button for passing the turn and draws its icon. The look of the box and the text
 * comes from theme overrides, which set_seat() renews in a player's colours, while draw_over()
 * paints the icon above the text. The button starts hidden in the colours of seat 0, so its owner
 * has to set the seat and show it.
 */
#include "game/table/arsenal/hud/pass_button.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/ludo/rules/player_palette.h"

// SIGN is the icon's height and the unit for its widths; SIGN_Y is the height of its middle within
// the button.
static constexpr float SIGN = 20, SIGN_Y = 26;

PassButton::PassButton() : Button("Passer")
{
    set_name("PassButton");
    set_tooltip("Passer le tour");
    set_focus_mode(FocusMode::NONE);
    set_pointer_shape(PointerShape::HAND);
    override_theme("text_size", 16.f);
    override_theme("text", Color());
    override_theme("outline_size", 4.f);
    override_theme("outline", ink::DARK);
    set_minimum_size({76, 72});
    set_seat(0);
    hide();
}

void PassButton::set_seat(int seat)
{
    const auto& palette = PlayerPalette::shared();
    StyleBox box = StyleBox::flat(palette.main(seat).mixed(palette.dark(seat), 0.15f), 20);
    box.border = Sides::all(3);
    box.border_color = palette.light(seat);
    box.shadow_offset = {0, 4};
    box.shadow_color = ink::DARK.with_alpha(0.35f);
    box.margin = {8, 40, 8, 6}; // the text is below the icon
    override_theme("normal", box);
    override_theme("hover", box);
    box.fill = palette.dark(seat);
    box.shadow_offset = {0, 1};
    // Moves the text from 40 to 42 while pressed. draw_over() shifts the icon by the same 2, so
    // change both together.
    box.margin.top += 2;
    override_theme("pressed", box);
}

/// Draws two triangles and a bar, the icon for "skip to the end".
void PassButton::draw_over(Canvas& canvas)
{
    const Vec2 middle(size().x / 2, SIGN_Y + (is_held() ? 2.f : 0.f));
    // x shifts the triangle in units of SIGN. On a button 76 wide the middle is 38, so x = 0 spans
    // 34.4 to 47.6 and x = -0.62 spans 22 to 35.2.
    const auto triangle = [&](float x) {
        const float left = middle.x + (x - 0.18f) * SIGN, right = middle.x + (x + 0.48f) * SIGN;
        return std::vector<Vec2>{{left, middle.y - SIGN / 2}, {right, middle.y}, {left, middle.y + SIGN / 2}};
    };
    const float bar = middle.x + 0.52f * SIGN;
    const std::vector<Vec2> shapes[]{triangle(-0.62f), triangle(0),
        {{bar, middle.y - SIGN / 2}, {bar + 0.18f * SIGN, middle.y - SIGN / 2},
            {bar + 0.18f * SIGN, middle.y + SIGN / 2}, {bar, middle.y + SIGN / 2}}};
    // All outlines come before the fills. The two triangles overlap slightly, so otherwise the
    // outline of one would cut into the fill of the other.
    for (const auto& points : shapes)
        canvas.polyline(points, 5, ink::DARK, true);
    for (const auto& points : shapes)
        canvas.polygon(points, {});
}
