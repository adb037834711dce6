#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/table/board/camera/camera_rig.h"
#include <functional>

/// Tells the match's camera which room the panels around the board leave it.
///
/// Small ones that come and go would have the board jump: in a picture of one size it only ever gives way. Only for
/// what the player opens over it, it moves aside, and comes back when that is closed.
class ViewInsetKeeper : public Node {
public:
    static constexpr float VIEW_INSET_GAP = 8; ///< kept free around each panel
    static constexpr double VIEW_INSET_POLL_SECONDS = 0.25; ///< at most that often
    static constexpr float VIEW_INSET_MIN_CHANGE = 4;
    /// What the player opens at an edge of the screen, to go on playing beside it.
    static constexpr std::string_view SIDE_GROUP = "beside_board";

    /// What covers the board now.
    std::function<std::vector<Rect>()> obstacles;
    /// A side of the board that others need, if any.
    std::function<Rect()> taken_side;
    /// What stands so far beside it that only the dice have to keep clear of it.
    std::function<std::vector<Rect>()> beside;
    /// Whether the seats have their controls in bands along the board.
    std::function<bool()> keeps_bands;

    void follow(CameraRig& camera);
    void refresh();

private:
    void ready() override;
    std::vector<Rect> _panels() const;

    Weak<CameraRig> _camera;
    Timer _pause;
    Sides _peak;
    Rect _peak_view;
    bool _has_told = false;
};
