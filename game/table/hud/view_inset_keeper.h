#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/table/board/camera/camera_rig.h"
#include <functional>

/// Tells the match's camera which room the panels around the board leave it.
///
/// Panels that come and go would have the board jump: in a picture of one size it only ever gives way.
class ViewInsetKeeper : public Node {
public:
    static constexpr float VIEW_INSET_GAP = 8; ///< kept free around each panel
    static constexpr double VIEW_INSET_POLL_SECONDS = 0.25; ///< at most that often
    static constexpr float VIEW_INSET_MIN_CHANGE = 4;

    /// What covers the board now.
    std::function<std::vector<Rect>()> obstacles;
    /// Whether the seats have their controls in bands along the board.
    std::function<bool()> keeps_bands;

    void follow(CameraRig& camera);
    void refresh();

private:
    void ready() override;

    Weak<CameraRig> _camera;
    Timer _pause;
    Sides _peak;
    Vec2 _peak_view{0};
    bool _has_told = false;
};
