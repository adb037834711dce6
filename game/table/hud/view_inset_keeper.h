#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/table/board/camera/camera_rig.h"
#include <functional>

/// Tells the match's camera how much room the panels around the board leave.
///
/// Small panels that come and go would make the board jump, so the insets for them only grow. The board moves aside and
/// back only for panels that the player opens and closes, and when the size of the screen changes.
class ViewInsetKeeper : public Node {
public:
    static constexpr float VIEW_INSET_GAP = 8; ///< kept free around each panel
    static constexpr double VIEW_INSET_POLL_SECONDS = 0.25; ///< shortest time between two updates
    static constexpr float VIEW_INSET_MIN_CHANGE = 4; ///< smaller changes don't move the board
    /// The group of panels that the player opens at an edge of the screen, to go on playing beside them.
    static constexpr std::string_view SIDE_GROUP = "beside_board";

    /// Returns the areas that cover the board.
    std::function<std::vector<Rect>()> obstacles;
    /// Returns a side of the board that other controls take, or an empty area.
    std::function<Rect()> taken_side;
    /// Returns areas so far beside the board that only the dice have to keep clear of them.
    std::function<std::vector<Rect>()> beside;
    /// Returns the place of a text that is never above the board, so that only thrown dice have to keep clear of it.
    std::function<Rect()> text;
    /// Returns true if the seats have their controls in bands along the board.
    std::function<bool()> keeps_bands;

    void follow(CameraRig& camera);
    void refresh();
    /// Call when panels have left for good, to give their room back to the board.
    void start_again();

private:
    void ready() override;
    std::vector<Rect> _panels() const;

    Weak<CameraRig> _camera;
    Timer _pause; ///< until the next update
    Sides _peak; ///< the largest insets so far in `_peak_view`
    Rect _peak_view; ///< the part of the screen that the panels at its edges leave
    bool _has_set_insets = false;
};
