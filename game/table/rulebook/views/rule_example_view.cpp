/*
 * Steps a board through the frames of an example, by hand or by itself, and keeps the texts and
 * buttons in line with it. Every change of frame goes through _show_frame, which moves the board
 * first and then reads texts and button states back from the board's index. Automatic play is a
 * coroutine that holds a run from _runs. stop() ends that run, so a coroutine that is still
 * waiting finds on waking that it is no longer current and changes nothing more.
 */
#include "game/table/rulebook/views/rule_example_view.h"
#include "engine/base/translation.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/ludo/rules/rule_facts.h"
#include "game/table/rulebook/views/bring_into_sight.h"

static float _margin()
{
    return Responsive::is_compact() ? 8.f : 12.f;
}

static Row& _add_header(Column& column, const std::string& title)
{
    auto& header = column.add<Row>();
    auto& tag = header.add<Label>("EXEMPLE", "Caption");
    tag.set_horizontal(Align::FILL, 1);
    tag.override_theme("text", Tokens::color("accent_primary"));
    column.add<Label>(RuleFacts::format(title), "TitleS").set_wrap(true);
    return header;
}

// The members are references, bound in the order in which the header declares them, and later ones
// are built from earlier ones. Moving a declaration there could use a reference before it is
// bound. The board's negative margins cancel the margin around the column, so it reaches the sides
// of the panel.
RuleExampleView::RuleExampleView(const RulebookExample& example)
    : PanelBox("Surface2"),
      _column(add<Margin>(_margin()).add<Column>(10)),
      _header(_add_header(_column, example.title)),
      _slow_sign(_header.add<Label>("Au ralenti", "Caption")),
      _step(_header.add<Label>("", "Caption")),
      _stage(_column.add<Box>(Box::COLUMN)),
      _board(_stage.add<Margin>(Sides{-_margin(), 0, -_margin(), 0}).add<RuleBoardView>(example)),
      _words(_stage.add<Column>(10)),
      _caption(_words.add<Label>("", "BodyM")),
      _conclusion(_words.add<Label>("", "BodyS")),
      _buttons(_column.add<Row>(8)),
      _play_button(_buttons.add<Button>("", "CtaSecondary")),
      _reset_button(_buttons.add<IconButton>("refresh")),
      _next_button(_buttons.add<IconButton>("chevron"))
{
    _board.above<Margin>()->set_vertical(Align::START);
    _words.set_horizontal(Align::FILL, 2);
    _caption.set_wrap(true);
    _caption.set_text_vertical(Align::START);
    _caption.set_minimum_size({0, 44});
    _conclusion.set_wrap(true);
    _conclusion.override_theme("text", Tokens::color("accent_warning"));
    _play_button.set_horizontal(Align::FILL, 1);
    _play_button.set_cut(true);
    _reset_button.set_tooltip("Réinitialiser");
    _next_button.set_tooltip("Étape suivante");
    // Fills in the texts and button states, so it must come after all widgets exist.
    _show_frame(0, false);
}

void RuleExampleView::ready()
{
    Responsive::bind(this, &RuleExampleView::_lay_out);
    _play_button.pressed.connect(this, &RuleExampleView::press_play);
    _reset_button.pressed.connect(this, &RuleExampleView::press_reset);
    _next_button.pressed.connect(this, &RuleExampleView::press_next);
    _words.resized.connect(this, &RuleExampleView::_keep_room_for_words);
    // Without this, a hidden example would go on playing unseen.
    shown_changed.connect(this, [this] {
        if (!is_shown())
            stop();
    });
}

void RuleExampleView::_lay_out()
{
    // On a low screen, the text is beside the board. Below it, they wouldn't be visible together.
    const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
    _stage.set_direction(is_low ? Box::ROW : Box::COLUMN);
    // Beside the words, the board's negative margin eats into the gap, so the gap is widened by
    // the same amount: with a margin of 12, a gap of 22 leaves 10.
    _stage.set_gap(is_low ? 10 + _margin() : 10);
    // A wider board is also higher, so it gets less width on very low screens.
    _board.above<Margin>()->set_horizontal(Align::FILL, interface().size().y < 340 ? 2 : 3);
    _play_button.override_theme("text_size", Responsive::is_narrow() ? 13.f : 18.f);
    if (_is_playing)
        _stay_in_sight();
}

