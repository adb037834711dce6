/*
 * Places the parts of the player HUD and answers where they stand. _begin_layout() sets anchors
 * and defaults; _lay_out(), bound to Responsive by ready(), then moves parts between the bars for
 * an upright phone, a flat phone or a larger screen. It ends with _fit_chips() and _place_dice(),
 * which resize() runs by themselves because they measure the HUD's size. The functions at the end
 * report visible rectangles to callers outside.
 */
#include "engine/scene/tree.h"
#include "game/display/responsive.h"
#include "game/hud/player_hud.h"

// Where everything stands.

static constexpr float BAR_TOP_PORTRAIT = 72, BAR_TOP_LANDSCAPE = 64;
static constexpr float BAR_BOTTOM_PORTRAIT = 112, BAR_BOTTOM_LANDSCAPE = 56;
static constexpr float EDGE_BELOW = 8;
static constexpr float TRAY_ROOM = 100; ///< that dice and texts may take above the lower bar
static constexpr float CHIP_GAP = 12; ///< above and below the seats of an upright phone

/// From the screen's sides to what stands there.
static float _edge()
{
    return Responsive::bar_margin();
}

void PlayerHUD::_begin_layout()
{
    _top_bar.place(anchors::TOP_WIDE, {0, 0, 0, BAR_TOP_PORTRAIT});
    _bottom_bar.place(anchors::BOTTOM_WIDE, {0, -BAR_BOTTOM_PORTRAIT, 0, 0});
    _top_margin.place(anchors::FULL);
    _bottom_margin.place(anchors::FULL);
    // The negative top offset lets the dice reach 100 above their parent, while the lower edge
    // stays 8 clear of its bottom.
    _dice_home.place(anchors::FULL, {0, -TRAY_ROOM, 0, -EDGE_BELOW});
    _chip_slot.place(anchors::FULL);
    _chip_slot.join_group(DisplayMetrics::IGNORE_GROUP); // its margins follow the bars
    // These layers cover wide areas just to position things, so they must let touches through to
    // what lies beneath.
    for (Control* layer : std::initializer_list<Control*>{this, &_top_bar, &_top_margin, &_top_row, &_chip_slot,
             &_chip_row, &_bottom_bar, &_bottom_margin, &_bottom_row, &_turn_info, &_turn_label, &_turn_helper,
             &_dice_home, &_dice_row, &_backdrop, &_turn_info_slot})
        layer->set_pointer_mode(PointerMode::IGNORE);

    _pause_button.set_vertical(Align::CENTER);
    _pause_button.hide();
    _turn_info_slot.set_vertical(Align::CENTER);
    _turn_info_slot.hide();
    _chip_row.set_vertical(Align::START);
    _turn_helper.set_wrap(true);
    _backdrop.set_vertical(Align::END);
    _turn_info.set_vertical(Align::END);
}

void PlayerHUD::ready()
{
    Responsive::bind(this, &PlayerHUD::_lay_out);
}

void PlayerHUD::resize()
{
    _fit_chips();
    _place_dice();
}

static bool _is_upright_phone()
{
    return Responsive::width_class() == DisplayMetrics::COMPACT;
}

static bool _is_flat_phone()
{
    // Compact width is tested first, so a screen that is small both ways counts as upright, never
    // as flat.
    return !_is_upright_phone() && Responsive::height_class() == DisplayMetrics::COMPACT;
}

void PlayerHUD::_lay_out()
{
    const bool is_flat = _is_flat_phone();
    // The bars come first, because _fit_chips() reads their offsets for the margins of the chip
    // slot.
    _set_bar_heights(
        is_flat ? BAR_TOP_LANDSCAPE : BAR_TOP_PORTRAIT, is_flat ? BAR_BOTTOM_LANDSCAPE : BAR_BOTTOM_PORTRAIT);
    _fold_turn_info(is_flat);
    _place_chips();
    _fit_chips();
    _place_dice();
}

/// Adds differences only: what lies outside the safe area is part of the bars.
void PlayerHUD::_set_bar_heights(float top, float bottom)
{
    Sides upper = _top_bar.offsets();
    // From 72 to 64 the change is -8, so an offset of 116, of which 44 is safe area, becomes 108.
    // The same height again adds 0. The stored height must match what is already in the offset, or
    // the bar drifts.
    upper.bottom += top - std::exchange(_top_bar_height, top);
    _top_bar.set_offsets(upper);
    Sides lower = _bottom_bar.offsets();
    // The top offset of the lower bar is negative, hence the minus: from 112 to 56, an offset of
    // -146 becomes -90.
    lower.top -= bottom - std::exchange(_bottom_bar_height, bottom);
    _bottom_bar.set_offsets(lower);
}

void PlayerHUD::_place_chips()
{
    // On an upright phone the chips leave the top bar for a slot of their own, where they have the
    // full width.
    if (_is_upright_phone())
        _chip_row.move_to(_chip_slot);
    else
        _chip_row.move_to(_top_row, 1);
    _chip_row.set_horizontal(_is_upright_phone() ? Align::CENTER : Align::FILL, 1);
    _chip_row.set_vertical(_is_upright_phone() ? Align::START : Align::CENTER);
}

