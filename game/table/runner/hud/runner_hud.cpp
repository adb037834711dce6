/*
 * Connects the race with the widgets around the board. Changes of the race or the choice lead to
 * _refresh(), which reads the controller anew and sets dice, standings, medals and hint from it,
 * while process() handles what depends on the clock. Input goes the other way: taps on dice go to
 * the choice, drags go to the mine hand, and a refused action comes back as a toast. The HUD also
 * reaches outside itself, with medals on the player chips and a time scale for the whole tree, so
 * leave() has to undo both.
 */
#include "game/table/runner/hud/runner_hud.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/effects/celebration_fx.h"
#include "game/interface/widgets/effects/screen_flash.h"
#include "game/interface/widgets/effects/shockwave_ring.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/line_watch.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/hud/player_hud.h"
#include "game/table/runner/hud/runner_colors.h"
#include "game/table/runner/hud/runner_medal.h"
#include "game/table/runner/hud/runner_words.h"

using namespace runner_colors;

RunnerHud::RunnerHud(RunnerController& controller, PawnController& pawns, RunnerBoardView& board_view,
    PlayerHUD& player_hud, CameraRig& camera_rig)
    : _race(controller),
      _pawns(pawns),
      _player_hud(player_hud),
      _camera(camera_rig),
      _choice(add<RunnerChoice>(controller, pawns, board_view)),
      _feed(add<MatchFeed>(FEED_SECONDS)),
      _console(add<RunnerConsole>()),
      _hint_place(add<Column>()),
      _hint(_hint_place.add<RunnerHint>()),
      _result(add_part<Button>(_hint_place, "ResultButton", "Voir le résultat", "CtaSecondary")),
      _mine_hand(add<RunnerMineHand>(controller, board_view)),
      _flash(add<ScreenFlash>()),
      _shockwave(add<ShockwaveRing>()),
      _confetti(add<CelebrationFx>())
{
    set_name("RunnerHud");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    _hint_place.set_pointer_mode(PointerMode::IGNORE);
    // Packing at the end keeps the hint and the result button directly above the console, however
    // many lines the hint has.
    _hint_place.set_packing(Align::END);
    _shockwave.set_size(Vec2(4));
    _result.hide();
}

void RunnerHud::ready()
{
    // Each press has two listeners: the mine hand follows it as a possible drag, and _tap_die()
    // treats it as a tap.
    for (RunnerDieTile* tile : _console.tiles) {
        tile->pressed_at.connect(&_mine_hand, &RunnerMineHand::press);
        tile->press_moved.connect(&_mine_hand, &RunnerMineHand::move);
        tile->press_ended.connect(&_mine_hand, &RunnerMineHand::release);
        tile->tapped.connect(this, &RunnerHud::_tap_die);
    }
    _choice.changed.connect(this, &RunnerHud::_refresh);
    _choice.pawn_refused.connect(this, &RunnerHud::_explain_pawn);
    _choice.played.connect(this, &RunnerHud::_buzz);
    // Runs when a drag starts and when it ends. Both clear the choice, but only the start plays
    // the sound and removes the toast.
    _mine_hand.carrying_changed.connect(this, [this] {
        if (is_mine_dragging()) {
            Sounds::play_ui_toggle(true);
            _hint.end_toast();
        }
        _choice.clear();
    });
    _mine_hand.no_room.connect(this, [this] { _hint.toast(tr("Plus aucune case libre pour une mine"), REFUSAL); });
    _mine_hand.dropped.connect(this, &RunnerHud::_lay_mine);
    // Goes through the deferred refresh, so several changes in a row cost only one.
    _race.state_changed.connect(this, &RunnerHud::_refresh_soon);
    service<GameEvents>().net_line_waiting.connect(this, &RunnerHud::_guide);
    _result.pressed.connect(&_race, &RunnerController::skip_to_end);
    _follow_cycles();
    _follow_pawns();
    // If the race has ended by the time the celebration is over, this sets the normal pace.
    _celebrating.timeout.connect(this, [this] { _speed_up(!_race.is_over()); });
    // Hiding also switches off later refreshes, as _refresh() returns when the HUD is invisible.
    // The medals are children of the player chips, so hiding the HUD doesn't hide them.
    service<GameEvents>().game_over.connect(this, [this] {
        hide();
        _remove_medals();
    });
    _player_hud.extra_view_inset_obstacles.push_back(_console);
    _player_hud.resized.connect(this, &RunnerHud::_lay_out);
    Responsive::bind(this, &RunnerHud::_lay_out);
    set_process(true);
    // The first refresh comes after the connections, so that signals it causes are already heard.
    _refresh();
}