/// Waits for the new layout, for example after the phone was turned.
Task<> RuleExampleView::_stay_in_sight()
{
    co_await interface().laid_out;
    bring_into_sight(_stage);
}

/// Reserves room for the longest text, so that the buttons below don't move with each step.
void RuleExampleView::_keep_room_for_words()
{
    float height = 0;
    // The old reservation goes first, so that a wider view can end up with a smaller one.
    _words.set_minimum_size({});
    for (const RulebookFrame& frame : _board.frames()) {
        _show_words(frame);
        height = std::max(height, _words.height_for(_words.size().x));
    }
    // Measuring put each frame's texts into the real labels, so the present frame's must be put
    // back.
    _show_words(_frame());
    _words.set_minimum_size({0, height});
}

void RuleExampleView::_show_words(const RulebookFrame& frame)
{
    _caption.set_text(frame.caption);
    _conclusion.set_text(frame.conclusion);
    _conclusion.set_visible(!frame.conclusion.empty());
}

// Grows with the caption between two limits. 50 characters give 1.2 + 50 * 0.032 = 2.8 seconds, up
// to 18 give the minimum of 1.8, and from 119 on it stays at 5.
double RuleExampleView::reading_seconds(const std::string& caption)
{
    constexpr double READ_BASE = 1.2, READ_PER_CHAR = 0.032, READ_MIN = 1.8, READ_MAX = 5;
    return std::clamp(READ_BASE + READ_PER_CHAR * text_length(caption), READ_MIN, READ_MAX);
}

// ---------------------------------------------------------------------------------------------------------------------

double RuleExampleView::_show_frame(int index, bool animate)
{
    constexpr double SLOW_MOTION = 2.5; // slow enough to count the cells aloud
    // The board goes first because _frame() and _refresh() both read its index.
    const double length = _board.show_frame(index, animate, _is_slow ? SLOW_MOTION : 1);
    _show_words(_frame());
    _refresh();
    return length;
}

void RuleExampleView::_refresh()
{
    const bool is_over = _is_over();
    // Frame 0 is the starting position and not counted as a step: five frames give "Situation",
    // then 1 / 4 to 4 / 4.
    _step.set_text(current_index() == 0 ? "Situation" : tr("Étape %d / %d", current_index(), frame_count() - 1));
    IconCatalog::decorate_button(_play_button,
        is_over           ? "Rejouer"
            : _is_playing ? "Lecture…"
                          : "Voir l'exemple",
        is_over ? "refresh" : "");
    _slow_sign.set_visible(_is_slow);
    _play_button.set_disabled(_is_playing);
    _next_button.set_disabled(is_over);
    // On frame 0 there is nothing to go back to, but during play the button still serves to stop.
    _reset_button.set_disabled(current_index() == 0 && !_is_playing);
}

// Goes on from the present frame, or from frame 0 in slow motion if the example is over. Slow
// motion then lasts until press_reset().
void RuleExampleView::press_play()
{
    if (_is_over()) {
        _is_slow = true;
        _show_frame(0, false);
    }
    _autoplay();
}

Task<> RuleExampleView::_autoplay()
{
    const auto run = _runs.begin();
    _is_playing = true;
    _refresh();
    bring_into_sight(_stage);
    // Only the starting position needs reading time before the first move. Further on, play
    // continues at once.
    if (current_index() == 0)
        co_await seconds(reading_seconds(_frame().caption));
    while (run.is_current() && !_is_over()) {
        const double movement = _show_frame(current_index() + 1, true);
        // The last frame has no wait, so the button offers a replay as soon as the last move
        // begins.
        if (!_is_over())
            co_await seconds(movement + reading_seconds(_frame().caption));
    }
    // A run that was ended from outside must not call stop(), which would also end a newer run.
    if (run.is_current())
        stop();
}

void RuleExampleView::stop()
{
    _runs.end_all();
    _is_playing = false;
    _refresh();
}

// Needs a following frame, as the index isn't checked here. _refresh() disables the button on the
// last one.
void RuleExampleView::press_next()
{
    stop();
    _show_frame(current_index() + 1, true);
    bring_into_sight(_stage);
}

void RuleExampleView::press_reset()
{
    stop();
    _is_slow = false;
    _show_frame(0, false);
}
