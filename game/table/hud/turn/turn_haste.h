#pragma once
#include "engine/scene/timer.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/hand/net_tap_detector.h"

/// A tap on the board while computer players are at it has them hurry.
///
/// The first one of a match holds for all their turns: their pauses become short, what there is to see hardly faster.
/// More taps rush all of it, until a person can do something again.
class TurnHaste : public Node {
public:
    static constexpr double MOST = 3;

    /// Computers have been at it for long, and the player has never hurried them.
    Signal<> player_waits;

private:
    void ready() override;
    void leave() override;
    bool _is_computer_shown() const;
    double _pace() const;
    void _follow();
    void _apply(double pace);

    NetTapDetector _taps;
    Timer _patience;
    int _shown_seat = -1; ///< whose turn the board shows
    bool _is_brisk = false, _is_rushed = false;
    bool _has_told = false;
    bool _is_for_tip = false; ///< the tap under way
    double _applied = 1;
};
