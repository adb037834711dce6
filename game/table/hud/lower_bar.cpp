#include "game/table/hud/lower_bar.h"
#include "engine/ui/interface.h"
#include "game/interface/display/responsive.h"

static constexpr float BELOW = 8; ///< between the lowest part and the screen's edge
static constexpr float GAP = 6;
static constexpr float BESIDE_BAG = 10;
static constexpr float TEXT_HEIGHT = 72; // its largest height, so that nothing moves when the text changes
static constexpr float SHORT_TEXT_HEIGHT = 48;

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
    Responsive::bind(this, &LowerBar::align);
    _note.shown_changed.connect(this, &LowerBar::align);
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

void LowerBar::show_win_format(bool shown)
{
    if (std::exchange(_shows_win_format, shown) != shown)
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
    return _bag && _form() != Form::CORNER && !(_form() == Form::ABOVE && _keeps_buttons());
}

float LowerBar::raised_by_bag() const
{
    return _bag && _form() == Form::CORNER && !_is_low() ? _bag->minimum_size().y + GAP : 0;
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
    return turns && turns->preferences.validate_moves_enabled && !validation_bar.is_suppressed();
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
    const float bag = _has_bag_by_dice() ? _bag->minimum_width() + BESIDE_BAG : 0;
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
    if (!_bag || !is_tight() || !is_shown())
        return {};
    const float width = _corner_width() + Responsive::bar_margin();
    return {{_is_left ? 0 : size().x - width, 0}, {width, size().y}};
}

void LowerBar::set_side(bool is_left)
{
    if (std::exchange(_is_left, is_left) != is_left) {
        align();
        content_changed();
    }
}

/// Places the parts from the bottom upwards. What doesn't fit into the bar stands above it.
void LowerBar::arrange()
{
    const Form form = _form();
    const Sides insets = Responsive::safe_insets();
    const float left = insets.left + Responsive::bar_margin();
    const float right = size().x - insets.right - Responsive::bar_margin();
    float bottom = size().y - insets.bottom - BELOW;
    /// Places a part at the bottom. Returns the height that it takes.
    const auto stand = [&](Control& part, float from, float to, float least_height = 0) {
        if (!part.is_visible() || part.parent() != this)
            return 0.f;
        const float height = std::max(part.height_for(to - from), least_height);
        put(part, {{from, bottom - height}, {to - from, height}});
        return height > 0 ? height + GAP : 0.f;
    };
    _keep_places(left, right, bottom);

    const float buttons = _keeps_buttons() ? TurnValidationBar::HEIGHT + GAP : 0;
    const float bag = _bag ? _bag->minimum_width() + BESIDE_BAG : 0;
    const float way_out = _way_out && _way_out->is_visible() ? _way_out->minimum_width() + BESIDE_BAG : 0;
    const float beside_dice = _has_bag_by_dice() ? bag : 0;
    float above_dice = stand(tray, left, right - beside_dice);
    if (beside_dice > 0)
        above_dice = std::max(above_dice, stand(*_bag, left, right));
    if (form == Form::BESIDE) {
        const float to = right - beside_dice - tray.minimum_width() - 2 * GAP;
        const float from = std::max(left + way_out, to - TEXT_WIDTH);
        if (way_out > 0)
            stand(*_way_out, left, from - BESIDE_BAG);
        stand(turn_info, from, to, TEXT_HEIGHT);
        bottom -= std::max(above_dice, TEXT_HEIGHT + GAP);
        stand(validation_bar, left, right);
        return;
    }
    if (form == Form::CORNER) {
        const float from = _is_left ? left : right - _corner_width();
        const float to = from + _corner_width();
        constexpr float LINE = 22; // for longer texts about items
        const float text = (_is_low() ? LOW_TEXT_HEIGHT : TEXT_HEIGHT) + (_bag ? LINE : 0);
        if (const float taken = above_dice > 0 ? tray.minimum_width() + BESIDE_BAG : bag; way_out > 0 && _is_left)
            stand(*_way_out, from + taken, from + taken + way_out - BESIDE_BAG);
        else if (way_out > 0)
            stand(*_way_out, to - taken - way_out, to - taken);
        bottom -= above_dice;
        if (_bag)
            bottom -= stand(*_bag, from, to);
        const float floor = bottom;
        const float taken = stand(_prompt, _bag ? to - _bag->minimum_width() : from, to); // beside the dice in the bar
        if (tray.holds_row()) {
            bottom -= taken;
            stand(_note, from, to);
        } else { // above the text there is no room between the dice and the player's buttons
            const float across = _is_left ? right - _corner_width() : left;
            stand(_note, across, across + _corner_width());
        }
        bottom = floor;
        // As if the dice were elsewhere: whether they can be there must not depend on where they are now.
        bottom += above_dice;
        stand(text_line, left, right, text);
        bottom -= above_dice;
        bottom -= std::max(stand(turn_info, from, to, text), text + GAP);
        stand(validation_bar, left, right);
        return;
    }
    // The buttons stand on both sides of the dice.
    stand(validation_bar, left, right, above_dice > 0 ? above_dice - GAP : 0);
    // If the dice lie beside the board, there is room beside the bag, and the text has its own line.
    const bool is_by_bag = way_out > 0 && beside_dice > 0 && !tray.holds_row() && bag + 2 * way_out <= right - left;
    if (is_by_bag)
        stand(*_way_out, left, left + way_out - BESIDE_BAG);
    bottom -= std::max(above_dice, buttons);
    if (const float floor = bottom; bag > beside_dice) {
        bottom -= stand(*_bag, left, right);
        if (way_out > 0)
            stand(*_way_out, left, right);
        bottom = floor;
        stand(turn_info, left, right - bag, _text_height);
    } else {
        if (way_out > 0 && !is_by_bag)
            stand(*_way_out, left, left + way_out - BESIDE_BAG);
        stand(turn_info, left + (is_by_bag ? 0 : way_out), right, _text_height);
    }
}

