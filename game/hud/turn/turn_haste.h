#pragma once
#include "game/board/hand/net_tap_detector.h"
#include "game/match/turns/turn_manager.h"

/// A tap on the board while computer players are at it has them hurry, until a person can do something again.
class TurnHaste : public Node {
public:
    static constexpr double MOST = 3;

private:
    void ready() override;
    void leave() override;
    void _hurry();
    void _calm_down();

    NetTapDetector _taps;
    double _pace = 1;
};
