#include "engine/scene/tree.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/tokens.h"
#include "game/table/hud/player_hud.h"
#include "game/table/hud/rail/match_chat.h"

// The layout of the display.

static constexpr float CHIP_GAP = 12; ///< above and below the seats of a phone in portrait

/// Returns the distance between the screen's sides and the controls.
static float _edge()
{
    return Responsive::bar_margin();
}

static bool _is_upright_phone()
{
    return Responsive::width_class() == DisplayMetrics::COMPACT && !Responsive::is_landscape();
}

static bool _is_flat_phone()
{
    return !_is_upright_phone() && Responsive::height_class() == DisplayMetrics::COMPACT;
}

void PlayerHUD::_begin_layout()
{
    _top_bar_height = Tokens::number("bar_top_portrait");
    _bottom_bar_height = Tokens::number("bar_bottom_portrait");
    _top_bar.place(anchors::TOP_WIDE, {0, 0, 0, _top_bar_height});
    _lower_bar.place(anchors::BOTTOM_WIDE, {0, -_bottom_bar_height, 0, 0});
    _top_bar.join_group(MatchChat::AVOID_GROUP);
    _top_margin.place(anchors::FULL);
    _chip_slot.place(anchors::FULL);
    _chip_slot.join_group(DisplayMetrics::IGNORE_GROUP); // its margins follow the bars
    for (Control* layer : std::initializer_list<Control*>{
             this, &_top_bar, &_top_margin, &_top_row, &_chip_slot, &_chip_row, &_turn_info_slot})
        layer->set_pointer_mode(PointerMode::IGNORE);

    for (Control* part :
        std::initializer_list<Control*>{&_pause_button, &_view_button, &_history_button, &_clock, &_penalties, &_timer})
        part->set_vertical(Align::CENTER);
    _clock.set_pointer_mode(PointerMode::IGNORE);
    _gap.set_horizontal(Align::FILL, 1);
    _gap.set_pointer_mode(PointerMode::IGNORE);
    _pause_button.hide();
    _turn_info_slot.set_vertical(Align::CENTER);
    _turn_info_slot.hide();
    _lower_bar.fold_turn_info(nullptr);
    _chip_row.set_vertical(Align::START);
}

void PlayerHUD::ready()
{
    // The other controls in the upper bar have changed, so the seats have more or less room.
    _top_row.minimum_size_changed.connect(this, &PlayerHUD::_fit_chips);
    _spectators.shown_changed.connect(this, &PlayerHUD::resize);
    _top_bar.resized.connect(this, &PlayerHUD::resize); // a notch makes the bar higher after the first layout
    Responsive::bind(this, &PlayerHUD::_lay_out);
}

float PlayerHUD::_below_chips() const
{
    if (!_is_upright_phone())
        return _top_bar.offsets().bottom;
    float hanging = 0;
    for (const PlayerChip* chip : _chips)
        if (chip->is_visible())
            hanging = std::max(hanging, chip->hanging_height());
    return _top_bar.offsets().bottom + CHIP_GAP + _chip_row.minimum_size().y + hanging;
}

void PlayerHUD::resize()
{
    constexpr float TURN_TEXTS = 90; // above the lower bar
    _fit_chips();
    _lower_bar.align(); // the bar also depends on the window's height
    _fit_dice();
    const float top = _below_chips();
    _spectators.stand_below(top);
    _your_turn.keep_below(top);
    const float texts = TURN_TEXTS + _lower_bar.extra_height();
    _rail.stand_between(top + _spectators.line_height(), size().y + _lower_bar.offsets().top - texts);
}

