#pragma once
#include "engine/ui/control.h"

/// A piece of text in one style.
struct TextRun {
    std::string text;
    std::optional<Color> color = {}; ///< unset: the colour of the widget
    bool is_bold = false;
};

/// The text of a widget: on one line if there is space, else wrapped or cut. Caches what it has measured, and has its
/// widget laid out and drawn again when the text changes.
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
    /// 0: no limit.
    void set_most_lines(int count);
    /// Allows the block to be narrower than its text, which then ends in an ellipsis.
    void set_cut(bool cut);

    bool is_empty() const { return _text.empty(); }
    /// In the player's language.
    const std::string& shown_text() const { return _updated_cache().text; }
    float least_width() const { return _style.wrap != TextWrap::NONE || _may_be_cut ? 0 : natural_width(); }
    float natural_width() const { return std::ceil(_width()); }
    float height_for(float width) const { return std::ceil(at(width).size().y); }
    /// Returns the text laid out in the given width. 0: on one line, as long as the widget has no size.
    const TextLayout& at(float width) const;
    void draw(Canvas& canvas, const Rect& room, Align vertical, Color color) const;

private:
    /// Cached measurements.
    struct Cache {
        unsigned version = 0;
        std::string text;
        std::vector<TextMark> marks;
        float width = -1; ///< on one line; negative: not measured yet
        std::optional<TextLayout> layout; ///< for the last width asked for
        float layout_width = 0; ///< 0: on one line
    };
    void _changed();
    Cache& _updated_cache() const;
    float _width() const;
    const TextLayout& _laid_out(float width) const;

    Control& _owner;
    std::string _text;
    std::vector<TextMark> _marks;
    mutable TextStyle _style;
    bool _may_be_cut = false;
    mutable Cache _cache;
};
