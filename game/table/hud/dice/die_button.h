#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/dice/die_face.h"

/// A die of the turn, which is played by pressing it. Dice that are queued behind the current move pulse, and show
/// their place in the queue.
class DieButton : public Button {
public:
    static constexpr float SIZE = 44; ///< at scale 1
    static constexpr float BASE_SCALE = 2; ///< at rest, if there is room
    static constexpr float PULSE_MIN_SCALE = 1.3f, PULSE_MAX_SCALE = 1.65f;
    static constexpr double PULSE_PERIOD = 1;
    static constexpr float BADGE_SIZE = 20;

    DieButton(int pool_id, int value);
    int pool_id() const { return _pool_id; }
    void set_value(int value) { _face.set_value(value); }
    void set_base_scale(float scale);
    /// `interactive`: taps play the die; if false, they go through to the board. `dead`: the selected pawn can't play
    /// the die. `used`: the die was already played. `queue_index`: how many dice are queued before it, or -1 if it is
    /// not queued.
    void apply_state(bool interactive, bool dead, bool used, int queue_index);

    void play_reveal_pop();
    void play_reject_animation();

    Signal<int> die_pressed;

protected:
    void draw_over(Canvas& canvas) override;

private:
    void _pulse(bool pulses);

    const int _pool_id;
    DieFace& _face;
    float _base_scale = 1;
    int _queue_index = -1;
    Tween _pulsing, _popping, _shaking;
};
