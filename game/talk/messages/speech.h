#pragma once
#include "engine/ui/control.h"

/// The bubble of a message, no wider than its longest line. The time is next to the last line, or below it if there is
/// no space. The variation sets the bubble's look.
class Speech : public Control {
public:
    struct Words {
        std::string author; ///< may be ""
        std::string text;
        std::string time; ///< may be ""
        bool operator==(const Words&) const = default;
    };
    struct Look {
        Sides padding{12, 7, 12, 7};
        float text_size = 17;
        std::optional<Color> author = {}, text = {}; ///< empty: the theme's colour
        bool is_time_below = false;
        bool operator==(const Look&) const = default;
    };
    void show(Words words, const Look& look);
    const Words& words() const { return _words; }

    /// Returns the size that the bubble needs if it may be that wide.
    Vec2 size_within(float widest) const;

protected:
    void draw(Canvas& canvas) override;
    std::string_view theme_type() const override { return "Panel"; }

private:
    /// The texts, laid out for a width and a state of the theme.
    struct Layout {
        float widest;
        unsigned version; ///< `look_version()` at that time
        TextLayout author, text, time;
        float author_height = 0;
        Vec2 time_place{0}; ///< inside the padding
        Vec2 size{0};
    };
    Layout _lay_out(float widest) const;
    void _draw_text(Canvas& canvas, const Layout& layout) const;

    Words _words;
    Look _look;
    mutable std::optional<Layout> _layout;
};
