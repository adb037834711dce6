#include "game/table/hud/lower_bar.h"
#include "engine/ui/interface.h"
#include "game/interface/display/responsive.h"
#include "game/table/hud/view_inset_keeper.h"

static constexpr float BELOW = 8; ///< between the lowest part and the screen's edge
static constexpr float GAP = 6;
static constexpr float BESIDE_BAG = 10;
static constexpr float TEXT_HEIGHT = 72; // its largest height, so that nothing moves when the text changes
static constexpr float SHORT_TEXT_HEIGHT = 48;
static constexpr float BUTTONS_WIDTH = 2 * TurnValidationBar::WIDTH + TurnValidationBar::GAP;

LowerBar::LowerBar()
{
    for (Control* part : std::initializer_list<Control*>{
             this, &turn_info, &turn_label, &_helper, &_prompt, &tray, &dice_row, &text_line})
        part->set_pointer_mode(PointerMode::IGNORE);
    for (Label* text : {&turn_label, &_helper, &_prompt})
        text->set_wrap(true);
    turn_info.set_packing(Align::END);
    dice_row.set_horizontal(Align::CENTER);
    dice_row.set_vertical(Align::CENTER);
}

void LowerBar::ready()
{
    Responsive::bind(this, [this] {
        align();
        content_changed(); // the places also depend on the safe area
    });
    _note.shown_changed.connect(this, &LowerBar::align);
    interface().laid_out.connect(this, &LowerBar::_clear_panels);
}

/// Hides text that would lie over an open panel, as on phones in landscape if there is a bag.
void LowerBar::_clear_panels()
{
    const std::vector<Node*> panels = tree().group(ViewInsetKeeper::SIDE_GROUP);
    for (Label* text : {&turn_label, &_helper, &_prompt}) {
        const auto is_under_text = [place = text->interface_rect()](const Node* node) {
            const auto* panel = dynamic_cast<const Control*>(node);
            return panel && panel->is_shown() && !panel->interface_rect().intersection(place).is_empty();
        };
        text->set_opacity(std::ranges::any_of(panels, is_under_text) ? 0 : 1);
    }
}

void LowerBar::set_helper(std::string text)
{
    _prompt.set_text(text);
    _helper.set_text(std::move(text));
}

void LowerBar::shade_text()
{
    _shade = &add_part<Panel>(turn_info, "TurnShade", "TurnShade");
    _shade->set_floating(true);
    _shade->set_pointer_mode(PointerMode::IGNORE);
    _shade->move_to(turn_info, 0);
    align();
}

void LowerBar::fold_turn_info(Container* upper_bar)
{
    const bool is_folded = upper_bar != nullptr;
    turn_info.move_to(is_folded ? *upper_bar : *this);
    if (is_folded)
        _note.move_to(*this);
    else
        _note.move_to(turn_info, _helper.index() + 1);
    turn_info.set_direction(is_folded ? Box::ROW : Box::COLUMN);
    turn_info.set_gap(is_folded ? 12 : 2);
    turn_info.set_vertical(is_folded ? Align::CENTER : Align::END);
    turn_label.set_wrap(!is_folded);
    _helper.set_visible(!is_folded);
    _prompt.set_visible(is_folded);
    align();
}

void LowerBar::fit_win_format(float room)
{
    const bool fits = _win_format.natural_width() <= room;
    if (std::exchange(_shows_win_format, fits) != fits)
        align();
}

// ---------------------------------------------------------------------------------------------------------------------

static constexpr float TALL = 700; ///< from this height on, text and dice on a phone in portrait have separate lines

static bool _is_short()
{
    const auto* metrics = find_service<DisplayMetrics>();
    return metrics && metrics->viewport_size.y < TALL;
}

/// True for phones in landscape, where there is room for little more than the dice beside the board.
static bool _is_low()
{
    return Responsive::is_landscape() && Responsive::height_class() == DisplayMetrics::COMPACT;
}

bool LowerBar::is_tight()
{
    return _is_low() && Responsive::width_class() != DisplayMetrics::EXPANDED;
}