void PlayerHUD::_fit_chips()
{
    constexpr float NAME_BESIDE = 172; ///< the least width of a chip whose name stands beside its disc
    constexpr float WIDEST = 220;
    constexpr float STACKED = 77;
    // The lower bar's top offset is negated to give a margin: -112 turns into 112 + 12 = 124.
    _chip_slot.set_margins(
        {_edge(), _top_bar.offsets().bottom + CHIP_GAP, _edge(), -_bottom_bar.offsets().top + CHIP_GAP});
    // Hidden chips take no share of the width. With none visible there is nothing to fit, and the
    // division below would be by zero.
    const int count = int(std::ranges::count_if(_chips, &Node::is_visible));
    if (count == 0)
        return;
    const bool is_upright = _is_upright_phone();
    const Sides insets = Responsive::safe_insets();
    const float beside = is_upright ? 0 : 220; // buttons, timer
    // The width for one chip. On an upright screen 390 wide, with edges of 12, a gap of 8 and no
    // side insets, four chips get (390 - 24 - 24) / 4 = 85.5 and are stacked; two get 179 and have
    // the name beside the disc.
    const float room =
        (size().x - insets.total().x - 2 * _edge() - beside - _chip_row.gap() * float(count - 1)) / float(count);
    // A flat phone takes the compact form however much room there is, since height is what it
    // lacks.
    const auto form = _is_flat_phone() ? PlayerChip::Form::COMPACT
        : room >= NAME_BESIDE          ? PlayerChip::Form::WIDE
                                       : PlayerChip::Form::STACKED;
    for (PlayerChip* chip : _chips) {
        chip->set_form(form);
        const float width = form == PlayerChip::Form::COMPACT ? 0
            : form == PlayerChip::Form::WIDE                  ? std::min(room, WIDEST)
                                                              : std::clamp(room, STACKED, 112.f);
        // This has to follow set_form(), which resets the minimum width to 0; the height that it
        // chose is kept.
        chip->set_minimum_size({width, chip->own_minimum_size().y});
    }
}

void PlayerHUD::_fold_turn_info(bool into_top_bar)
{
    if (into_top_bar)
        _turn_info.move_to(_turn_info_slot);
    else
        _turn_info.move_to(_bottom_row, 0);
    // In the top bar the label runs along a line and the helper text is dropped; back in the lower
    // bar they stand in a column again.
    _turn_info.set_direction(into_top_bar ? Box::ROW : Box::COLUMN);
    _turn_helper.set_visible(!into_top_bar);
    _turn_info_slot.set_visible(into_top_bar);
}

/// Upright phones have the turn above the dice, in the middle; others have it in the left corner and the dice in the
/// right one, beside the board.
void PlayerHUD::_place_dice()
{
    constexpr float TRAY_MARGINS = 16;
    constexpr float ABOVE_DICE = 4;
    const bool is_upright = _is_upright_phone();
    // A HUD less than 700 high gets the smallest dice even if it is wide.
    const float die = _is_flat_phone() || size().y < 700 ? 56.f : is_upright ? 64.f : 72.f;
    _pool_view.set_row_limits(-1, die);
    _dice_home.set_margins({_edge(), 0, _edge(), 0});
    _backdrop.set_horizontal(is_upright ? Align::CENTER : Align::END);
    _bottom_row.set_packing(is_upright ? Align::CENTER : Align::START);
    // Upright, the text has to clear the dice below it: with a die of 64 that is 8 + 64 + 16 + 4 =
    // 92. Elsewhere the dice stand to the side and 8 is enough.
    const float below_text = EDGE_BELOW + (is_upright ? die + TRAY_MARGINS + ABOVE_DICE : 0);
    _bottom_margin.set_margins({_edge(), -TRAY_ROOM, _edge(), below_text});
    const HorizontalAlign align = is_upright ? HorizontalAlign::CENTER : HorizontalAlign::LEFT;
    _turn_label.set_text_align(align);
    _turn_helper.set_text_align(align);
}

// What others ask -----------------------------------------------------------------------------------------------------

static bool _covers(const Control* control)
{
    if (!control || !control->is_shown() || control->size().x <= 0 || control->size().y <= 0)
        return false;
    const auto children = control->children();
    // A container is judged by its children: the top row with nothing visible in it covers
    // nothing, though it has a size. Other controls count by themselves.
    return !dynamic_cast<const Container*>(control) || std::ranges::any_of(children, &Node::is_visible);
}

std::vector<Control*> PlayerHUD::view_inset_obstacles() const
{
    std::vector<Control*> obstacles;
    // An entry may give null here; the filter at the end drops it together with hidden and empty
    // controls.
    for (const auto& control : extra_view_inset_obstacles)
        obstacles.push_back(control.get());
    for (Control* control : std::initializer_list<Control*>{&_top_row, &_chip_row, &_turn_info, &_backdrop})
        obstacles.push_back(control);
    std::erase_if(obstacles, [](const Control* control) { return !_covers(control); });
    return obstacles;
}

Rect PlayerHUD::dice_tray_global_rect() const
{
    // A hidden tray gives an empty rectangle, so callers must be ready for one without size.
    return _backdrop.is_shown() ? _backdrop.interface_rect() : Rect();
}

Rect PlayerHUD::chip_global_rect(int seat) const
{
    // The seat is checked before it is used as an index; an invalid seat, a missing chip and a
    // hidden one give the same empty rectangle.
    const PlayerChip* chip = BoardConfig::is_seat(seat) ? _chips[std::size_t(seat)] : nullptr;
    return chip && chip->is_shown() ? chip->interface_rect() : Rect();
}
