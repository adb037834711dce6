// Stands in for the canvas until it has landed: remove this file with it.
#include "engine/ui/draw/canvas.h"

// The cast draws nothing. It merely counts as a use of `_list`, which these definitions would
// otherwise never touch, so that compilers that warn about unused private members stay quiet.
void Canvas::rect(const Rect&, Color)
{
    (void)_list;
}
void Canvas::rounded(const Rect&, float, Color) { }
void Canvas::rounded_outline(const Rect&, float, float, Color) { }
void Canvas::box(const StyleBox&, const Rect&) { }
void Canvas::line(Vec2, Vec2, float, Color) { }
void Canvas::polyline(std::span<const Vec2>, float, Color, bool) { }
void Canvas::dashed_line(Vec2, Vec2, float, float, Color) { }
void Canvas::disc(Vec2, float, Color) { }
void Canvas::ring(Vec2, float, float, Color) { }
void Canvas::arc(Vec2, float, float, float, float, Color) { }
void Canvas::polygon(std::span<const Vec2>, Color) { }
void Canvas::triangles(std::span<const CanvasVertex>, std::span<const std::uint16_t>, std::shared_ptr<Texture>) { }
void Canvas::picture(std::shared_ptr<Texture>, const Rect&, Color, const Rect&) { }
void Canvas::shaded(std::shared_ptr<Shader>, const Rect&, std::shared_ptr<Texture>) { }
void Canvas::text(std::string_view, Vec2, const Font&, float, Color, float, Color) { }
void Canvas::layout(const TextLayout&, Vec2, Color, float, Color) { }
// No stack is kept here, so transforms and clips have no effect, and a missing or surplus `pop`
// goes unnoticed.
void Canvas::push(const Transform2D&) { }
void Canvas::push_clip(const Rect&) { }
void Canvas::pop() { }
