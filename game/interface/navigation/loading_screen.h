#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"

class CircularProgress;

/// The current scene while a match is loaded and its shaders are compiled. The TransitionManager's cover hides it. If
/// loading takes a while, a tip and a progress ring appear above the cover.
class LoadingScreen : public Control {
public:
    static constexpr std::string_view FALLBACK_SCENE = "scenes/ui/main_menu";
    static constexpr double TIP_REVEAL_DELAY_SEC = 0.6;
    static constexpr double TIP_FADE_SEC = 0.25;
    static constexpr double PROGRESS_PACE_SEC = 4; ///< the ring fills at this pace, whatever has been loaded
    static constexpr double WARM_UP_TIMEOUT_SEC = 3; ///< for compiling the shaders

    LoadingScreen();

protected:
    void ready() override;
    void leave() override;

private:
    Task<> _bring_match();
    /// Returns the match, or null after logging a warning.
    Task<std::unique_ptr<Node>> _load();
    Task<> _warm_up(std::string scene_path);
    Task<> _reveal_tip();

    Control& _tips;
    CircularProgress& _progress;
    Tween _pacing;
};
