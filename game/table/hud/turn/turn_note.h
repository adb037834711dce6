#pragma once
#include "engine/scene/timer.h"
#include "engine/scene/tween.h"
#include "engine/ui/widgets/panel.h"
#include "game/ludo/match/turns/turn_manager.h"
#include <deque>

class Label;

/// Explains in one sentence what a player may wonder about: a pawn that can't move, a roll without a possible move, or
/// a move that was made automatically. It appears beside the turn's text, names the player, and disappears by itself.
class TurnNote : public PanelBox {
public:
    TurnNote();
    void tell(std::string text);
    const std::string& text() const;

private:
    void ready() override;
    void _follow_rolls();
    /// Shows the text once the latest roll can be read.
    void _tell_after_roll(std::string text);
    void _tell_refusal(std::string_view reason);
    void _on_move_played(const Pawn& pawn, const MoveResult& result);
    void _tell_left_dice(int seat);
    void _leave();
    /// Shortens a note about another seat, because the next player looks here for what they can do.
    void _make_way();

    Label& _label;
    Timer _patience;
    Tween _fading;
    int _rolls = 0, _shown_rolls = 0, _read_rolls = 0; ///< so far: decided, thrown on the board, and at rest there
    std::deque<std::pair<int, std::string>> _waiting; ///< each with the number of the roll that it explains

    DicePool _pool; ///< as it was last announced
    int _spent = 0; ///< how many dice the last change of the pool has used
    bool _has_choice = false; ///< the player has been offered pawns since the last move
    Ids _queued; ///< dice that the player has queued while another move was under way
    int _forced_notes = 0, _merge_notes = 0;
    bool _has_told_forced = false; ///< in this turn
    int _seat = -1; ///< whose roll was shown last
};
