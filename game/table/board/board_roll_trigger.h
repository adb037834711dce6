#pragma once
#include "engine/scene/node.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/hand/net_tap_detector.h"

/// What covers the whole screen, such as a question, keeps keys from the board as it does taps.
bool is_board_covered(Tree& tree);

/// Rolls when the player taps the board anywhere that the interface left free, or presses a key for it.
class BoardRollTrigger : public Node {
public:
    /// A finger that moved farther meant something else.
    static constexpr float CLICK_MOVE_TOLERANCE_PX = NetTapDetector::MOVE_TOLERANCE_PX;
    /// Taps that follow those that hurried the others as closely as that roll nothing, for a moment.
    static constexpr double GRACE = 0.5, LONGEST_GRACE = 1.2;

    Weak<CameraRig> camera_rig;

private:
    void ready() override;
    bool _may_roll();
    bool _is_hurrying();
    bool _on_input(const InputEvent& event);
    void _try_roll();

    NetTapDetector _taps;
    double _watched_at = -LONGEST_GRACE, _tapped_at = -GRACE; ///< the last tap while others played, and after it
};
