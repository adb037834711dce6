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
    static constexpr double MOST = 3;

    /// Computer players have been playing for long, and the player has never sped them up.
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
    bool _is_for_tip = false; ///< the current tap only closes a tip
    double _applied = 1;
};
