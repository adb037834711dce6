#pragma once
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/hud/dice/dice_pool_ledger.h"

class DiceRow;
class DieButton;

/// Fills a row with the active player's dice while their turn is shown, and passes taps on dice to the match.
class DicePoolView : public Node {
public:
    explicit DicePoolView(DiceRow& row) : _row(row) { }

    /// The row stays empty until this is set.
    TurnManager* turn_manager = nullptr;

    /// Limits the length of the row and the size of a die, for rows that are narrower than the screen. 0 or less means
    /// no limit. With `may_wrap`, the dice form two lines before they get too small to hit.
    void set_row_limits(float length, float die_extent, bool may_wrap = false);
    /// Returns the size of each die if there are this many.
    float die_size_for(int die_count) const;
    /// The dice have changed, so the controls around the row may have to grow.
    Signal<> rebuilt;

private:
    void ready() override;
    void _note_pool(int seat, const DicePool& pool);
    void _begin_turn(int seat);
    void _reset();
    void _rebuild();
    void _place_button(const DicePoolLedger::Entry& entry, int index, float scale, bool interactive);
    bool _takes_taps() const;
    float _fitted_scale(int die_count) const;
    bool _wraps(int die_count) const;
    DieButton* _button_of(int pool_id) const;
    void _refuse(int pool_id);

    DiceRow& _row;
    DicePoolLedger _ledger;
    struct Turn {
        int seat;
        DicePoolLedger dice;
    };
    std::vector<Turn> _coming; ///< decided, but not shown yet
    int _active_pawn_id = -1;
    Ids _playable_ids, _queued_ids;
    float _row_length = -1, _die_extent = -1;
    bool _may_wrap = false;
    bool _is_turn_over = false; ///< its dice stay until the board has shown all of it
};
