/*
 * Ties the match's events to the player chips, the lower bar, the dock for a shared table and the
 * camera's insets. The constructor builds a hidden display; `setup` then supplies the managers,
 * subscribes to events, fills in the current state and fades it in. `_shown_seat` is the seat
 * presented to the players, which can lag behind the turn manager's active player. There is one
 * row of dice, which `_share_table` moves between the lower bar and the dock.
 */
#include "game/table/hud/player_hud.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/line_watch.h"
#include "game/ludo/match/match_people.h"
#include "game/ludo/rules/player_palette.h"
#include "game/ludo/rules/rule_engine.h"
#include "game/table/board/board_manager.h"
#include "game/table/feedback/game_toast_layer.h"
#include "game/table/hud/rail/wardrobe.h"
#include "game/table/hud/turn/turn_prompt.h"

PlayerHUD::PlayerHUD()
{
    set_name("PlayerHUD");
    place(anchors::FULL);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _chips[std::size_t(seat)] = &_chip_row.add<PlayerChip>(seat);
    for (PlayerChip* chip : _chips)
        chip->pressed.connect(this, [this, seat = chip->player_id()] { _press_chip(seat); });
    _begin_layout();
    _lower_bar.tray.pool_view = _pool_view;
    _dock.pool_view = _pool_view;
    ButtonJuice::attach(*this);
    hide();
    // The insets get functions rather than rectangles, because the answers change with the layout:
    // `LowerBar::side`, for example, is empty except in landscape on the smallest phones.
    _insets.obstacles = [this] { return _covered(); };
    _insets.taken_side = [this] { return _lower_bar.side(); };
    _insets.beside = [this] { return _beside_board(); };
    _insets.text = [this] { return _lower_bar.prompt(); };
}

// Needs a parent, which is searched for the toast layer. Without that layer, the hints are simply
// left out.
void PlayerHUD::setup(TurnManager& turn_manager, BoardManager& board_manager, CameraRig* camera)
{
    _turn_manager = &turn_manager;
    _haste.player_waits.connect(this, [this] {
        if (auto* toasts = parent()->find<GameToastLayer>("GameToastLayer"))
            toasts->tell("Touche le plateau pour accélérer", "ic_touch");
    });
    if (auto* toasts = parent()->find<GameToastLayer>("GameToastLayer"))
        toasts->leave_free({_your_turn.banner(), _dock});
    _pool_view.turn_manager = &turn_manager;
    _board_manager = board_manager;
    if (board_manager.has_arena())
        _lower_bar.shade_text();
    _follow_events();

    for (PlayerChip* chip : _chips) {
        chip->set_visible(board_manager.active_players.contains(chip->player_id()));
        chip->refresh();
    }
    _show_active(turn_manager.active_player());
    refresh_scores();
    _refresh_chips();
    if (service<GameSetup>().spectating)
        _spectators.watch();
    _appear();

    // Without a camera the display still works, but the dice stay in the lower bar and no insets
    // are kept.
    if (!camera)
        return;
    if (SeatAnchorLayer::applies_to_current_match())
        _set_up_seats(*camera);
    interface().lay_out(); // the dice may be elsewhere now
    _insets.keeps_bands = [this] { return _seats.is_enabled(); };
    _insets.follow(*camera);
}

void PlayerHUD::_follow_events()
{
    auto& events = service<GameEvents>();
    events.turn_ended.connect(this, &PlayerHUD::_follow_turn);
    events.turn_state_changed.connect(this, &PlayerHUD::_follow_turn);
    events.presentation_busy_changed.connect(this, &PlayerHUD::_follow_turn);
    // A throw names its own seat, so that seat is shown even if `_follow_turn` is still holding
    // back the change.
    events.dice_outcome.connect(this, [this](int seat) {
        if (seat != _shown_seat)
            _show_active(seat);
    });
    events.dice_pool_changed.connect(this, &PlayerHUD::_refresh_helper_text);
    events.active_pawn_changed.connect(this, &PlayerHUD::_refresh_helper_text);
    events.turn_validation_changed.connect(this, &PlayerHUD::_fit_dice);
    events.net_line_waiting.connect(this, &PlayerHUD::_refresh_helper_text);
    events.net_player_away.connect(this, &PlayerHUD::_refresh_helper_text);
    service<TurnManager>().motion_started().connect(this, &PlayerHUD::_refresh_helper_text);
    events.move_undone.connect(this, &PlayerHUD::refresh_scores);
    events.pawn_finished.connect(this, [this](const ShownPawn& pawn) { _refresh_score(pawn.player); });
    events.seat_handed_to_ai.connect(this, &PlayerHUD::_refresh_chips);
    events.seat_handed_to_ai.connect(this, &PlayerHUD::_fit_chips);
    events.seat_reclaimed_from_ai.connect(this, &PlayerHUD::_refresh_chips);
    events.seat_reclaimed_from_ai.connect(this, &PlayerHUD::_fit_chips);
    // The player's number is used as an index into the chips, so it has to be checked first.
    events.capture_impact.connect(this, [this](const ShownPawn& captured) {
        if (BoardConfig::is_seat(captured.player))
            _chips[std::size_t(captured.player)]->hit();
    });
}

