#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/panel.h"

/// Lights the whole screen up for a moment.
class ScreenFlash : public ColorFill {
public:
    static constexpr double HOLD_SECONDS = 0.034, FADE_SECONDS = 0.12;

    ScreenFlash();
    /// `peak` is the opacity at the start. Returns a tween, which doesn't run if the player has turned animations off.
    Tween flash(Color tint, float peak = 0.5f);
    void stop();
    bool is_lit() const { return color().a > 0.001f; }

private:
    Tween _fade;
};