void PlayerHUD::_lay_out()
{
    const bool is_flat = _is_flat_phone();
    _set_bar_heights(Tokens::number(is_flat ? "bar_top_landscape" : "bar_top_portrait"),
        Tokens::number(is_flat ? "bar_bottom_landscape" : "bar_bottom_portrait"));
    _view_button.set_visible(!is_flat);
    // Where the seats share the bar with the clock, width is scarcer than height.
    _clock.set_direction(_is_upright_phone() ? Box::ROW : Box::COLUMN);
    _clock.set_gap(_is_upright_phone() ? 12 : 0);
    _top_row.set_gap(Responsive::is_narrow() ? 3.f : 6.f);
    _place_chips();
    resize();
}

/// Only adds the difference, because the bars also include what lies outside the safe area.
void PlayerHUD::_set_bar_heights(float top, float bottom)
{
    Sides upper = _top_bar.offsets();
    upper.bottom += top - std::exchange(_top_bar_height, top);
    _top_bar.set_offsets(upper);
    Sides lower = _lower_bar.offsets();
    lower.top -= bottom - std::exchange(_bottom_bar_height, bottom);
    _lower_bar.set_offsets(lower);
}

void PlayerHUD::_place_chips()
{
    if (_is_upright_phone())
        _chip_row.move_to(_chip_slot);
    else
        _chip_row.move_to(_top_row, 1);
    _gap.set_visible(_is_upright_phone());
    _chip_row.set_horizontal(_is_upright_phone() ? Align::CENTER : Align::FILL, 1);
    _chip_row.set_vertical(_is_upright_phone() ? Align::START : Align::CENTER);
}

/// Shows the names beside the avatars if all seats have room for that, else below.
void PlayerHUD::_fit_chips()
{
    constexpr float LEAST = 68, COMPACT = 76;
    _chip_slot.set_margins(
        {_edge(), _top_bar.offsets().bottom + CHIP_GAP, _edge(), -_lower_bar.offsets().top + CHIP_GAP});
    std::vector<PlayerChip*> chips(_chips.begin(), _chips.end());
    std::erase_if(chips, [](const PlayerChip* chip) { return !chip->is_visible(); });
    if (chips.empty())
        return;
    const float count = float(chips.size());
    const float row = size().x - Responsive::safe_insets().total().x - 2 * _edge();
    const float turn_info = _turn_info_slot.is_visible() ? _turn_info_slot.minimum_width() : -_top_row.gap();
    const float others = _top_row.minimum_width() - _chip_row.minimum_width() - turn_info;
    _fold_turn_info(row - others - count * COMPACT - _chip_row.gap() * (count - 1));
    const float beside = _is_upright_phone() ? 0 : _top_row.minimum_width() - _chip_row.minimum_width();
    const float room = row - beside - _chip_row.gap() * (count - 1);
    const auto width_in = [&](PlayerChip::Form form) {
        float widest = 0;
        for (PlayerChip* chip : chips) {
            chip->set_form(form);
            widest = std::max(widest, chip->natural_width());
        }
        return widest;
    };
    float width = width_in(_is_flat_phone() ? PlayerChip::Form::COMPACT : PlayerChip::Form::WIDE);
    for (const auto form : {PlayerChip::Form::STACKED, PlayerChip::Form::NARROW})
        if (width * count > room && !_is_flat_phone())
            width = width_in(form);
    for (PlayerChip* chip : chips)
        chip->set_minimum_size({std::clamp(width, LEAST, std::max(room / count, LEAST)), chip->own_minimum_size().y});
}

/// Moves the turn's text into the upper bar if seats and clock leave enough room there, else beside the dice.
void PlayerHUD::_fold_turn_info(float room)
{
    constexpr float LONGEST_NAME = 200, GAP = 12, NO_LIMIT = 1e6f;
    const bool is_folded = _is_flat_phone() && room >= LONGEST_NAME;
    _lower_bar.fit_win_format(_is_flat_phone() ? room - LONGEST_NAME - GAP : NO_LIMIT);
    if (is_folded == _turn_info_slot.is_visible())
        return;
    _turn_info_slot.set_visible(is_folded);
    _lower_bar.fold_turn_info(is_folded ? &_turn_info_slot : nullptr);
}

