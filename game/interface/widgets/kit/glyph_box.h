#pragma once
#include "engine/ui/control.h"
#include "engine/ui/icon.h"

/// A square that shows an icon, or a short text if there is no icon of that name.
class GlyphBox : public Control {
public:
    static constexpr float SIDE = 24;

    explicit GlyphBox(std::string glyph = "", float side = SIDE, std::string tint_token = "text_primary");
    void set_glyph(std::string glyph);
    const std::string& glyph() const { return _glyph; }
    /// Hides the box if there is no icon of that name, instead of showing the name as a text.
    void set_icon_name(std::string icon_name);
    /// From 12 to 96.
    void set_side(float side);
    /// Shown instead of the glyph, in its own colours. An empty icon brings the glyph back.
    void set_icon(Icon icon);
    /// True if an icon is shown, and not a text.
    bool shows_icon() const { return _icon || _own_icon; }

    // The colour of texts and of icons with a single colour. Currencies and emoji keep their own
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
