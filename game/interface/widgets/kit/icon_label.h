#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/glyph_box.h"

/// An icon beside a text, for captions, counters and prices.
class IconLabel : public Row {
public:
    explicit IconLabel(std::string icon = "", std::string text = "", std::string label_variation = "BodyM");
    void set_text(std::string text);
    const std::string& text() const { return _label.text(); }
    /// If there is no icon of that name, only the text is shown.
    void set_icon(std::string icon);
    /// From 8 to 96.
    void set_icon_side(float icon_side);
    void set_icon_trailing(bool icon_trailing);
    /// The colour of the text, and of an icon that has no colours of its own.
    void set_color(Color color);
    void set_tint_token(std::string_view token);
    Label& label() { return _label; }
    GlyphBox& icon_rect() { return _icon; }

private:
    GlyphBox& _icon;
    Label& _label;
};
