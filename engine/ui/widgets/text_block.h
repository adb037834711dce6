#pragma once
#include "engine/ui/control.h"

/// A piece of text with one look.
struct TextRun {
    std::string text;
    std::optional<Color> color = {}; ///< else that of its widget
    bool is_bold = false;
};

/// The text of a widget: on one line while there is room, else wrapped or cut. Remembers what it has measured, and has
/// its widget measured and drawn anew when it changes.
///
/// Theme: font "text"; numbers "text_size", "line_spacing", "outline_size"; colour "outline".
class TextBlock {
public:
    TextBlock(Control& owner, std::string text, HorizontalAlign align = HorizontalAlign::LEFT);

    const std::string& text() const { return _text; }
    void set_text(std::string text);
    void append(const TextRun& run);
    HorizontalAlign align() const { return _style.align; }
    void set_align(HorizontalAlign align);
    void set_wrap(TextWrap wrap);
    void set_most_lines(int count);
    /// May be narrower than its text, which then ends in an ellipsis.
    void set_cut(bool cut);

    bool is_empty() const { return _text.empty(); }
    /// In the player's language.
    const std::string& shown_text() const { return _now().text; }
    float least_width() const { return _style.wrap != TextWrap::NONE || _may_be_cut ? 0 : natural_width(); }
    float natural_width() const { return std::ceil(_width()); }
    float height_for(float width) const { return std::ceil(at(width).size().y); }
    /// `width` 0, as before its widget has a size: on one line.
    const TextLayout& at(float width) const;
    void draw(Canvas& canvas, const Rect& room, Align vertical, Color color) const;

private:
    /// What has been measured.
    struct Made {
        unsigned version = 0;
        std::string text;
        std::vector<TextMark> marks;
        float width = -1; ///< on one line; below 0: not measured yet
        std::optional<TextLayout> layout; ///< the last one asked for
        float layout_width = 0; ///< 0: on one line
    };
    void _changed();
    Made& _now() const;
    float _width() const;
    const TextLayout& _laid_out(float width) const;

    Control& _owner;
    std::string _text;
    std::vector<TextMark> _marks;
    mutable TextStyle _style;
    bool _may_be_cut = false;
    mutable Made _made;
};
