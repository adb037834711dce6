#pragma once
#include "engine/scene/tween.h"
#include "game/interface/widgets/dice/die_face.h"
#include "game/ludo/match/dice_roll_timing.h"

/// A flat die that rolls: for boards without dice of their own.
class DiceRollSprite : public Control {
public:
    static constexpr double FRAME_INTERVAL = 1.0 / 28 / DiceRollTiming::SPEED;
    static constexpr int FRAME_COUNT = 20;
    static constexpr float PEAK_SCALE = 1.32f;
    static constexpr double RISE_FRACTION = 0.35;

    explicit DiceRollSprite(float size);
    /// Rolls the die, which ends on this face.
    void play_face(int value);
    bool is_rolling() const { return _rolling.is_running(); }
    Signal<> roll_finished;

private:
    DieFace& _face;
    Tween _rolling;
};
