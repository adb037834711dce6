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

/// A card in a grid, for an item to look at, buy or choose: a picture in its own light, a title, a tag and a price. Two
/// cards fit side by side on a phone, four on a wide screen.
class Card : public Button {
public:
    static constexpr float WIDTH_PORTRAIT = 158, WIDTH_LANDSCAPE = 180;
    enum Variant { STANDARD, HIGHLIGHT };
    /// OWNED: the picture is faded. LOCKED: the card can't be pressed.
    enum State { AVAILABLE, OWNED, LOCKED };

    explicit Card(std::string title = "Article", Variant variant = STANDARD);
    void set_variant(Variant variant);
    void set_title(std::string title);
    /// Such as a rarity or a status.
    void set_tag(std::string tag);
    /// Empty `price`: no price is shown.
    void set_price(std::string price, std::string price_glyph = "coin");
    void set_state(State state);
    State state() const { return _state; }

    /// Shows an icon in place of the picture.
    void set_visual_glyph(std::string icon_name);
    /// Shows a picture of the item itself and moves the icon to a corner. An empty picture undoes this.
    void set_picture(Icon picture);
    /// The colour of the light behind the picture. It shows the item's rarity, if the item has one.
    void set_light(Color light);
    /// For other content in place of the picture.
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
    GlyphBox& _corner_glyph;
    Label& _title;
    Label& _tag;
    PanelBox& _pill;
    IconLabel& _price;
    GlyphBox& _badge;
    Tween _press;
    State _state = AVAILABLE;
};
