#pragma once
#include "engine/base/geometry.h"
#include "engine/scene/tween.h"

class Control;
class Panel;

/// Covers the screen with a growing disc of colour, changes the scene beneath it, and uncovers the new one.
class TransitionManager : public Node {
public:
    static constexpr int OVERLAY_LAYER = 110;
    static constexpr float CIRCLE_BASE_RADIUS = 50;
    static constexpr Color FILL_COLOR{0.1f, 0.55f, 0.85f, 1};
    static constexpr double FILL_DURATION = 0.35;
    static constexpr double REVEAL_DURATION = 0.4;

    /// Opens a scene and finishes when it is uncovered. With `hold_before_reveal`, the cover stays until
    /// `continue_reveal`. Returns false if there is no such scene or another transition is running; the current
    /// scene then stays.
    Task<bool> go_to(std::string scene_path, bool hold_before_reveal = false);
    void continue_reveal();
    bool is_busy() const { return _is_busy; }

    /// Emitted when the new scene is in place beneath the cover.
    Signal<> screen_covered;
    Signal<> transition_finished;

private:
    void enter() override;
    Tween _scale_disc(float scale, double length);

    Control* _blocker = nullptr;
    Panel* _disc = nullptr;
    bool _is_busy = false;
    bool _may_reveal = false;
    Signal<> _released;
};
