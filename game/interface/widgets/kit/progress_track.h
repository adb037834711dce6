#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/progress_bar.h"

/// A progress bar from 0 to 1: gold while running, green when complete, pulsing while a reward can be claimed.
class ProgressTrack : public ProgressBar {
public:
    enum State { RUNNING, COMPLETE, CLAIMABLE };
    static constexpr float HEIGHT_THIN = 8, HEIGHT_THICK = 16;

    ProgressTrack();
    void set_ratio(double ratio, bool animate = true);
    void set_state(State state);
    State state() const { return _state; }
    void set_thick(bool thick);

protected:
    void enter() override { _pulse_while_claimable(); }

private:
    void _pulse_while_claimable();

    State _state = RUNNING;
    Tween _filling, _pulse;
};
