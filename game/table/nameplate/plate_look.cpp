/*
 * Turns the item ids of a name plate into things that can be drawn, and paints sample pictures of
 * single items for lists. Each id is looked up in the shared catalog first, so an unknown one
 * leaves its part missing. The pictures capture what they need by value, as their painting runs
 * later, when the icon is drawn.
 */
#include "game/table/nameplate/plate_look.h"
#include "engine/base/translation.h"
#include "engine/gpu/texture.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/text/text_layout.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/shared/goods/looks.h"
#include "game/table/nameplate/plate_frames.h"

using Category = CosmeticItemDefinition::Category;

/// Returns null for unknown items, as other players may have a newer version of the game.
static const CosmeticItemDefinition* _item(const std::string& id)
{
    const auto* item = id.empty() ? nullptr : CustomizationCatalog::shared().find(id);
    return item && !item->is_empty_choice() ? item : nullptr;
}

PlateLook::PlateLook(const PlateItems& items)
{
    if (const auto* item = _item(items.frame_id))
        frame_style = plate_frame(item->id);
    if (const auto* item = _item(items.badge_id))
        badge = IconCatalog::get_icon(item->id).texture;
    if (const auto* item = _item(items.title_id))
        title = item->title_text;
    if (const auto* item = _item(items.effect_id))
        glow = item->effect_color;
    if (const auto* item = _item(items.signature_id))
        signature = IconCatalog::get_icon(item->id).texture;
}

StyleBox plate_glow(Color color)
{
    StyleBox glow;
    glow.round(12);
    glow.shadow_size = 14;
    glow.shadow_color = color;
    return glow;
}

// ---------------------------------------------------------------------------------------------------------------------
// Icons for lists

/// Draws a plate without a name in the middle of the rectangle, with room for everything outside the plate's edge.
/// Returns the plate's rectangle.
static Rect _draw_sample(Canvas& canvas, const Rect& rect, const std::optional<StyleBox>& frame)
{
    // Keeps at least 14 free on each side, which is the shadow size of plate_glow(). In an icon of
    // 150 by 96, the limits are 122 by 68, so the plate gets its full 116 by 54.
    const Vec2 size = glm::min(rect.size - 28.f, Vec2(116, 54));
    const Rect plate{rect.center() - size / 2.f, size};
    canvas.rounded(plate, 10, Color::hex("#1A2668"));
    const Color hint = Color().with_alpha(0.22f);
    const float radius = size.y * 0.2f, left = plate.position.x + 12;
    canvas.disc({left + radius, plate.center().y}, radius, hint);
    // The bar stands for the name. It starts 7 after the disc and ends 17 before the plate's right
    // edge: 12 + 7 + 17 = 36.
    canvas.rounded({{left + 2 * radius + 7, plate.center().y - 4}, {size.x - 2 * radius - 36, 8}}, 4, hint);
    if (frame)
        canvas.box(*frame, plate);
    return plate;
}

/// Draws the title on a strip of paper.
static void _draw_title(Canvas& canvas, const Rect& rect, const std::string& title)
{
    constexpr float PAD = 10;
    const Color ink = Color::hex("#1A1638");
    // The paper is at most 150 wide. In a rectangle of 150, 28 stay free, so the text wraps at 122
    // - 20 = 102.
    const TextLayout text(tr(title),
        {.font = {.bold = true}, .size = 15, .align = HorizontalAlign::CENTER, .wrap = TextWrap::WORDS},
        std::min(rect.size.x - 28, 150.f) - 2 * PAD);
    const Vec2 size = text.size() + Vec2(2 * PAD, PAD);
    canvas.push(Transform2D::make(rect.center(), -0.05f, Vec2(1)));
    canvas.rounded({size * -0.5f - 2.f, size + 4.f}, 7, ink);
    canvas.rounded({size * -0.5f, size}, 5, Color::hex("#FFF6E3"));
    // The lines are centred within the wrap width, not within the measured text, so the layout
    // starts half the wrap width left of the middle.
    const float beside = (std::min(rect.size.x - 28, 150.f) - 2 * PAD) / 2;
    canvas.layout(text, {-beside, -text.size().y / 2}, ink);
    canvas.pop();
}

Icon plate_icon(const std::string& id)
{
    const auto* item = CustomizationCatalog::shared().find(id);
    // "No frame" and "no effect" still get a picture, based on the empty plate. In the other
    // categories, an empty choice has nothing to draw.
    if (!item || (item->is_empty_choice() && item->category != Category::FRAME && item->category != Category::EFFECT))
        return {};
    const auto drawn = [&](std::function<void(Canvas&, const Rect&)> paint) {
        return Icon{
            .paint = [paint = std::move(paint)](Canvas& canvas, const Rect& rect, Color) { paint(canvas, rect); },
            .size = {150, 96},
            .name = id};
    };
    switch (item->category) {
    case Category::FRAME:
        return drawn(
            [frame = plate_frame(id)](Canvas& canvas, const Rect& rect) { _draw_sample(canvas, rect, frame); });
    case Category::EFFECT:
        // The argument is evaluated before the call, so the plate is painted first and its
        // rectangle then places the glow.
        return drawn([glow = plate_glow(item->effect_color)](
                         Canvas& canvas, const Rect& rect) { canvas.box(glow, _draw_sample(canvas, rect, {})); });
    case Category::TITLE:
        return drawn(
            [title = item->title_text](Canvas& canvas, const Rect& rect) { _draw_title(canvas, rect, title); });
    case Category::BADGE:
    case Category::SIGNATURE:
        break;
    }
    const float widest = item->category == Category::BADGE ? 76 : 160;
    return drawn([widest, texture = IconCatalog::get_icon(id).texture](Canvas& canvas, const Rect& rect) {
        const Vec2 pixels = texture->size();
        // The smallest factor wins, which keeps the proportions. A badge of 200 by 100 pixels in
        // 150 by 96 gets min(0.69, 0.96, 0.38), so it is drawn at 76 by 38.
        const Vec2 size = pixels * std::min({(rect.size.x - 12) / pixels.x, rect.size.y / pixels.y, widest / pixels.x});
        canvas.picture(texture, {rect.center() - size / 2.f, size});
    });
}
