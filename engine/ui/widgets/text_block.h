#pragma once
#include "engine/ui/control.h"

/// A text as a widget shows it: on one line while there is room, else wrapped or cut. Remembers what it has measured.
class TextBlock {
public:
    void set(std::string text, const TextStyle& style, bool may_be_cut);
    const std::string& text() const { return _text; }
    bool is_empty() const { return _text.empty(); }

    float least_width() const { return _style.wrap != TextWrap::NONE || _may_be_cut ? 0 : natural_width(); }
    float natural_width() const { return std::ceil(_on_one_line().size().x); }
    float height_for(float width) const { return std::ceil(at(width).size().y); }
    const TextLayout& at(float width) const;

    struct Ink {
        Color color;
        float outline = 0;
        Color outline_color{0, 0, 0, 1};
    };
    void draw(Canvas& canvas, const Rect& room, Align vertical, const Ink& ink) const;

private:
    const TextLayout& _on_one_line() const;

    std::string _text;
    TextStyle _style;
    bool _may_be_cut = false;
    mutable std::optional<TextLayout> _line;
    mutable std::optional<TextLayout> _lines; ///< in `_lines_width`
    mutable float _lines_width = 0;
};