/// Lays everything out at once, because the camera needs to know how much room is left.
void PlayerHUD::_appear()
{
    constexpr double FADE = 0.25;
    show();
    _fit_chips();
    interface().lay_out();
    set_opacity(0);
    tween(*this).opacity(1).over(Motion::dur(FADE));
}

void PlayerHUD::_set_up_seats(CameraRig& camera)
{
    _seats.follow_active(_dock);
    _dock.place_changed.connect(this, [this] { _seats.reposition(_dock); });
    // `_share_table` uses this bar without a null check, so it must exist before
    // `availability_changed` is connected. It starts suppressed because the lower bar's own
    // buttons are in use until the table is shared.
    _seat_validation_bar = &add_part<TurnValidationBar>(_seats, "SeatValidationBar");
    _seat_validation_bar->set_suppressed(true);
    _seats.follow_active(*_seat_validation_bar);
    _seats.rest_rect = [this](const Control& control) { return _place_kept_for(control); };
    _seats.availability_changed.connect(this, &PlayerHUD::_share_table);
    _seats.seat_changed.connect(this, &PlayerHUD::_follow_side);
    _seats.anchors_changed.connect(this, &PlayerHUD::_follow_side); // on a rotated screen, the seats have other sides
    // Comes after the connections, so that changes announced during this call are already
    // followed.
    _seats.setup(*_turn_manager, *_board_manager, camera,
        {&_top_row, &_chip_row, &_lower_bar.turn_info, &_lower_bar.text_line, &_rail.column, &_rail.online_column});
}

void PlayerHUD::_follow_side()
{
    // Without a shared table or an active anchor, the turn counts as being at the bottom. A seat
    // on the left moves the text to the left and makes the rail leave that side free; any other
    // seat puts the text back on the right.
    const SeatAnchor* anchor = _seats.is_available() ? _seats.active_anchor() : nullptr;
    const SeatSide side = anchor ? anchor->side : SeatSide::BOTTOM;
    _lower_bar.set_side(side == SeatSide::LEFT);
    _rail.leave_free(side);
}

/// Moves the dice and the confirmation buttons to the shared table, or back into the lower bar.
void PlayerHUD::_share_table(bool is_shared)
{
    // The two bars get opposite values, so the turn can't be confirmed in two places at once.
    _lower_bar.validation_bar.set_suppressed(is_shared);
    _seat_validation_bar->set_suppressed(!is_shared);
    DiceTray& home = is_shared ? static_cast<DiceTray&>(_dock) : _lower_bar.tray;
    // The row has to change its home before `align`, which arranges the lower bar according to
    // whether the dice are in it.
    home.adopt_row(_lower_bar.dice_row);
    _lower_bar.align();
    _fit_dice();
    if (is_shared) // the text has moved to where the dice were
        _seats.relayout_soon();
}

void PlayerHUD::hide_turn_chrome()
{
    _lower_bar.hide();
    // Hidden separately, because `fold_turn_info` may have moved it into an upper bar, where
    // hiding the lower bar doesn't reach it.
    _lower_bar.turn_info.hide();
    _penalties.hide();
    _dock.hide();
    _rail.leave_out_history();
    _rail.auto_hide.reveal(); // starts its countdown, since `game_started` is only emitted if there are turns
    for (PlayerChip* chip : _chips)
        chip->set_active(false);
    _insets.start_again();
}

// The turn ------------------------------------------------------------------------------------------------------------

/// The match may be ahead of the board. The next seat is only shown once everyone can see that it is its turn.
void PlayerHUD::_follow_turn()
{
    // If seat 0 is shown and seat 1 becomes active during a presentation, seat 0 stays. The call
    // from `presentation_busy_changed` switches to seat 1 once the presentation is over. The
    // helper text is refreshed in either case.
    if (!_turn_manager->is_presenting() && _shown_seat != _turn_manager->active_player())
        _show_active(_turn_manager->active_player());
    _refresh_helper_text();
}

