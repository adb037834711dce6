#pragma once
#include "engine/scene/node.h"
#include "game/board/camera/camera_rig.h"
#include "game/board/hand/net_tap_detector.h"

/// Rolls when the player taps the board anywhere that the interface left free, or presses a key for it.
class BoardRollTrigger : public Node {
public:
    /// A finger that moved farther meant something else.
    static constexpr float CLICK_MOVE_TOLERANCE_PX = NetTapDetector::MOVE_TOLERANCE_PX;

    Weak<CameraRig> camera_rig;

private:
    void ready() override;
    bool _may_roll() const;
    bool _on_input(const InputEvent& event);
    void _try_roll();

    NetTapDetector _taps;
};
