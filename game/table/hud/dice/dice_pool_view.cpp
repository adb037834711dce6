/*
 * Shows the current turn's dice as a row of buttons that matches what the board is presenting.
 * Events change the ledger, the selection or the queue and then call _rebuild(), which reconciles
 * the buttons with the ledger. Pools that arrive early wait in `_coming`, one entry for each run
 * of pools of the same seat, until dice_outcome announces their roll. Sizes follow from the limits
 * set by the surrounding tray, or from the screen if there are none.
 */
#include "game/table/hud/dice/dice_pool_view.h"
#include "engine/scene/tree.h"
#include "game/interface/display/responsive.h"
#include "game/table/hud/dice/dice_tray.h"
#include "game/table/hud/dice/die_button.h"

void DicePoolView::ready()
{
    auto& events = service<GameEvents>();
    events.dice_pool_changed.connect(this, &DicePoolView::_note_pool);
    events.dice_outcome.connect(this, &DicePoolView::_begin_turn);
    events.turn_ended.connect(this, [this] { _is_turn_over = true; });
    events.turn_state_changed.connect(this, [this](TurnState, TurnState state) {
        // The flag is only raised here, not lowered; _reset() does that.
        _is_turn_over |= state == TurnState::WAITING_FOR_ROLL;
        _rebuild();
    });
    events.presentation_busy_changed.connect(this, &DicePoolView::_rebuild);
    // Once pawns move, the roll has come to rest, so dice held back during the presentation can
    // appear.
    service<TurnManager>().motion_started().connect(this, [this] {
        if (_ledger.has_hidden())
            _rebuild();
    });
    events.active_pawn_changed.connect(this, [this](int, int pawn_id, const Ids& playable) {
        _active_pawn_id = pawn_id;
        _playable_ids = playable;
        _rebuild();
    });
    events.die_queue_changed.connect(this, [this](const Ids& queue) {
        _queued_ids = queue;
        _rebuild();
    });
    events.die_queue_rejected.connect(this, &DicePoolView::_refuse);
    events.pawn_selection_required.connect(this, &DicePoolView::_refuse);
    Responsive::bind(this, &DicePoolView::_rebuild);
}

void DicePoolView::set_row_limits(float length, float die_extent, bool may_wrap)
{
    // Anything that is not positive becomes -1, the mark for no limit, so that 0 and negative
    // values compare as equal below.
    length = length > 0 ? length : -1;
    die_extent = die_extent > 0 ? die_extent : -1;
    // A rebuild emits `rebuilt`, and its listeners may lay out the row again. Ignoring equal
    // limits keeps that from going round in circles.
    if (std::abs(length - _row_length) < 0.01f && std::abs(die_extent - _die_extent) < 0.01f && may_wrap == _may_wrap)
        return;
    _may_wrap = may_wrap;
    _row_length = length;
    _die_extent = die_extent;
    _rebuild();
}

float DicePoolView::die_size_for(int die_count) const
{
    return DieButton::SIZE * _fitted_scale(die_count);
}

bool DicePoolView::_wraps(int die_count) const
{
    // Despite being used for each die, the last has no gap after it, so one gap is subtracted: n
    // dice need n sizes and n - 1 gaps. The half unit absorbs rounding.
    constexpr float SMALLEST = DieButton::SIZE + DiceRow::GAP;
    return _may_wrap && float(die_count) * SMALLEST - DiceRow::GAP > _row_length + 0.5f;
}

// Dice that wrap keep their plain size. Otherwise the scale is the largest that fits both the
// row's length and the limit for one die, within fixed bounds.
float DicePoolView::_fitted_scale(int die_count) const
{
    if (_wraps(die_count))
        return 1;
    constexpr float ROW_BREATHING_UNITS = 24; // beside a row that is as wide as the screen
    constexpr float DOCKED_MIN_SCALE = 0.8f;
    const bool is_docked = _row_length > 0;
    // Only a docked row may shrink below the plain size, and not below 0.8 even if the dice then
    // need more than the room.
    const float least = is_docked ? DOCKED_MIN_SCALE : 1;
    const float most = _die_extent > 0 ? std::clamp(_die_extent / DieButton::SIZE, least, DieButton::BASE_SCALE)
                                       : DieButton::BASE_SCALE;
    if (die_count <= 1)
        return most;
    const auto* metrics = find_service<DisplayMetrics>();
    const float screen = metrics ? metrics->viewport_size.x - metrics->safe_insets.total().x : 0;
    // Gaps are taken off before dividing: 5 dice in a row of 300 with gaps of 10 would share 260,
    // so 52 each. Without display metrics the room is negative and the lower bound applies.
    const float room = (is_docked ? _row_length : screen - ROW_BREATHING_UNITS) - DiceRow::GAP * float(die_count - 1);
    return std::clamp(room / float(die_count) / DieButton::SIZE, least, most);
}

// ---------------------------------------------------------------------------------------------------------------------

