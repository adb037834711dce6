/*
 * Shows a count or an empty disc through one shared path, _show(), which sets the text, size and
 * place together.
 */
#include "game/interface/widgets/kit/notification_badge.h"
#include "engine/ui/draw/canvas.h"

NotificationBadge::NotificationBadge()
{
    set_floating(true);
    set_pointer_mode(PointerMode::IGNORE);
    set_draw_order(1);
    hide();
}

void NotificationBadge::set_count(int n)
{
    _show(n > 0, n > MAX_DISPLAY ? "9+" : fmt::format("{}", n));
}

void NotificationBadge::set_dot(bool active)
{
    _show(active, "");
}

void NotificationBadge::_show(bool shown, std::string text)
{
    set_visible(shown);
    if (!shown)
        return;
    _text = std::move(text);
    // Reads the new text, so it must come after the assignment: "7" gives 18, "9+" gives 20.
    const float side = diameter();
    set_minimum_size(Vec2(side));
    // For a side of 18 the offsets are -14, -4, 4 and 14.
    if (is_floating())
        place(anchors::TOP_RIGHT, {CORNER_BITE - side, -CORNER_BITE, CORNER_BITE, side - CORNER_BITE});
    queue_redraw();
}

void NotificationBadge::draw(Canvas& canvas)
{
    canvas.box(theme_box("panel", "BadgePanel"), {{}, size()});
    const TextLayout text(_text, {.font = {.bold = true}, .size = 12});
    canvas.layout(text, (size() - text.size()) * 0.5f, {});
}