LowerBar::Form LowerBar::_form() const
{
    if (Responsive::is_landscape())
        return Form::CORNER;
    if (!tray.holds_row() || (_bag && Responsive::is_compact()))
        return Form::ABOVE;
    return Responsive::is_compact() && !_is_short() ? Form::ABOVE : Form::BESIDE;
}

float LowerBar::die_size() const
{
    return _is_short() ? 56 : Responsive::is_compact() ? 64 : 72;
}

void LowerBar::add_bag(Control& bag, Control& way_out)
{
    _bag = &bag;
    _way_out = &way_out;
    for (Control* held : {_bag, _way_out}) {
        held->move_to(*this);
        held->set_vertical(Align::END);
    }
    _way_out->set_horizontal(Align::END);
    align();
}

bool LowerBar::_has_bag_by_dice() const
{
    if (!_bag)
        return false;
    if (_form() == Form::CORNER)
        return tray.holds_row() && Responsive::is_squarish();
    return _form() == Form::BESIDE || !_keeps_buttons();
}

float LowerBar::extra_height() const
{
    if (_form() != Form::CORNER || _is_low())
        return 0;
    const float bag = _bag && !_has_bag_by_dice() ? _bag_size().y + GAP : 0;
    return bag + (_keeps_buttons() ? TurnValidationBar::HEIGHT + GAP : 0);
}

/// Aligns the text with the dice.
void LowerBar::align()
{
    text_line.set_visible(_form() == Form::CORNER);
    const bool is_centered = _form() == Form::ABOVE || !tray.holds_row();
    for (Label* text : {&turn_label, &_helper, &_prompt})
        text->set_text_align(is_centered ? HorizontalAlign::CENTER : HorizontalAlign::RIGHT);
    if (_shade) { // clear of the glow along the screen's edges, and of the dice
        constexpr float WIDTH = 280, FADING = 8;
        const float side = is_centered ? 0.5f : 1;
        _shade->set_visible(!Responsive::is_landscape());
        _shade->place({side, 0, side, 1}, {-WIDTH * side, 0, WIDTH * (1 - side), -FADING});
    }
    for (Control* part : std::initializer_list<Control*>{&_win_format, &tray, &_note})
        part->set_horizontal(is_centered ? Align::CENTER : Align::END);
    if (_has_bag_by_dice())
        tray.set_horizontal(Align::END);
    if (_bag && _form() == Form::CORNER)
        _bag->set_horizontal(_is_left ? Align::START : Align::END);
    else if (_bag)
        _bag->set_horizontal(tray.holds_row() ? Align::END : Align::CENTER);
    // If dice, bag and text share a short screen, the board needs the room more than the win format, which players know
    // by then.
    const bool is_crowded = _bag && _is_short() && _form() == Form::ABOVE;
    const bool gives_way = is_crowded || !_shows_win_format || (_note.is_visible() && !_is_folded());
    _win_format.set_floating(gives_way);
    _win_format.set_opacity(gives_way ? 0 : 1);
    _text_height = is_crowded ? SHORT_TEXT_HEIGHT : TEXT_HEIGHT;
    constexpr float LARGE = 24, SMALL = 18;
    // On the narrowest phones, a second line would cover the dice on the table.
    const bool shares_line = _form() == Form::BESIDE || (_bag && !_has_bag_by_dice());
    const bool is_cramped = _is_low() || (shares_line && Responsive::is_narrow());
    turn_label.override_theme("text_size", _is_folded() || !is_cramped ? LARGE : SMALL);
    validation_bar.set_horizontal(_form() == Form::ABOVE ? Align::FILL : Align::END);
    validation_bar.set_apart(_form() == Form::ABOVE);
}

/// True if the buttons always keep their place, because the player has chosen to confirm their turns.
bool LowerBar::_keeps_buttons() const
{
    const auto* turns = find_service<TurnManager>();
    return turns && !_bag && turns->preferences.validate_moves_enabled && !validation_bar.is_suppressed();
}

static constexpr float TEXT_WIDTH = 330;
/// The width of the text in the corner, beside the board.
static float _corner_width()
{
    constexpr float SMALL_PHONE = 154, OTHERS = 212;
    return LowerBar::is_tight() ? SMALL_PHONE : OTHERS;
}
static constexpr float LOW_TEXT_HEIGHT = 56, LOW_TEXT_WIDTH = 130;
static constexpr float CRAMPED_TEXT_HEIGHT = 84; // above the dice of a small phone, with thrown dice beside it

