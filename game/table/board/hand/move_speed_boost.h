#pragma once
#include "engine/scene/node.h"
#include "game/table/board/board_tuning.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/hand/net_tap_detector.h"

/// Speeds up moving pawns with each tap on the board, until all movements have been shown.
class MoveSpeedBoost : public Node {
public:
    BoardTuning board_tuning;
    Weak<CameraRig> camera_rig;

    double speed_scale() const { return _speed_scale; }
    void register_tap();
    void reset() { _set_speed_scale(1); }

private:
    void ready() override;
    void leave() override;
    void _set_speed_scale(double scale);

    double _speed_scale = 1;
    NetTapDetector _taps;
};
