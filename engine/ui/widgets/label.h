#pragma once
#include "engine/ui/widgets/text_block.h"

/// Shows a text. Theme: as for a TextBlock, and colour "text".
class Label : public Control {
public:
    explicit Label(std::string text = "", std::string variation = "");

    const std::string& text() const { return _block.text(); }
    void set_text(std::string text);
    /// Called with each new text. If the filter returns true, the label keeps its old text until `write` is called.
    void set_write_filter(std::function<bool(const std::string&)> filter) { _filter = std::move(filter); }
    /// Sets the text without calling the filter.
    void write(std::string text) { _block.set_text(std::move(text)); }
    /// The text in the player's language.
    std::string shown_text() const { return _block.shown_text(); }

    /// Wraps lines at words; the height then depends on the width.
    void set_wrap(bool wrap) { set_wrap(wrap ? TextWrap::WORDS : TextWrap::NONE); }
    void set_wrap(TextWrap wrap) { _block.set_wrap(wrap); }
    /// 0: no limit. If there are more lines, the text ends in an ellipsis.
    void set_most_lines(int count) { _block.set_most_lines(count); }
    /// Allows the label to be narrower than its text, which then ends in an ellipsis. The tooltip shows the whole text.
    void set_cut(bool cut) { _block.set_cut(cut); }
    void set_text_align(HorizontalAlign align) { _block.set_align(align); }
    /// Sets where the text is in a label that is higher than the text. Default: in the middle.
    void set_text_vertical(Align align);

    /// The lines as they are shown.
    const TextLayout& layout() const { return _block.at(size().x); }

protected:
    TextBlock& block() { return _block; }

    float content_width() const override { return _block.least_width(); }
    float content_natural_width() const override { return _block.natural_width(); }
    float content_height(float width) const override { return _block.height_for(width); }
    void draw(Canvas& canvas) override;
    std::string tooltip_text() const override;
    std::string_view theme_type() const override { return "Label"; }

private:
    TextBlock _block;
    std::function<bool(const std::string&)> _filter;
    Align _vertical = Align::CENTER;
};