float LowerBar::dice_room() const
{
    constexpr float LEAST_TEXT = 150;
    constexpr float FOUR_DICE = 194;
    const float padding = tray.theme_box("panel").margin.total().x;
    const float bag = _has_bag_by_dice() ? _bag_width() : 0;
    const float room = size().x - Responsive::safe_insets().total().x - 2 * Responsive::bar_margin() - padding - bag;
    switch (_form()) {
    case Form::ABOVE:
        return room - (_keeps_buttons() ? 2 * (TurnValidationBar::WIDTH + GAP) : 0);
    case Form::BESIDE:
        return std::max(room - 2 * GAP - TEXT_WIDTH, std::min(room - 2 * GAP - LEAST_TEXT, FOUR_DICE));
    default:
        return _corner_width() - padding;
    }
}

std::vector<Rect> LowerBar::places() const
{
    std::vector<Rect> places;
    for (const Rect& place : _places)
        if (is_shown() && !place.is_empty())
            places.push_back({to_interface() * place.position, place.size});
    return places;
}

Rect LowerBar::side() const
{
    if (!is_tight() || !is_shown())
        return {};
    constexpr float LEAST_SHARE = 0.72f; // of the height, for a board in the middle
    const Vec2 room = interface().size() - Responsive::safe_insets().total();
    const float width = _corner_width() + Responsive::bar_margin();
    if (!_bag && room.x - 2 * width >= LEAST_SHARE * room.y)
        return {};
    return {{size().x - width, 0}, {width, size().y}};
}

Rect LowerBar::prompt() const
{
    return _prompt.is_shown() ? _prompt.interface_rect() : Rect();
}

void LowerBar::set_side(bool is_left)
{
    if (std::exchange(_is_left, is_left) != is_left) {
        align();
        content_changed();
    }
}

// Placing the parts ---------------------------------------------------------------------------------------------------

/// Places the parts from the bottom upwards. What doesn't fit into the bar stands above it.
void LowerBar::arrange()
{
    const Sides insets = Responsive::safe_insets();
    const float margin = Responsive::bar_margin();
    const Line lowest{insets.left + margin, size().x - insets.right - margin, size().y - insets.bottom - BELOW};
    _places.clear();
    switch (_form()) {
    case Form::ABOVE:
        _arrange_above(lowest);
        return _keep_above(lowest);
    case Form::BESIDE:
        _arrange_beside(lowest);
        return _keep_beside(lowest);
    case Form::CORNER:
        _arrange_corner(lowest);
        return _keep_corner(lowest);
    }
}

/// Places a part on the line. Returns its height with the gap above it, or 0 if it isn't shown in this bar.
float LowerBar::_stand(Control* part, const Line& line, float least_height)
{
    if (!part || !part->is_visible() || part->parent() != this)
        return 0;
    const float width = line.right - line.left;
    const float height = std::max(part->height_for(width), least_height);
    put(*part, {{line.left, line.y - height}, {width, height}});
    return height > 0 ? height + GAP : 0;
}

/// Keeps an area on the line. Returns its height with the gap above it, or 0 if it is empty.
float LowerBar::_keep(const Line& line, float height)
{
    _places.push_back({{line.left, line.y - height}, {line.right - line.left, height}});
    return height > 0 ? height + GAP : 0;
}

/// Returns the size of the tray with two dice, or 0 if the dice are elsewhere.
Vec2 LowerBar::_dice_size() const
{
    return tray.is_visible() && tray.holds_row() ? tray.rest_size() : Vec2(0);
}

Vec2 LowerBar::_bag_size() const
{
    return _bag ? _bag->minimum_size() : Vec2(0);
}

/// Returns the width of the bag and the gap beside it, or 0 without a bag.
float LowerBar::_bag_width() const
{
    return _bag ? _bag_size().x + BESIDE_BAG : 0;
}

/// Returns the width of the button and the gap beside it, or 0 while the button is hidden.
float LowerBar::_way_out_width() const
{
    return _way_out && _way_out->is_visible() ? _way_out->minimum_width() + BESIDE_BAG : 0;
}

