#pragma once
#include "engine/ui/control.h"

/// A piece of text with one look.
struct TextRun {
    std::string text;
    std::optional<Color> color = {};
    bool is_bold = false;
};

/// Text in runs of several colours and weights, line after line. Never reads markup.
/// Theme as for Label.
class RichText : public Control {
public:
    explicit RichText(std::string variation = "");
    /// Adds to the last line; a line break in the text begins a new one.
    void append(TextRun run);
    void append(std::string text) { append(TextRun{std::move(text)}); }
    void new_line() { append("\n"); }
    void clear();
    std::string plain_text() const;
    bool has_visible_text() const;
    void set_text_align(HorizontalAlign align);

protected:
    float content_width() const override { return 0; }
    float content_natural_width() const override;
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;

    std::string_view theme_type() const override { return "Label"; }

private:
    struct Piece;
    Font _font(const TextRun& run) const;
    float _line_height() const;
    int _set(float width, std::vector<Piece>& pieces) const;

    std::vector<TextRun> _runs;
    HorizontalAlign _align = HorizontalAlign::LEFT;
};
