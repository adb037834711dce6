/*
 * Assembles a card that can be pressed from nested parts: a column with the visual, title, tag and
 * price pill, plus a corner glyph and a state badge that float above it. The constructor creates
 * and places the parts, then calls the setters so that each starts with a defined look. Later
 * calls restyle the existing parts and create none. The state governs opacity, input, badge and
 * the style of the pill, while holding and releasing only change the scale.
 */
#include "game/interface/widgets/kit/card.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"

static constexpr float TOUCH = 48, VISUAL_HEIGHT = 128, GLYPH_SIDE = 64, BADGE_SIDE = 24;
static constexpr float PRESS_SCALE = 0.97f;
static constexpr double PRESS_DURATION = 0.08;

// Members are initialised in the order of their declaration, so a container must be declared
// before its contents: _column before _visual, _visual before _lamp and _glyph, _pill before
// _price.
Card::Card(std::string title, Variant variant)
    : _column(add_part<Column>(
          add_part<Margin>(*this, "Content", Tokens::number("space_3")), "Column", Tokens::number("space_2"))),
      _visual(add_part<PanelBox>(_column, "Visual", "CardVisual")),
      _lamp(_visual.add<Lamp>()),
      _glyph(add_part<GlyphBox>(_visual, "VisualGlyph", "", GLYPH_SIDE)),
      _corner_glyph(add_part<GlyphBox>(*this, "CornerGlyph", "", BADGE_SIDE)),
      _title(add_part<Label>(_column, "TitleLabel", "", "BodyM")),
      _tag(add_part<Label>(_column, "TagLabel", "", "Caption")),
      _pill(_column.add<PanelBox>("PricePill")),
      _price(add_part<IconLabel>(_pill, "PriceRow", "", "", "Numeric")),
      _badge(add_part<GlyphBox>(*this, "StateBadge", "", BADGE_SIDE))
{
    set_mark("no_juice");
    _visual.set_pointer_mode(PointerMode::IGNORE);
    _visual.set_minimum_size({0, VISUAL_HEIGHT});
    _glyph.set_horizontal(Align::CENTER);
    _glyph.set_vertical(Align::CENTER);
    _corner_glyph.set_floating(true);
    _corner_glyph.place(anchors::TOP_LEFT, {12, 12, 12 + BADGE_SIDE, 12 + BADGE_SIDE});
    _corner_glyph.hide();
    _title.set_wrap(true);
    _title.set_most_lines(2);
    _badge.set_floating(true);
    // Offsets from the right edge: -44 to -20, which leaves a square of 24.
    _badge.place(anchors::TOP_RIGHT, {-20 - BADGE_SIDE, 20, -20, 20 + BADGE_SIDE});
    _pill.set_pointer_mode(PointerMode::IGNORE);
    _pill.set_horizontal(Align::START);
    _pill.set_vertical(Align::END, 1); // aligned with the prices of the neighbouring cards
    _pill.set_theme(on_paper());
    held.connect(this, [this] { _scale_to(PRESS_SCALE); });
    released.connect(this, [this] { _scale_to(1); });
    set_variant(variant);
    set_title(std::move(title));
    set_tag("");
    set_price("");
    set_state(AVAILABLE);
}

void Card::enter()
{
    Responsive::bind(this, &Card::_lay_out);
}

void Card::_lay_out()
{
    set_minimum_size({Responsive::pick(WIDTH_PORTRAIT, WIDTH_LANDSCAPE), TOUCH});
}

void Card::_scale_to(float scale)
{
    // A quick release can come before the press has finished shrinking the card; two tweens would
    // then compete for the scale.
    _press.kill();
    if (Motion::reduced())
        set_scale(scale);
    else
        _press = tween(*this).scale(scale).over(PRESS_DURATION).curve(QUAD_OUT);
}

void Card::set_variant(Variant variant)
{
    set_variation(variant == HIGHLIGHT ? "CardHighlight" : "CardButton");
}

void Card::set_title(std::string title)
{
    _title.set_text(std::move(title));
}

void Card::set_tag(std::string tag)
{
    set_optional_text(_tag, std::move(tag));
}

void Card::set_price(std::string price, std::string price_glyph)
{
    // Has to be checked before the text is moved away in the next step. An empty price hides the
    // whole pill.
    _pill.set_visible(!price.empty());
    _price.set_text(std::move(price));
    _price.set_icon(std::move(price_glyph));
}

void Card::set_state(State state)
{
    _state = state;
    // Only LOCKED dims the whole card and blocks input; OWNED dims just the visual and can still
    // be pressed.
    set_opacity(state == LOCKED ? 0.4f : 1);
    set_disabled(state == LOCKED);
    _badge.set_visible(state != AVAILABLE);
    // An available card gets the lock too, but its badge is hidden.
    _badge.set_glyph(state == OWNED ? "check_circle" : "lock");
    _badge.set_tint_token(state == OWNED ? "accent_success" : "text_primary");
    _visual.set_opacity(state == OWNED ? 0.5f : 1);
    // An owned item has no price, only a word in its place.
    const bool has_price = state != OWNED;
    _pill.set_variation(has_price ? "PricePill" : "TagPanel");
    _price.label().set_variation(has_price ? "Numeric" : "BodyS");
    _price.label().override_theme("text_size", has_price ? 18.f : 15.f);
    // A card can leave OWNED again, and the price must then lose the success colour.
    if (has_price)
        _price.label().clear_override<Color>("text");
    else
        _price.set_tint_token("accent_success");
}

void Card::set_light(Color light)
{
    _lamp.set_light(light);
}

void Card::set_picture(Icon picture)
{
    // With a picture, the large box grows from 64 to 128 to show it, and the glyph appears small
    // in the corner. Without one, the corner stays hidden.
    _corner_glyph.set_visible(bool(picture));
    _glyph.set_minimum_size(Vec2(picture ? VISUAL_HEIGHT : GLYPH_SIDE));
    _glyph.set_icon(std::move(picture));
}

void Card::set_visual_glyph(std::string icon_name)
{
    // Both boxes need the name, so it is copied here and moved only in the second call.
    _corner_glyph.set_glyph(icon_name);
    _glyph.set_glyph(std::move(icon_name));
}
