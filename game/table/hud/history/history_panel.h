#pragma once
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/hud/history/turn_record.h"
#include "game/table/hud/side_panel.h"
#include <deque>

class Label;
class LongList;

/// Lists the last turns of the match, the newest first. A turn is added once the board has shown all of it.
///
/// If the player closes the panel with its button, it stays closed in the next match; with the back action, it doesn't.
class HistoryPanel : public SidePanel {
public:
    static constexpr std::size_t MAX_ENTRIES = 20;

    HistoryPanel();
    const std::deque<TurnRecord>& entries() const { return _entries; }

private:
    void ready() override;
    void language_change() override;
    void _on_dice_rolled(int seat, const DieValues& values);
    void _on_move_undone(const UndoRecord& record);
    void _end_record();
    /// Moves the pending turn into the list.
    void _add_entry();

    Label& _empty_text;
    LongList& _list;
    TurnRecord _pending; ///< the turn under way
    std::deque<TurnRecord> _entries;
    bool _waits_for_board = false; ///< the pending turn is over, but not yet shown
};
