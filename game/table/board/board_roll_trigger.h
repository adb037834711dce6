#pragma once
#include "engine/scene/node.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/board/hand/net_tap_detector.h"

/// Returns true if something covers the whole screen, such as a question. Keys then don't reach the board, nor do taps.
bool is_board_covered(Tree& tree);

/// Rolls the dice when the player taps the board beside the interface's controls, or presses a key for it.
class BoardRollTrigger : public Node {
public:
    /// A finger that has moved farther than this is not tapping.
    static constexpr float CLICK_MOVE_TOLERANCE_PX = NetTapDetector::MOVE_TOLERANCE_PX;
    /// Players who tap to speed up the others' moves may still be tapping when their own turn begins. A tap that
    /// follows the last one within GRACE seconds doesn't roll, for at most LONGEST_GRACE seconds.
    static constexpr double GRACE = 0.5, LONGEST_GRACE = 1.2;

    Weak<CameraRig> camera_rig;

private:
    void ready() override;
    double _now() const; ///< in seconds
    bool _may_roll();
    bool _is_hurrying();
    bool _on_input(const InputEvent& event);
    void _try_roll();

    NetTapDetector _taps;
    /// When a player last tapped a dialog, confirmed a turn, or tapped while others played, and when the last tap of
    /// that series was; in seconds.
    double _watched_at = -LONGEST_GRACE, _tapped_at = -GRACE;
};
