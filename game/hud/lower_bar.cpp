/*
 * Arranges the turn's text, the dice, the note and the confirming buttons along the lower edge.
 * _form() picks one of three arrangements from the screen; _align() turns texts and boxes to suit
 * it, and arrange() stacks the parts upwards from the safe area's edge. The turn's text can be
 * lent to another bar by fold_turn_info(), and arrange() then leaves it out.
 */
#include "game/hud/lower_bar.h"
#include "engine/ui/interface.h"
#include "game/display/responsive.h"

static constexpr float BELOW = 8; ///< from what stands lowest to the screen's edge
static constexpr float GAP = 6;

LowerBar::LowerBar()
{
    // In the corner and above forms the note gets the same lower edge as the turn's text, so it
    // has to be drawn over it.
    note.set_draw_order(1);
    for (Control* part :
        std::initializer_list<Control*>{this, &turn_info, &turn_label, &_helper, &_prompt, &tray, &dice_row})
        part->set_pointer_mode(PointerMode::IGNORE);
    for (Label* text : {&turn_label, &_helper, &_prompt})
        text->set_wrap(true);
    turn_info.set_packing(Align::END);
}

void LowerBar::ready()
{
    Responsive::bind(this, &LowerBar::_align);
}

void LowerBar::set_helper(std::string text)
{
    // The prompt takes a copy before the helper takes the string itself; the other way round the
    // prompt would read a moved-from text.
    _prompt.set_text(text);
    _helper.set_text(std::move(text));
}

void LowerBar::fold_turn_info(Container* upper_bar)
{
    const bool is_folded = upper_bar != nullptr;
    // The new parent also tells arrange() whether to place the box, since stand() skips what is
    // not a direct child.
    turn_info.move_to(is_folded ? *upper_bar : *this);
    turn_info.set_direction(is_folded ? Box::ROW : Box::COLUMN);
    turn_info.set_gap(is_folded ? 12 : 2);
    turn_info.set_vertical(is_folded ? Align::CENTER : Align::END);
    turn_label.set_wrap(!is_folded);
    _helper.set_visible(!is_folded);
    _prompt.set_visible(is_folded);
}

// ---------------------------------------------------------------------------------------------------------------------

static constexpr float TALL = 700; ///< an upright phone from which on text and dice need not share a line

// Landscape decides first. Among compact upright screens, one 844 high gives ABOVE and one 667
// high gives BESIDE; without metrics a compact one counts as tall.
LowerBar::Form LowerBar::_form()
{
    if (Responsive::is_landscape())
        return Form::CORNER;
    const auto* metrics = find_service<DisplayMetrics>();
    return Responsive::is_compact() && (!metrics || metrics->viewport_size.y >= TALL) ? Form::ABOVE : Form::BESIDE;
}

float LowerBar::die_size() const
{
    const auto* metrics = find_service<DisplayMetrics>();
    const float height = metrics ? metrics->viewport_size.y : TALL;
    // Height goes before width: below 700 a die is 56 even on a wide screen. Without metrics the
    // height is taken as 700, which leaves 64 or 72.
    return height < TALL ? 56 : Responsive::is_compact() ? 64 : 72;
}

/// Towards the dice.
void LowerBar::_align()
{
    const bool is_centered = _form() == Form::ABOVE;
    for (Label* text : {&turn_label, &_helper, &_prompt})
        text->set_text_align(is_centered ? HorizontalAlign::CENTER : HorizontalAlign::RIGHT);
    for (Control* part : std::initializer_list<Control*>{&_win_format, &tray, &note})
        part->set_horizontal(is_centered ? Align::CENTER : Align::END);
    validation_bar.set_horizontal(is_centered ? Align::FILL : Align::END);
    validation_bar.set_apart(is_centered);
}

/// From below upwards; what finds no room in the bar stands above it.
void LowerBar::arrange()
{
    constexpr float TEXT_HEIGHT = 72; // as high as it ever gets: nothing moves when it changes
    constexpr float TEXT_WIDTH = 330;
    constexpr float CORNER_WIDTH = 212, PROMPT_WIDTH = 176, NOTE_WIDTH = 260; // beside the board
    const Form form = _form();
    const Sides insets = Responsive::safe_insets();
    const float left = insets.left + Responsive::bar_margin();
    const float right = size().x - insets.right - Responsive::bar_margin();
    // The lower edge for the next part. stand() reads it but does not move it, so parts that share
    // a line are placed before it is raised.
    float bottom = size().y - insets.bottom - BELOW;
    /// Gives the height that is taken.
    const auto stand = [&](Control& part, float from, float to, float least_height = 0) {
        if (!part.is_visible() || part.parent() != this)
            return 0.f;
        const float height = std::max(part.height_for(to - from), least_height);
        put(part, {{from, bottom - height}, {to - from, height}});
        // The gap is part of the result, and a part without height adds none, so callers can
        // subtract the value as it is.
        return height > 0 ? height + GAP : 0.f;
    };

    const float above_dice = stand(tray, left, right);
    const float dice_width = above_dice > 0 ? tray.minimum_width() : 0;
    if (form == Form::BESIDE) {
        // With right at 368 and dice 130 wide, the text ends at 368 - 130 - 12 = 226. It would
        // begin at -104, so it is held at the left edge and gets narrower.
        const float to = above_dice > 0 ? right - dice_width - 2 * GAP : right;
        const float above_text = stand(turn_info, std::max(left, to - TEXT_WIDTH), to, TEXT_HEIGHT);
        // Text and dice share a line; the taller one decides where the note and the buttons may
        // begin.
        bottom -= std::max(above_dice, above_text);
        stand(note, left, right);
        stand(validation_bar, left, right);
        return;
    }
    if (form == Form::CORNER) {
        bottom -= above_dice;
        bottom -= stand(validation_bar, left, right);
        // These three get the same lower edge and the same right edge, each with a width of its
        // own.
        stand(turn_info, right - CORNER_WIDTH, right, TEXT_HEIGHT);
        stand(_prompt, right - PROMPT_WIDTH, right);
        stand(note, right - NOTE_WIDTH, right);
        return;
    }
    // The buttons stand on both sides of the dice while there is room.
    const bool flank_dice = right - left >= dice_width + 2 * (TurnValidationBar::WIDTH + GAP);
    // When the buttons flank the dice, the edge stays down so that both stand on one line;
    // otherwise the dice's height is taken off first and the buttons go above.
    bottom -= flank_dice ? 0 : above_dice;
    // The gap is taken out again to get the bare height of the dice: if the tray took 66, the bar
    // is at least 60 high and level with it.
    const float above_buttons = stand(validation_bar, left, right, flank_dice ? above_dice - GAP : 0);
    bottom -= flank_dice ? above_dice : above_buttons;
    stand(turn_info, left, right, TEXT_HEIGHT);
    stand(note, left, right);
}