void RunnerHud::leave()
{
    // The time scale belongs to the tree and would stay fast after the HUD is gone.
    _speed_up(false);
    _remove_medals();
}

void RunnerHud::_remove_medals()
{
    // The map is emptied before the medals are freed. A medal that has already gone with its chip
    // leaves an empty weak reference and is skipped.
    for (const auto& [seat, medal] : std::exchange(_medals, {}))
        if (medal)
            medal->queue_free();
}

void RunnerHud::_buzz()
{
    if (auto* device = find_service<Device>())
        device->vibrate(18);
}

// Layout --------------------------------------------------------------------------------------------------------------

void RunnerHud::_lay_out()
{
    constexpr float EDGE = 14, GAP = 10, HINT_HEIGHT = 62, SIDE = 8;
    if (!is_in_tree() || size().x <= 0)
        return;
    const Sides insets = Responsive::safe_insets();
    // A screen of 1200 by 1000 gets a column, one of 1050 by 1000 still a row.
    const bool is_column = size().x > 1.1f * size().y;
    float top = 60;
    // Moves the top edge below the lowest player chip, but never above 60.
    for (const int seat : _race.board_manager->active_players)
        top = std::max(top, _player_hud.chip_global_rect(seat).end().y + GAP);

    const float die = _player_hud.dice_die_size();
    const float height = size().y - top - insets.bottom - EDGE - GAP - HINT_HEIGHT;
    const float width = size().x - insets.left - insets.right - 2 * SIDE;
    constexpr float SHARE_OF_WIDTH = 1 / 16.f; // larger dice would need the board's room on almost square screens
    // With a width of 960, a die in the column is at most 60 wide.
    const float largest_die = std::min(die, SHARE_OF_WIDTH * width);
    // The clamp comes last, so dice don't shrink below LEAST_UNIT even when the room would ask for
    // less.
    const float unit = is_column ? std::clamp(std::min(largest_die, RunnerConsole::unit_in(height, true)),
                                       RunnerConsole::LEAST_UNIT, RunnerConsole::LARGEST_COLUMN_UNIT)
                                 : std::clamp(std::min(0.92f * die, RunnerConsole::unit_in(width, false)),
                                       RunnerConsole::LEAST_UNIT, RunnerConsole::LARGEST_UNIT);
    // The console must be formed first, because the offsets below and the room for the hint depend
    // on the size it returns.
    const Vec2 console = _console.set_form(std::floor(unit), is_column);
    const float right = -insets.right - EDGE, bottom = -insets.bottom - EDGE;
    if (is_column)
        _console.place(anchors::BOTTOM_RIGHT, {right - console.x, bottom - console.y, right, bottom});
    else
        _console.place(anchors::BOTTOM, {-console.x / 2, bottom - console.y, console.x / 2, bottom});

    const float above_console = bottom - console.y - GAP;
    const float beside = std::max(console.x + 30, 210.f); ///< largest width of what is beside the board
    // On almost square screens, a wider hint would cover cells.
    const float longest_line = !is_column ? width : Responsive::is_squarish() ? console.x + EDGE : beside;
    // A unit of 80 gives letters of 19. The limits keep them between 14 and 22.
    _hint.set_form(std::floor(std::clamp(0.24f * unit, 14.f, 22.f)), longest_line);
    for (Control* line : {static_cast<Control*>(&_hint), static_cast<Control*>(&_result)})
        line->set_horizontal(is_column ? Align::END : Align::CENTER);
    _feed.set_side(is_column ? Align::START : Align::CENTER);
    if (is_column) {
        // The hint is beside the player chips, so it can use all the room above the console.
        _hint_place.place(anchors::RIGHT_WIDE, {right - beside, insets.top + EDGE, right, above_console});
        _feed.place(anchors::TOP_LEFT, {insets.left + SIDE, top, insets.left + SIDE + beside, top});
    } else {
        _hint_place.place(anchors::FULL, {insets.left + SIDE, top, -insets.right - SIDE, above_console});
        _feed.place(anchors::TOP_WIDE, {insets.left + SIDE, top, -insets.right - SIDE, top});
    }
}

