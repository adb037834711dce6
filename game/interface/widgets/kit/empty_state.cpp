/*
 * Builds a narrow, centred column of a sign, a title, a message and a button, and hides the parts
 * that have nothing to show. The title and the button get their visibility from their own setters.
 * The message and the animal get theirs from _lay_out, since they also depend on the display. That
 * method runs when the message or the small flag changes, and enter binds it to Responsive.
 */
#include "game/interface/widgets/kit/empty_state.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/picture.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"
#include <numeric>

static constexpr float ICON_SIZE = 32, DISC = 84, ANIMAL_SIDE = 184, MAX_WIDTH = 320;
/// From the upper edge of the animal's picture to that of the disc.
static constexpr float DISC_TOP = 106;

static Control& _add_sign(Column& column)
{
    auto& sign = column.add<Control>();
    sign.set_pointer_mode(PointerMode::IGNORE);
    sign.set_horizontal(Align::CENTER);
    // The offsets push the lamp's edges out past the sign, by 92 on the left and right and by 46
    // above and below. It is added before the animal and the disc so that it lies behind them.
    sign.add<Lamp>().place(anchors::FULL, {-ANIMAL_SIDE / 2, -ANIMAL_SIDE / 4, ANIMAL_SIDE / 2, ANIMAL_SIDE / 4});
    return sign;
}

static GlyphBox& _add_disc(Control& sign)
{
    auto& disc = sign.add<PanelBox>("HeldDisc");
    // Tied to the sign's lower edge, so the disc stays whole at the bottom when _lay_out changes
    // the sign's height.
    disc.place(anchors::BOTTOM, {-DISC / 2, -DISC, DISC / 2, 0});
    auto& glyph = add_part<GlyphBox>(disc, "Icon", "", ICON_SIZE, "text_primary");
    glyph.set_horizontal(Align::CENTER);
    glyph.set_vertical(Align::CENTER);
    return glyph;
}

static Label& _add_text(Column& column, std::string name, std::string variation)
{
    auto& label = add_part<Label>(column, std::move(name), "", std::move(variation));
    label.set_text_align(HorizontalAlign::CENTER);
    label.set_wrap(true);
    return label;
}

// The initialisers build the tree in the order in which the header declares the members, which is
// also the order from top to bottom. The sign has no member of its own: it is reached as the
// parent of the animal, so the animal must remain its direct child.
EmptyState::EmptyState(std::string title, std::string message, std::string glyph, std::string action_text)
    : _column(add<Narrow>(MAX_WIDTH).add<Column>(8)),
      _animal(_add_sign(_column).add<Picture>()),
      _glyph(_add_disc(*static_cast<Control*>(_animal.parent()))),
      _title(_add_text(_column, "TitleLabel", "TitleM")),
      _message(_add_text(_column, "MessageLabel", "BodyS")),
      _action(add_part<Button>(_column.add<Margin>(Sides{0, 8, 0, 0}), "ActionButton", "", "CtaPrimary"))
{
    // Hangs from the sign's upper edge. At 184 wide on a sign of 84, it sticks out by 50 on both
    // sides without widening the sign.
    _animal.place(anchors::TOP, {-ANIMAL_SIDE / 2, 0, ANIMAL_SIDE / 2, ANIMAL_SIDE});
    _action.set_horizontal(Align::CENTER);
    _action.pressed.connect(this, [this] { action_pressed.emit(); });
    say({std::move(glyph), std::move(title), std::move(message), std::move(action_text)});
}

void EmptyState::enter()
{
    Responsive::bind(this, &EmptyState::_lay_out);
}

void EmptyState::say(EmptyWords words)
{
    set_glyph(std::move(words.glyph));
    set_title(std::move(words.title));
    set_message(std::move(words.message));
    set_action_text(std::move(words.action));
}

void EmptyState::set_title(std::string title)
{
    set_optional_text(_title, std::move(title));
}

void EmptyState::set_message(std::string message)
{
    _message.set_text(std::move(message));
    // Whether the message shows depends on its text and on the orientation, so the decision is
    // left to _lay_out.
    _lay_out();
}

void EmptyState::set_small(bool small)
{
    _is_small = small;
    _lay_out();
}

void EmptyState::_lay_out()
{
    _message.set_visible(!_message.text().empty() && !Responsive::is_landscape());
    const bool shows_animal = !_is_small && Responsive::height_class() != DisplayMetrics::COMPACT;
    _animal.set_visible(shows_animal);
    _column.set_gap(shows_animal ? 8 : 2); // the lowest phones need the space for the button
    // With the animal the sign is 106 + 84 = 190 high, which leaves the disc over the animal's
    // lower part. Without it the height is 84, just the disc.
    static_cast<Control*>(_animal.parent())->set_minimum_size({DISC, shows_animal ? DISC_TOP + DISC : DISC});
}

/// Each glyph always gets the same animal.
static std::shared_ptr<Texture> _animal_for(std::string_view glyph)
{
    static constexpr std::string_view ANIMALS[] = {"owl", "hen", "hare", "tortoise"};
    // Each picture is loaded when first needed, then shared by all empty states and kept until the
    // program ends.
    static std::shared_ptr<Texture> pictures[std::size(ANIMALS)];
    // Adds up the characters of the name: "inbox" gives 544, and 544 % 4 = 0 picks the owl. Adding
    // or reordering animals changes which glyph gets which.
    const std::size_t index = std::accumulate(glyph.begin(), glyph.end(), std::size_t(0)) % std::size(ANIMALS);
    if (!pictures[index])
        pictures[index] = std::make_shared<Texture>(
            load_image(fmt::format("pictures/widgets/{}.png", ANIMALS[index])), TextureOptions{.has_mipmaps = true});
    return pictures[index];
}

void EmptyState::set_glyph(std::string glyph)
{
    // Must come first, since the next line moves the name away.
    _animal.set_texture(_animal_for(glyph));
    _glyph.set_glyph(std::move(glyph));
}

void EmptyState::set_icon(Icon icon)
{
    _glyph.set_icon(std::move(icon));
}

void EmptyState::set_action_text(std::string action_text)
{
    _action.set_text(std::move(action_text));
    // Hides the margin around the button too, so its space of 8 above doesn't remain. The text is
    // read back from the button because the argument has been moved.
    static_cast<Control*>(_action.parent())->set_visible(!_action.text().empty());
}
