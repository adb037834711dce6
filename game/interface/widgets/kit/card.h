#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/icon.h"
#include "engine/ui/widgets/button.h"

class GlyphBox;
class IconLabel;
class Label;
class Lamp;
class PanelBox;

/// A thing to look at, buy or choose, in a grid: a picture in its light, a title, a tag, a price. Two fit side by side
/// on a phone, four on a wide screen.
class Card : public Button {
public:
    static constexpr float WIDTH_PORTRAIT = 158, WIDTH_LANDSCAPE = 180;
    enum Variant { STANDARD, HIGHLIGHT };
    /// OWNED: its picture is faded. LOCKED: cannot be pressed.
    enum State { AVAILABLE, OWNED, LOCKED };

    explicit Card(std::string title = "Article", Variant variant = STANDARD);
    void set_variant(Variant variant);
    void set_title(std::string title);
    /// A rarity, a status.
    void set_tag(std::string tag);
    /// No price row for an empty price.
    void set_price(std::string price, std::string price_glyph = "coin");
    void set_state(State state);
    State state() const { return _state; }

    /// An icon in the picture's place.
    void set_visual_glyph(std::string icon_name);
    /// The thing itself: it fills the picture's place, and the icon steps into a corner. An empty one takes it away.
    void set_picture(Icon picture);
    /// Of a rarity's colour, where there is one.
    void set_light(Color light);
    /// For other pictures.
    PanelBox& visual_slot() const { return _visual; }

protected:
    void enter() override;

private:
    void _lay_out();
    void _scale_to(float scale);

    Column& _column;
    PanelBox& _visual;
    Lamp& _lamp;
    GlyphBox& _glyph;
    GlyphBox& _sign;
    Label& _title;
    Label& _tag;
    PanelBox& _pill;
    IconLabel& _price;
    GlyphBox& _badge;
    Tween _press;
    State _state = AVAILABLE;
};