// Display -------------------------------------------------------------------------------------------------------------

void RunnerHud::_refresh_soon()
{
    // The key "refresh" merges requests that come before the deferred call has run.
    tree().defer_once(*this, "refresh", [this] { _refresh(); });
}

void RunnerHud::_refresh()
{
    if (!is_visible()) // the match has ended
        return;
    // The choice has to catch up with the race first, since the dice and the hint are derived from
    // it.
    _choice.follow();
    // Without a local seat the number is negative, and the console then uses seat 0.
    _console.set_seat(std::max(_race.local_seat, 0));
    _show_dice();
    _show_race();
    _guide();
    _warn_of_wave();
}

// The order of the tests matters. A die that the session lists as used is USED even if the player
// no longer races, and one that only the controller counts as used is PENDING. Selection is
// checked after both, so a spent die can't look selected.
RunnerDieTile::State RunnerHud::_state_of(int die) const
{
    const bool is_spent = _race.local_seat >= 0 && _race.session.used_by(_race.local_seat).contains(die);
    if (is_spent)
        return RunnerDieTile::USED;
    const bool takes_part = !_race.spectating && _race.session.is_active(_race.local_seat);
    if (_race.is_die_used(die) || !takes_part)
        return RunnerDieTile::PENDING;
    if (die == _choice.die())
        return RunnerDieTile::SELECTED;
    // A die that no pawn can use is still READY if it can be laid as a mine.
    const bool is_useful = _race.can_place_mine(die) || (_race.can_act() && !_race.legal_moves_for(die).empty());
    return is_useful ? RunnerDieTile::READY : RunnerDieTile::BLOCKED;
}

void RunnerHud::_show_dice()
{
    const bool is_open = _race.phase() == RunnerSession::PHASE_OPEN;
    // Outside the open phase the list is empty, which turns each tile into a GHOST.
    const DieValues dice = is_open ? _race.dice() : DieValues();
    // Needs a local seat as well as five dice, so a spectator's console keeps the standing.
    _console.show_extra_die(dice.size() >= RunnerConsole::TILE_COUNT && _race.local_seat >= 0);
    for (RunnerDieTile* tile : _console.tiles)
        if (tile->index < dice.size())
            tile->set_state(_state_of(tile->index), dice[tile->index]);
        else
            tile->set_state(RunnerDieTile::GHOST, 0);
    for (RunnerDieTile* tile : _console.tiles)
        tile->set_carried(tile->index == _mine_hand.carried_die());
}

/// The current place of a racer who hasn't arrived yet, by the distances of all.
static int _live_place(const std::vector<RunnerController::Row>& rows, const RunnerController::Row& own)
{
    // Counts the racers ahead: those who have arrived, and those still racing who are farther by
    // more than EQUAL. With distances 30, 20 and 20, both racers at 20 are in place 2. Racers who
    // left without a rank don't count.
    constexpr double EQUAL = 0.0001;
    return 1 + int(std::ranges::count_if(rows, [&](const RunnerController::Row& row) {
        return row.seat != own.seat && (row.rank > 0 || (!row.departed && row.distance > own.distance + EQUAL));
    }));
}

void RunnerHud::_show_race()
{
    const auto rows = _race.leaderboard();
    _console.strip.local_seat = _race.local_seat;
    _console.strip.set_rows(rows);
    const auto own = std::ranges::find(rows, _race.local_seat, &RunnerController::Row::seat);
    // A spectator has no row, so the standing is left as it is.
    if (own != rows.end())
        _console.standing.set_figures({.place = own->rank > 0 ? own->rank : _live_place(rows, *own),
            .racers = int(rows.size()),
            .finished = own->finished,
            .has_arrived = own->rank > 0});
    for (const auto& row : rows)
        if (row.rank > 0 || row.departed)
            _show_medal(row);
}

