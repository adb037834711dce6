#pragma once
#include "engine/scene/timer.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/hand/net_tap_detector.h"

/// Makes computer players faster when the player taps the board during their turns.
///
/// The first tap of a match counts for all their turns: pauses become short, but animations hardly faster. More taps
/// speed up everything, until a person can do something again.
class TurnHaste : public Node {
public:
    /// Emitted once in a match if computer players have been playing for long and the player hasn't sped them up.
    Signal<> player_waits;

private:
    void ready() override;
    void leave() override;
    bool _is_computer_shown() const;
    double _pace() const;
    void _follow();
    void _apply(double pace);

    NetTapDetector _taps;
    Timer _waiting_timer; ///< until `player_waits`
    int _shown_seat = -1; ///< whose turn the board shows
    bool _is_brisk = false; ///< the player has tapped in this match
    bool _is_rushed = false; ///< the player has tapped again since a person last had the turn
    bool _has_waited = false; ///< `player_waits` was emitted in this match
    bool _is_for_tip = false; ///< the current tap only closes a tip
    double _applied_pace = 1;
};
