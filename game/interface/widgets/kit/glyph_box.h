#pragma once
#include "engine/ui/control.h"
#include "engine/ui/icon.h"

/// A square for an icon by name, or for a short text where there is no icon of that name.
class GlyphBox : public Control {
public:
    static constexpr float SIDE = 24;

    explicit GlyphBox(std::string glyph = "", float side = SIDE, std::string tint_token = "text_primary");
    void set_glyph(std::string glyph);
    const std::string& glyph() const { return _glyph; }
    /// Never a text: without an icon of that name it hides.
    void set_icon_name(std::string icon_name);
    /// From 12 to 96.
    void set_side(float side);
    /// Shown in place of the glyph, in its own colours, until an empty one is given.
    void set_icon(Icon icon);
    /// There is a picture, not just a text.
    bool shows_icon() const { return _icon || _own_icon; }

    // The colour of signs and texts; currencies and emoji keep theirs
    void set_tint_token(std::string token);
    void set_tint(Color tint);
    void clear_tint();

protected:
    void draw(Canvas& canvas) override;

private:
    std::string _glyph, _tint_token;
    Icon _icon, _own_icon;
    std::optional<Color> _tint;
};