void RunnerHud::_show_medal(const RunnerController::Row& row)
{
    // The lookup adds an empty entry for a new seat. The medal is created on the first call, and
    // later calls only update its place.
    Weak<RunnerMedal>& medal = _medals[row.seat];
    if (!medal)
        medal = _player_hud.chip(row.seat).add<RunnerMedal>();
    medal->set_place(row.rank);
}

/// Pauses a race against the computer while a menu or a dialog covers the player's dice.
void RunnerHud::_hold_race()
{
    // Looks up what lies at the middle of the console. The console itself, its children or nothing
    // at all let the race go on, and any other control there holds it.
    const Control* touched = interface().control_at(_console.center());
    _race.hold(touched && touched != &_console && !_console.is_ancestor_of(*touched));
}

/// Speeds up the race after the player has arrived, as only computers are left.
void RunnerHud::_speed_up(bool is_fast)
{
    constexpr double PACE = 4;
    // The time scale is written only when the pace changes, but the button is updated on each call
    // because can_skip_to_end() may have changed.
    if (std::exchange(_is_fast, is_fast) != is_fast)
        tree().time_scale = is_fast ? PACE : 1;
    _result.set_visible(is_fast && _race.can_skip_to_end());
}

void RunnerHud::process(double)
{
    _hold_race();
    RunnerTimerRing& ring = _console.ring;
    const RunnerConfig& config = _race.session.config;
    if (_race.is_over()) {
        ring.show_idle("FIN");
        // The end is final, so this is the last frame that is processed. The line below the
        // branches still runs and updates the urgency.
        set_process(false);
    } else if (LineWatch::is_waiting()) {
        ring.show_idle("…");
    } else if (_race.phase() == RunnerSession::PHASE_OPEN) {
        ring.show_running(_race.remaining_ms(), _race.cycle_duration_ms());
        // Drops a choice that came too late. The test for a chosen die or pawn avoids clearing
        // again on each frame until the phase changes.
        if (_race.remaining_ms() <= 0 && (_choice.die() >= 0 || _choice.pawn() >= 0))
            _choice.clear();
    } else {
        const std::int64_t next = _race.next_cycle_in_ms();
        // Before the first cycle there is no configured length for the wait, so the longest value
        // seen serves as the whole. If the first reading is 3000 and the current one 2000, the
        // ring shows 2000 of 3000.
        _longest_wait = std::max(_longest_wait, next);
        ring.show_waiting(
            next, _race.session.cycle > 0 ? config.between_cycles_ms : _longest_wait, next > 0 ? "" : "GO");
    }
    _console.set_urgent(ring.is_urgent());
}

void RunnerHud::_guide()
{
    _hint.tell(LineWatch::is_waiting() ? tr(LineWatch::TEXT)
                                       : status_text(_race, _choice, is_mine_dragging(), _console.ring.is_urgent()));
}

/// Warns only once, when a wave first threatens one of the player's pawns.
void RunnerHud::_warn_of_wave()
{
    const int wave = _race.wave_of(_race.local_seat);
    // Nothing is recorded here, so a warning held back by a loss toast gets another chance at the
    // next refresh.
    if (_has_warned_of_wave || wave < 0 || !_race.can_act() || _hint.is_telling_loss())
        return;
    // With the wave at 10 and a speed of 3, pawns at 11, 12 and 13 are threatened. A pawn at 10 or
    // less is behind the front and one at 14 is out of reach for now.
    _has_warned_of_wave = std::ranges::any_of(_race.board_manager->all_pawns, [&](const Pawn& pawn) {
        return pawn.player == _race.local_seat && pawn.state == PawnState::RING && pawn.progress > wave
            && pawn.progress <= wave + _race.wave_speed();
    });
    if (_has_warned_of_wave)
        _hint.toast_loss(tr("Une vague te suit · quitte ses cases rouges !"), ink::GOLD);
}

// Input ---------------------------------------------------------------------------------------------------------------