float LowerBar::_buttons_height() const
{
    return _keeps_buttons() ? TurnValidationBar::HEIGHT : 0;
}

// The text above the dice ---------------------------------------------------------------------------------------------

void LowerBar::_arrange_above(const Line& lowest)
{
    const auto [left, right, bottom] = lowest;
    const bool has_bag_by_dice = _has_bag_by_dice();
    const float bag = _bag_width(), way_out = _way_out_width();
    const float dice_height = _stand(&tray, {left, has_bag_by_dice ? right - bag : right, bottom});
    const float bag_height = has_bag_by_dice ? _stand(_bag, lowest) : 0;
    const float height = std::max(dice_height, bag_height);
    // The buttons stand on both sides of the dice.
    _stand(&validation_bar, lowest, std::max(height - GAP, 0.f));
    const float buttons_height = _keeps_buttons() ? TurnValidationBar::HEIGHT + GAP : 0;
    const float text_y = bottom - std::max(height, buttons_height);

    if (_bag && !has_bag_by_dice) { // it is beside the text, with the way out above it
        _stand(&turn_info, {left, right - bag, text_y}, _text_height);
        const float above_bag = text_y - _stand(_bag, {left, right, text_y});
        _stand(_way_out, {left, right, above_bag});
        return;
    }
    // If the dice lie beside the board, there is room beside the bag, and the text has its own line.
    const bool is_by_bag = !tray.holds_row() && bag + 2 * way_out <= right - left;
    _stand(_way_out, {left, left + way_out - BESIDE_BAG, is_by_bag ? bottom : text_y});
    _stand(&turn_info, {is_by_bag ? left : left + way_out, right, text_y}, _text_height);
}

void LowerBar::_keep_above(const Line& lowest)
{
    const auto [left, right, bottom] = lowest;
    const Vec2 dice = _dice_size(), bag = _bag_size();
    const float text = _has_text() ? _text_height : 0;
    if (_has_bag_by_dice()) {
        const float dice_right = right - _bag_width();
        _keep({right - bag.x, right, bottom}, bag.y);
        const float height = _keep({dice_right - dice.x, dice_right, bottom}, std::max(dice.y, bag.y));
        _keep({left, right, bottom - height}, text);
        return;
    }
    const float dice_right = (left + right + dice.x) / 2;
    const float height = _keep({dice_right - dice.x, dice_right, bottom}, std::max(dice.y, _buttons_height()));
    _keep({left, right, bottom - height}, std::max(text, bag.y));
}

// The text beside the dice --------------------------------------------------------------------------------------------

void LowerBar::_arrange_beside(const Line& lowest)
{
    const auto [left, right, bottom] = lowest;
    const float dice_right = right - _bag_width();
    const float dice_height = _stand(&tray, {left, dice_right, bottom});
    const float bag_height = _stand(_bag, lowest);
    const float text_right = dice_right - tray.minimum_width() - 2 * GAP;
    const float text_left = std::max(left + _way_out_width(), text_right - TEXT_WIDTH);
    _stand(_way_out, {left, text_left - BESIDE_BAG, bottom});
    _stand(&turn_info, {text_left, text_right, bottom}, TEXT_HEIGHT);
    const float height = std::max({dice_height, bag_height, TEXT_HEIGHT + GAP});
    _stand(&validation_bar, {left, right, bottom - height});
}

void LowerBar::_keep_beside(const Line& lowest)
{
    const auto [left, right, bottom] = lowest;
    const Vec2 dice = _dice_size(), bag = _bag_size();
    _keep({right - bag.x, right, bottom}, bag.y);
    const float dice_right = right - _bag_width();
    const float dice_height = _keep({dice_right - dice.x, dice_right, bottom}, dice.y);
    const float text_right = dice_right - dice.x - 2 * GAP;
    const float text_left = std::max(left, text_right - TEXT_WIDTH);
    const float text_height = _keep({text_left, text_right, bottom}, _has_text() ? TEXT_HEIGHT : 0);
    _keep({dice_right - BUTTONS_WIDTH, dice_right, bottom - std::max(dice_height, text_height)}, _buttons_height());
}

