#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/panel.h"

/// Lights the whole screen up for a moment.
class ScreenFlash : public ColorFill {
public:
    static constexpr double HOLD_SECONDS = 0.034, FADE_SECONDS = 0.12;

    ScreenFlash();
    /// Gives a tween that does not run when the player wants no animations.
    Tween flash(Color tint, float peak = 0.5f);
    void stop();
    bool is_lit() const { return color().a > 0.001f; }

private:
    Tween _fade;
};