void RunnerHud::_tap_die(int index)
{
    // A second tap puts the chosen die back. A die that is only preselected goes to select_die()
    // instead, so the first tap confirms it.
    if (index == _choice.die() && !_choice.is_preselected())
        _choice.clear();
    else
        select_die(index);
}

void RunnerHud::select_die(int index)
{
    if (!_race.can_act()) {
        // Between cycles the player is told to wait. In an open cycle, or after the race, the tap
        // is ignored silently.
        if (_race.phase() != RunnerSession::PHASE_OPEN && !_race.is_over())
            _hint.toast(tr("Attends les prochains dés"), ink::WHITE);
        return;
    }
    const DieValues dice = _race.dice();
    // A tile without a die has the value 0.
    const int value = index < dice.size() ? dice[index] : 0;
    const std::string_view reason = _race.die_block_reason(index);
    if (reason.empty()) {
        _buzz();
        Sounds::play_ui_toggle(true);
        // A tap shouldn't wipe out news of a loss before it has been read.
        if (!_hint.is_telling_loss())
            _hint.end_toast();
        return _choice.choose_die(index);
    }
    // The die can't move a pawn but can still become a mine, so the player gets a tip instead of a
    // refusal. The nudge works because _state_of() shows such a die as READY.
    if (reason != "used" && _race.can_place_mine(index)) {
        tile(index).nudge();
        return _hint.toast(tr("Glisse ce %d sur une case : il y pose une mine", value), ink::GOLD);
    }
    tile(index).shake();
    Sounds::play("sfx_move_blocked");
    _hint.toast(block_text(reason, value), REFUSAL);
}

/// Tells the player which dice can move the pawn.
void RunnerHud::_explain_pawn(int pawn_id)
{
    if (!_race.can_act())
        return;
    DieValues values;
    for (const RunnerMove& move : _race.legal_moves_for()) {
        if (move.pawn != pawn_id)
            continue;
        // The delay grows with the distinct values found so far, 0 and then 0.04 seconds, so the
        // dice hop one after the other.
        if (move.die < RunnerConsole::TILE_COUNT)
            tile(move.die).nudge(0.04 * values.size());
        // Two dice with the same value are named once in the text.
        if (!values.contains(move.value))
            values.add(move.value);
    }
    std::ranges::sort(values);
    if (values.empty())
        _hint.toast(tr("Ce pion ne peut utiliser aucun de tes dés"), REFUSAL);
    else if (_choice.die() >= 0)
        _hint.toast(tr("Ce pion ne peut pas jouer ce dé · essaie %s", values_text(values)), ink::WHITE);
    else
        _hint.toast(tr("Choisis un dé : ce pion peut jouer %s", values_text(values)), ink::GOLD);
}

void RunnerHud::_lay_mine(int die, int cell)
{
    // A negative cell means that the die was dropped where no mine can go.
    if (cell < 0)
        _hint.toast(tr("Lâche le dé sur une case allumée"), ink::WHITE);
    else if (_race.request_mine(die, cell)) {
        _buzz();
        _choice.choose_only_die();
    }
    // Runs after each outcome, so the tiles match the race again even if the request was turned
    // down.
    _refresh();
}

void RunnerHud::_tell_mine(const RunnerMineRecord& mine)
{
    if (!_is_own(mine.seat))
        return;
    const int count = _race.my_mine_count();
    const bool is_full = count >= _race.session.config.max_mines_per_player;
    // A replaced mine is reported first, although the count is then usually at its limit too. With
    // a limit of 3, the third mine brings the notice that the next one replaces the oldest.
    _hint.toast(mine.removed >= 0 ? tr("Mine posée · ta plus ancienne a disparu")
            : is_full             ? tr("Mine posée · tu en as %d, la prochaine remplace la plus ancienne", count)
                                  : tr("Mine posée !"),
        ink::PINK.mixed(ink::WHITE, 0.5f));
}

void RunnerHud::_refuse(const std::string& reason)
{
    // Ends the handoff of a dragged pawn before the player is told why the move was refused.
    _pawns.get_drag_controller().abort_handoff();
    Sounds::play("sfx_move_blocked");
    _hint.toast(refusal_text(reason), REFUSAL);
}