// Everything in the corner --------------------------------------------------------------------------------------------

void LowerBar::_arrange_corner(const Line& lowest)
{
    const auto [left, right, bottom] = lowest;
    const float from = _is_left ? left : right - _corner_width();
    const float to = from + _corner_width();
    const bool has_bag_by_dice = _has_bag_by_dice();
    const float dice_right = has_bag_by_dice ? right - _bag_width() : right;
    const float dice_height = _stand(&tray, {left, dice_right, bottom});
    // The way out is beside the dice, or beside the bag if the dice are elsewhere.
    const float occupied_width =
        dice_height > 0 ? right - dice_right + tray.minimum_width() + BESIDE_BAG : _bag_width();
    const float way_out = _way_out_width();
    const float way_out_right = _is_left ? from + occupied_width + way_out - BESIDE_BAG : to - occupied_width;
    _stand(_way_out, {way_out_right - way_out, way_out_right, bottom});

    const float bag_y = has_bag_by_dice ? bottom : bottom - dice_height;
    const float bag_height = _stand(_bag, {from, to, bag_y});
    const float text_y = std::min(bag_y - bag_height, bottom - dice_height);
    constexpr float LINE = 22; // for longer texts about items
    const float text_height = (_is_low() ? LOW_TEXT_HEIGHT : TEXT_HEIGHT) + (_bag ? LINE : 0);
    const float shown_height = _stand(&turn_info, {from, to, text_y}, text_height);
    const float buttons_y = text_y - std::max(shown_height, text_height + GAP);
    const float buttons_height = _stand(&validation_bar, {left, right, buttons_y});
    // As if the dice were elsewhere: whether they can be there must not depend on where they are now. If the bag takes
    // one side of the board, they can't.
    if (side().is_empty())
        _stand(&text_line, {left, right, bottom - bag_height}, text_height);
    else
        _stand(&text_line, {left, right, size().y}, interface().size().y);

    const float prompt_left = _bag ? to - _bag_size().x : from; // beside the dice in the bar
    const float prompt_height = _stand(&_prompt, {prompt_left, to, text_y});
    if (tray.holds_row()) {
        _stand(&_note, {from, to, buttons_height > 0 ? buttons_y - buttons_height : text_y - prompt_height});
    } else { // above the text there is no room between the dice and the player's buttons
        const float across = _is_left ? right - _corner_width() : left;
        _stand(&_note, {across, across + _corner_width(), text_y});
    }
}

void LowerBar::_keep_corner(const Line& lowest)
{
    const auto [left, right, bottom] = lowest;
    const Vec2 dice = _dice_size(), bag = _bag_size();
    const bool has_dice = dice.y > 0;
    const bool is_cramped = is_tight() && has_dice;
    const float text_width = _is_low() && !is_cramped ? LOW_TEXT_WIDTH : _corner_width();
    const float text_height = is_cramped ? CRAMPED_TEXT_HEIGHT : _is_low() ? LOW_TEXT_HEIGHT : TEXT_HEIGHT;
    const float text = _has_text() ? text_height : 0;
    // The prompt never covers the board, but the buttons are above it.
    const float prompt = _prompt.is_visible() ? LOW_TEXT_HEIGHT + GAP : 0;
    const bool has_bag_by_dice = _has_bag_by_dice();
    const float dice_right = has_bag_by_dice ? right - _bag_width() : right;
    const float dice_height = _keep({dice_right - dice.x, dice_right, bottom}, dice.y);
    const float bag_y = has_bag_by_dice ? bottom : bottom - dice_height;
    const float text_y = std::min(bag_y - _keep({right - bag.x, right, bag_y}, bag.y), bottom - dice_height);
    const float buttons_y = text_y - std::max(_keep({right - text_width, right, text_y}, text), prompt);
    _keep({right - BUTTONS_WIDTH, right, buttons_y}, _buttons_height());
    if (has_dice)
        return;
    // If the dice lie beside the board, bag and text are on the side of the player whose turn it is.
    _keep({left, left + bag.x, bag_y}, bag.y);
    _keep({left, left + text_width, text_y}, text);
}
