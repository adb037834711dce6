/*
 * Collects what the match events report about a turn in _pending, and moves it to the front of
 * _entries once the board has finished showing it. A roll opens the record, or extends it if the
 * same seat's turn goes on; moves, captures, undos and busts then change it. _list holds one row
 * per entry in the same order, so both must be changed together.
 */
#include "game/table/hud/history/history_panel.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/settings/settings_manager.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/hud/history/history_entry.h"

// The row builder must not run before the constructor's body, because _entries is declared after
// _list and is initialised later.
HistoryPanel::HistoryPanel()
    : SidePanel("Historique"),
      _empty_text(column().add<Label>("Aucun tour joué", "BodyM")),
      _list(add_part<LongList>(scroll(), "HistoryList",
          [this](int row) { return std::make_unique<HistoryEntry>(_entries[std::size_t(row)]); }))
{
    column().move_child(_empty_text, 1);
    _empty_text.set_text_align(HorizontalAlign::CENTER);
}

void HistoryPanel::ready()
{
    close_button().pressed.connect(this, [] {
        if (auto* settings = find_service<SettingsManager>())
            settings->history_panel_open = false;
    });

    auto& events = service<GameEvents>();
    events.dice_outcome.connect(this, &HistoryPanel::_on_dice_rolled);
    // Without a roll there is no record to add to, so such moves are dropped.
    events.pawn_moved.connect(this, [this](const ShownPawn& pawn, int value) {
        if (!_pending.is_empty())
            _pending.moves.push_back({pawn.id, value});
    });
    events.capture_impact.connect(this, [this](const ShownPawn& victim, const ShownPawn& captor) {
        if (!_pending.is_empty())
            _pending.moves.push_back({captor.id, 0, victim.id});
    });
    events.move_undone.connect(this, &HistoryPanel::_on_move_undone);
    events.turn_busted.connect(this, [this](int seat) { _pending.busted |= seat == _pending.player_id; });
    events.turn_ended.connect(this, [this](int previous) {
        if (previous == _pending.player_id)
            _end_record();
    });
    events.victory.connect(this, &HistoryPanel::_end_record);
    events.game_over.connect(this, &HistoryPanel::_end_record);
    events.presentation_busy_changed.connect(this, [this] {
        const auto& turns = service<TurnManager>();
        // If a turn's end was reported before its first roll was shown, turn_ended didn't match
        // _pending and nothing waits. Such a turn is recognised by its seat no longer being the
        // active one.
        const bool is_over = _waits_for_board || (!_pending.is_empty() && _pending.player_id != turns.active_player());
        if (is_over && !turns.is_presenting())
            _add_entry();
    });
}

void HistoryPanel::language_change()
{
    _list.reset(int(_entries.size()));
}

// ---------------------------------------------------------------------------------------------------------------------

/// A seat's roll may be shown right after the last move of the seat before, whose turn was reported as over long ago.
void HistoryPanel::_on_dice_rolled(int seat, const DieValues& values)
{
    // The flag also separates two turns in a row of the same seat, which the seat number alone
    // would merge.
    if (_waits_for_board || (!_pending.is_empty() && _pending.player_id != seat))
        _add_entry();
    if (_pending.player_id != seat)
        _pending = {.player_id = seat};
    _pending.dice.push_back(values);
}

void HistoryPanel::_on_move_undone(const UndoRecord& record)
{
    const auto drop_last = [this](auto is_it) {
        const auto found = std::find_if(_pending.moves.rbegin(), _pending.moves.rend(), is_it);
        // The search runs backwards, since a pawn may have moved several times in the turn. With
        // the moves {4, 6}, {4, 0, 9}, {4, 3}, undoing pawn 4's capture of 9 leaves {4, 6}.
        if (found != _pending.moves.rend())
            _pending.moves.erase(std::next(found).base());
    };
    drop_last([&](const auto& move) { return move.pawn_id == record.pawn_id && move.victim_id < 0; });
    for (const int victim : record.captured_ids)
        drop_last([&](const auto& move) { return move.pawn_id == record.pawn_id && move.victim_id == victim; });
}

void HistoryPanel::_end_record()
{
    if (_pending.is_empty())
        return;
    // While the board is busy, the record stays open for moves that are still to be shown;
    // presentation_busy_changed adds it later.
    _waits_for_board = service<TurnManager>().is_presenting();
    if (!_waits_for_board)
        _add_entry();
}

void HistoryPanel::_add_entry()
{
    _waits_for_board = false;
    if (_entries.size() == MAX_ENTRIES) {
        _entries.pop_back();
        _list.remove(int(MAX_ENTRIES) - 1);
    }
    // Leaves an empty record behind, so a second end signal for the same turn does nothing.
    _entries.push_front(std::exchange(_pending, {}));
    _list.insert(0);
    _empty_text.hide();
}
