/*
 * Shows the undo and validate buttons according to the last ValidationView that arrived. Game
 * events, set_suppressed, set_apart and the first seat anchor store their value and then run
 * _refresh, which works out from the stored fields what is visible and enabled. A press only sends
 * a request through GameEvents, so the bar stays as it is until a new view comes back.
 */
#include "game/table/hud/turn/turn_validation_bar.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"

// Members are initialized in the order of the header: the row first, because the others are added
// to it, then undo, spacer and validate, which is also their order in the row.
TurnValidationBar::TurnValidationBar()
    : _bar(add_part<Row>(*this, "Bar", GAP)),
      _undo(add_part<IconButton>(_bar, "UndoButton", "undo", "CtaSecondary")),
      _between(_bar.add<Control>()),
      _validate(add_part<IconButton>(_bar, "ValidateButton", "check", "CtaPrimary"))
{
    for (Control* empty : std::initializer_list<Control*>{this, &_bar, &_between})
        empty->set_pointer_mode(PointerMode::IGNORE);
    for (Button* button : {&_undo, &_validate}) {
        button->set_minimum_size({WIDTH, HEIGHT});
        button->set_vertical(Align::CENTER);
    }
    _undo.set_tooltip("Annuler le dernier coup");
    _validate.set_tooltip("Valider le tour");
    _undo.pressed.connect(this, [] { service<GameEvents>().undo_requested.emit(); });
    _validate.pressed.connect(this, [] { service<GameEvents>().validation_requested.emit(); });
    // Gives the spacer its size and runs _refresh once, so that the buttons match the default view
    // before any event arrives.
    set_apart(false);
}

bool TurnValidationBar::stands_beside_dice(const SeatAnchor& anchor)
{
    // A column counts as thin below 68 + 8 + 176 = 252 units, a row below 64 + 80 = 144.
    constexpr float GOOD_TRAY = 80, FOUR_DICE = 176;
    return anchor.is_column() ? anchor.zone.size.x < WIDTH + GAP + FOUR_DICE
                              : anchor.local_limits().y < RESERVED_CROSS + GOOD_TRAY;
}

void TurnValidationBar::apply_seat_anchor(const SeatAnchor& anchor)
{
    _is_beside_dice = stands_beside_dice(anchor);
    // Only the first anchor needs a refresh, because _refresh reads _follows_seat but not
    // _is_beside_dice.
    if (!std::exchange(_follows_seat, true))
        _refresh();
}

float TurnValidationBar::distance_from_yard(const SeatAnchor& anchor) const
{
    constexpr float CLEAR_OF_DICE = 136; // dice of any size
    if (!stands_beside_dice(anchor))
        return 0;
    return anchor.is_column() ? CLEAR_OF_DICE : AT_OTHER_END;
}

void TurnValidationBar::ready()
{
    auto& events = service<GameEvents>();
    events.turn_validation_changed.connect(this, [this](int, const ValidationView& view) { apply_view(view); });
    events.game_over.connect(this, [this] { apply_view({}); });
}

void TurnValidationBar::arrange()
{
    put(_bar, {{}, size()});
}

void TurnValidationBar::apply_view(const ValidationView& view)
{
    _view = view;
    _refresh();
}

void TurnValidationBar::set_suppressed(bool suppressed)
{
    _is_suppressed = suppressed;
    _refresh();
}

void TurnValidationBar::set_apart(bool apart)
{
    _is_apart = apart;
    _between.set_horizontal(Align::FILL, apart ? 1 : 0);
    _between.set_minimum_size({apart ? 0 : WIDTH, 0});
    _refresh();
}

void TurnValidationBar::_refresh()
{
    _undo.set_visible(_view.undo_depth > 0);
    _undo.set_disabled(!_view.can_undo);
    _validate.set_visible(_view.awaiting);
    _validate.set_disabled(!_view.can_validate);
    // Keeps the room of the button that is hidden, which would otherwise appear where the other one has just been.
    // Beside the board, the dice need that room.
    _between.set_visible(_is_apart || (!_view.awaiting && !_follows_seat));
    const bool is_shown = !_is_suppressed && _view.active && (_view.undo_depth > 0 || _view.awaiting);
    _bar.set_visible(is_shown);
    const bool is_validatable = is_shown && _view.awaiting && _view.can_validate;
    // Starts only when validation becomes possible, since starting at each refresh would begin the
    // animation anew. While the view still waits but can't be validated, neither branch runs.
    if (is_validatable && !_was_validatable)
        _ask_for_press();
    else if (!is_shown || !_view.awaiting)
        _stop_asking();
    _was_validatable = is_validatable;
}

/// Makes the button jump forward, then breathe a few times and rest, so that a waiting match costs nothing.
void TurnValidationBar::_ask_for_press()
{
    constexpr int TIMES = 5;
    // Ends an earlier run first, so that two tweens don't compete for the scale and reduced motion
    // leaves it at 1.
    _stop_asking();
    if (Motion::reduced())
        return;
    _validate.set_scale(0.82f);
    _asking = tween(_validate)
                  .scale(1.08f)
                  .over(Motion::dur(0.2))
                  .curve(BACK_OUT)
                  .then()
                  .scale(1)
                  .over(0.12)
                  .then()
                  .scale(1.05f)
                  .over(0.7)
                  .curve(SINE_IN_OUT)
                  .then()
                  .scale(1)
                  .over(0.7)
                  .curve(SINE_IN_OUT)
                  .loops(TIMES);
}

void TurnValidationBar::_stop_asking()
{
    // Killed before the reset, or the tween could overwrite the scale.
    _asking.kill();
    _validate.set_scale(1);
}
