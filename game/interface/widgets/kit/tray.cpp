/*
 * Draws a shared background behind a column's children and thin lines between them, on top of the
 * children. The lines are derived from the children's current positions, so each new arrangement
 * asks for a redraw.
 */
#include "game/interface/widgets/kit/tray.h"
#include "engine/base/translation.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "game/interface/widgets/kit/part.h"

Tray::Tray(float indent) : Column(0), _indent(indent)
{
    set_variation("Tray");
    set_vertical(Align::START);
    arranged.connect(this, [this] { queue_redraw(); });
}

void Tray::children_change()
{
    Column::children_change();
    for (Node* child : own_children())
        if (auto* list = dynamic_cast<LongList*>(child)) {
            // This runs again whenever the children change. Without disconnecting first, the
            // connections to the same list would pile up.
            list->arranged.disconnect(this);
            list->arranged.connect(this, [this] { queue_redraw(); });
        }
}

void Tray::draw(Canvas& canvas)
{
    canvas.box(theme_box("panel"), {{}, size()});
}

void Tray::draw_over(Canvas& canvas)
{
    const auto line_above = [&](float y) {
        // Nothing is drawn above a row at the top edge: rows at 0, 56 and 112 get lines at 56 and
        // 112.
        if (y > 0.5f)
            canvas.rect({{_indent, y}, {size().x - _indent, 1}}, Color{1, 1, 1, 0.09f});
    };
    for (const Control* part : parts()) {
        line_above(part->position().y);
        // A list's rows are placed relative to the list, so its own position is added.
        if (dynamic_cast<const LongList*>(part))
            for (const Node* row : part->children())
                line_above(part->position().y + static_cast<const Control*>(row)->position().y);
    }
}

Section::Section(std::string caption) : Column(8), _caption(add_part<Label>(*this, "CaptionLabel", "", "Section"))
{
    set_caption(std::move(caption));
}

void Section::set_caption(std::string caption)
{
    // Translation comes before the capitals, because the text in capitals would no longer match
    // the key.
    set_optional_text(_caption, upper(tr(caption)));
}