/// The server may be ahead of the board, so the dice of a later turn wait until their roll is shown.
void DicePoolView::_note_pool(int seat, const DicePool& pool)
{
    // While the turn goes on, or when nothing is being presented, the pool belongs to the dice on
    // the screen.
    if (!_is_turn_over || !turn_manager || !turn_manager->is_presenting()) {
        _ledger.note_pool(pool);
        return _rebuild();
    }
    // Further pools of the same seat go into the same ledger, so dice played meanwhile are kept as
    // used.
    if (_coming.empty() || _coming.back().seat != seat)
        _coming.push_back({seat, {}});
    _coming.back().dice.note_pool(pool);
}

void DicePoolView::_begin_turn(int seat)
{
    // Only the oldest entry is compared, since turns are shown in the order in which they arrived.
    if (_coming.empty() || _coming.front().seat != seat)
        return;
    _reset();
    // After _reset(), which empties the ledger.
    _ledger = _coming.front().dice;
    _coming.erase(_coming.begin());
    // If another seat is already active, this turn is over for the match though not yet on the
    // screen. Its dice are then shown as used and can't be tapped.
    _is_turn_over = turn_manager->active_player() != seat;
    _rebuild();
}

// Leaves `_coming` alone, because _begin_turn() still takes its first entry afterwards.
void DicePoolView::_reset()
{
    _is_turn_over = false;
    _ledger.reset();
    _active_pawn_id = -1;
    _playable_ids.clear();
    _queued_ids.clear();
}

/// Keeps the buttons of dice that remain, so that a press in progress is not lost.
void DicePoolView::_rebuild()
{
    const bool is_presenting = turn_manager && turn_manager->is_presenting();
    // The old dice stay until the presentation has ended. Then the row is emptied, and pools still
    // waiting are dropped.
    if (_is_turn_over && !is_presenting) {
        _reset();
        _coming.clear();
    }
    // New dice are held back during a presentation unless it has reached the motion of pawns.
    auto entries = _ledger.renderable(is_presenting && !turn_manager->is_presenting_motion());
    for (auto& entry : entries)
        entry.used |= _is_turn_over;
    for (Node* child : _row.children())
        if (const auto* button = dynamic_cast<DieButton*>(child);
            button && std::ranges::find(entries, button->pool_id(), &DicePoolLedger::Entry::id) == entries.end())
            child->queue_free();
    const int count = int(entries.size());
    // 5 wrapped dice get 3 columns, so rows of 3 and 2. An empty row still has one column.
    _row.set_columns(std::max(_wraps(count) ? (count + 1) / 2 : count, 1));
    const float scale = _fitted_scale(count);
    const bool takes_taps = _takes_taps();
    for (std::size_t i = 0; i < entries.size(); i++)
        _place_button(entries[i], int(i), scale, takes_taps);
    rebuilt.emit();
}

void DicePoolView::_place_button(const DicePoolLedger::Entry& entry, int index, float scale, bool interactive)
{
    DieButton* button = _button_of(entry.id);
    if (!button) {
        button = &_row.add<DieButton>(entry.id, entry.value);
        button->die_pressed.connect(this, [this](int pool_id) {
            if (turn_manager)
                turn_manager->tap_die(pool_id);
        });
    }
    // Buttons that were kept may be at another index, so each is moved to its place in the
    // ledger's order.
    _row.move_child(*button, index);
    button->set_value(entry.value);
    button->set_base_scale(scale);
    // Without a selected pawn no die counts as dead, as playability is known only for a pawn.
    const bool is_dead = !entry.used && _active_pawn_id >= 0 && !_playable_ids.contains(entry.id);
    const int* queued = std::ranges::find(_queued_ids, entry.id);
    // The place in the queue counts from 0; -1 means not queued.
    const int place = queued == _queued_ids.end() ? -1 : int(queued - _queued_ids.begin());
    button->apply_state(interactive, is_dead, entry.used, place);
    if (entry.fresh)
        button->play_reveal_pop();
}

/// While the selected pawn moves, another die can be queued for it.
bool DicePoolView::_takes_taps() const
{
    const auto& setup = service<GameSetup>();
    // Dice of a computer player, or of a turn that is over, are only for show.
    if (!turn_manager || _is_turn_over || setup.is_ai(turn_manager->active_player()))
        return false;
    const TurnState state = turn_manager->state();
    if (_active_pawn_id >= 0)
        return state == TurnState::WAITING_FOR_SELECTION || state == TurnState::MOVING
            || state == TurnState::TURN_ENDING;
    // With no pawn selected, online play accepts taps only for a seat on this device.
    return state == TurnState::WAITING_FOR_SELECTION
        && (!turn_manager->online || setup.is_local_seat(turn_manager->active_player()));
}

DieButton* DicePoolView::_button_of(int pool_id) const
{
    for (Node* child : _row.children())
        if (auto* button = dynamic_cast<DieButton*>(child); button && button->pool_id() == pool_id)
            return button;
    return nullptr;
}

void DicePoolView::_refuse(int pool_id)
{
    // A die that is no longer shown has no button, and its refusal goes unnoticed.
    if (DieButton* button = _button_of(pool_id))
        button->play_reject_animation();
}