/// Stores the places that `arrange` uses with two dice and short texts.
void LowerBar::_keep_places(float left, float right, float bottom)
{
    _places.clear();
    const auto keep = [&](float from, float to, float height) {
        _places.push_back({{from, bottom - height}, {to - from, height}});
        return height > 0 ? height + GAP : 0;
    };
    const Form form = _form();
    const bool has_dice = tray.is_visible() && tray.holds_row();
    const bool has_text = turn_info.is_visible() && turn_info.parent() == this;
    const Vec2 dice = has_dice ? tray.rest_size() : Vec2(0);
    const bool is_cramped = is_tight() && has_dice;
    const float low_text = is_cramped ? CRAMPED_TEXT_HEIGHT : LOW_TEXT_HEIGHT;
    const float text = !has_text ? 0 : _is_low() ? low_text : _text_height;
    const float buttons = _keeps_buttons() ? TurnValidationBar::HEIGHT : 0;
    const Vec2 bag = _bag ? _bag->minimum_size() : Vec2(0);
    const float beside_dice = _has_bag_by_dice() ? bag.x + BESIDE_BAG : 0;
    if (beside_dice > 0)
        keep(right - bag.x, right, bag.y);
    if (form == Form::ABOVE) {
        const float to = beside_dice > 0 ? right - beside_dice : (left + right + dice.x) / 2;
        bottom -= keep(to - dice.x, to, std::max({dice.y, buttons, beside_dice > 0 ? bag.y : 0}));
        keep(left, right, beside_dice > 0 ? text : std::max(text, bag.y));
        return;
    }
    right -= beside_dice;
    float above_dice = keep(right - dice.x, right, dice.y);
    if (form == Form::BESIDE) {
        const float to = right - dice.x - 2 * GAP;
        bottom -= std::max(above_dice, keep(std::max(left, to - TEXT_WIDTH), to, text));
        keep(right - 2 * TurnValidationBar::WIDTH - TurnValidationBar::GAP, right, buttons);
        return;
    }
    bottom -= above_dice;
    if (!has_dice)
        keep(left, left + bag.x, bag.y);
    bottom -= keep(right - bag.x, right, bag.y);
    const float text_width = _is_low() && !is_cramped ? LOW_TEXT_WIDTH : _corner_width();
    if (!has_dice) // the text changes sides
        keep(left, left + text_width, text);
    bottom -= keep(right - text_width, right, text);
    keep(right - _corner_width(), right, buttons);
}