void PlayerHUD::_fit_dice()
{
    if (dice_in_bottom_bar())
        _pool_view.set_row_limits(_lower_bar.dice_room(), _lower_bar.die_size(), true);
}

// Used by other modules -----------------------------------------------------------------------------------------------

static bool _covers(const Control* control)
{
    if (!control || !control->is_shown() || control->size().x <= 0 || control->size().y <= 0)
        return false;
    const auto children = control->children();
    return !dynamic_cast<const Container*>(control) || std::ranges::any_of(children, &Node::is_visible);
}

std::vector<Control*> PlayerHUD::view_inset_obstacles() const
{
    std::vector<Control*> obstacles;
    for (const auto& control : extra_view_inset_obstacles)
        obstacles.push_back(control.get());
    for (Control* control : std::initializer_list<Control*>{
             &_top_row, &_chip_row, &_lower_bar.turn_info, &_lower_bar.validation_bar, &_rail.handle})
        obstacles.push_back(control);
    if (dice_in_bottom_bar())
        obstacles.push_back(&_lower_bar.tray);
    if (service<GameSetup>().spectating)
        obstacles.push_back(&_spectators);
    std::erase_if(obstacles, [](const Control* control) { return !_covers(control); });
    return obstacles;
}

/// Returns the areas that cover the board. The lower bar's panels count with all the room that is reserved for them,
/// even while they show less.
std::vector<Rect> PlayerHUD::_covered() const
{
    std::vector<Rect> covered = _lower_bar.places();
    for (const Control* control : view_inset_obstacles())
        if (control->parent() != &_lower_bar)
            covered.push_back(control->interface_rect());
    // Thrown dice have room beside a few buttons, but not beside the many of an online match.
    const Rect buttons = _rail.auto_hide.rest_rect(_rail.column);
    if (_is_upright_phone() && _covers(&_rail.column) && buttons.size.x > size().x / 2)
        covered.push_back(buttons);
    return covered;
}

/// Returns the buttons' places, even while they have slid out of view.
std::vector<Rect> PlayerHUD::_beside_board() const
{
    std::vector<Rect> places;
    for (const Control* column : {&_rail.column, &_rail.online_column})
        if (_covers(column))
            places.push_back(_rail.auto_hide.rest_rect(*column));
    return places;
}

/// Returns the area around a control that dice beside the board keep clear of. On a phone in portrait, the lower bar
/// has no room for dice beside a bag of items, and the bag moves when they arrive. So the area reaches down to the
/// screen's edge there.
Rect PlayerHUD::_place_kept_for(const Control& control) const
{
    const Rect place = _rail.auto_hide.rest_rect(control);
    const bool has_all_below = _is_upright_phone() && _lower_bar.has_bag() && control.parent() == &_lower_bar;
    return has_all_below ? Rect{{0, place.position.y}, {size().x, size().y - place.position.y}} : place;
}

Rect PlayerHUD::dice_tray_global_rect() const
{
    const Control& tray = dice_in_bottom_bar() ? static_cast<const Control&>(_lower_bar.tray) : _dock;
    return tray.is_shown() ? tray.interface_rect() : Rect();
}

Rect PlayerHUD::free_band() const
{
    constexpr float GAP = 8;
    const float top = _below_chips() + GAP;
    return {{0, top}, {size().x, std::max(size().y + _lower_bar.offsets().top - GAP - top, 0.f)}};
}

Rect PlayerHUD::chip_global_rect(int seat) const
{
    const PlayerChip* chip = BoardConfig::is_seat(seat) ? _chips[std::size_t(seat)] : nullptr;
    return chip && chip->is_shown() ? chip->interface_rect() : Rect();
}

Rect PlayerHUD::turn_text_global_rect() const
{
    const Control& text = _lower_bar.turn_info;
    return text.parent() == &_lower_bar && text.is_shown() ? text.interface_rect() : Rect();
}