void PlayerHUD::_show_active(int seat)
{
    // Chips, label and tray change together here, so set `_shown_seat` through this method to keep
    // them in agreement.
    const auto& palette = PlayerPalette::shared();
    _shown_seat = seat;
    for (PlayerChip* chip : _chips)
        chip->set_active(chip->player_id() == seat);
    _lower_bar.turn_label.set_text(tr("Au tour de %s", palette.player_name(seat)));
    _lower_bar.turn_label.override_theme("text", palette.light(seat));
    _lower_bar.tray.set_seat(seat);
}

void PlayerHUD::language_change()
{
    // The turn label holds a finished sentence with the player's name in it, so it must be
    // composed again in the new language.
    if (BoardConfig::is_seat(_shown_seat))
        _show_active(_shown_seat);
}

void PlayerHUD::stand_by_dice(Control& bag, Control& way_out)
{
    _lower_bar.add_bag(bag, way_out);
    _seats.avoid(bag, true);
    resize();
}

void PlayerHUD::hang_below_chip(int seat, std::unique_ptr<Control> control)
{
    // These two lines need the control, so they come before `std::move`, which leaves the pointer
    // null. Whenever the control appears or disappears later, the display is laid out again.
    _seats.avoid(*control);
    control->shown_changed.connect(this, &PlayerHUD::resize);
    chip(seat).hang(std::move(control));
    resize();
}

void PlayerHUD::set_helper_override(std::string text)
{
    // An empty text ends the override and brings back the ordinary prompt.
    _helper_override = std::move(text);
    _refresh_helper_text();
}

void PlayerHUD::_refresh_helper_text()
{
    // An override can be set before `setup`. It is kept, and appears when `setup` refreshes the
    // scores.
    if (!_turn_manager)
        return;
    // The first reason that applies wins: a waiting line, then an absent player, then the
    // override, then the turn's prompt. An override is therefore covered while the shown player is
    // away, and returns on the next refresh after that.
    const bool is_awaited = BoardConfig::is_seat(_shown_seat) && chip(_shown_seat).is_away();
    _lower_bar.set_helper(LineWatch::is_waiting() ? "Reconnexion…"
            : is_awaited                          ? "Se reconnecte…"
            : _helper_override.empty()            ? std::string(turn_prompt(*_turn_manager, _shown_seat))
                                                  : _helper_override);
}

// Seats ---------------------------------------------------------------------------------------------------------------

namespace {
enum class ChipAction { NONE, RECLAIM, WARDROBE, CARD };
}

// Decides both whether a chip can be pressed and what the press does, so the two follow the same
// rules. Reclaiming a seat comes before the wardrobe, and the wardrobe before a remote player's
// card. The wardrobe and the people are optional services; without them, their actions don't
// occur.
static ChipAction _action_of(int seat)
{
    const auto* wardrobe = find_service<Wardrobe>();
    if (service<TurnManager>().can_reclaim_seat(seat))
        return ChipAction::RECLAIM;
    if (wardrobe && wardrobe->seat() == seat)
        return ChipAction::WARDROBE;
    const auto* people = service<GameSetup>().is_remote(seat) ? find_service<MatchPeople>() : nullptr;
    return people && people->has_cards() ? ChipAction::CARD : ChipAction::NONE;
}

/// Only plates that lead somewhere can be pressed.
void PlayerHUD::_refresh_chips()
{
    for (PlayerChip* chip : _chips)
        chip->set_disabled(_action_of(chip->player_id()) == ChipAction::NONE);
}

void PlayerHUD::_press_chip(int seat)
{
    // Asks again instead of remembering the answer from `_refresh_chips`, since the seat's state
    // may have changed since then.
    switch (_action_of(seat)) {
    case ChipAction::RECLAIM:
        return reclaim_requested.emit(seat);
    case ChipAction::WARDROBE:
        return _rail.open_wardrobe();
    case ChipAction::CARD:
        // The service is certain to exist here, because `CARD` is only returned after it was
        // found.
        return service<MatchPeople>().open_card(seat);
    case ChipAction::NONE:
        return;
    }
}

// Scores --------------------------------------------------------------------------------------------------------------

void PlayerHUD::refresh_scores()
{
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _refresh_score(seat);
    _refresh_helper_text();
}

void PlayerHUD::_refresh_score(int seat)
{
    // Counts the finished pawns on the board anew instead of adding one, so the same method serves
    // after an undone move: a seat that falls from two finished pawns to one shows 1 again. Before
    // `setup` there is no board, and nothing is changed.
    if (_board_manager && BoardConfig::is_seat(seat))
        _chips[std::size_t(seat)]->set_score(
            RuleEngine::count_finished_pawns(seat, _board_manager->all_pawns), BoardConfig::PAWNS_PER_PLAYER);
}
