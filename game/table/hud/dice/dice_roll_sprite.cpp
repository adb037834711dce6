/*
 * Plays a roll as one tween that flips through faces while the die grows and falls back.
 */
#include "game/table/hud/dice/dice_roll_sprite.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "game/interface/widgets/dice/dice_face_frames.h"
#include "game/interface/widgets/motion/motion.h"

DiceRollSprite::DiceRollSprite(float size) : _face(add<DieFace>(1, size))
{
    _face.place(anchors::FULL);
    set_minimum_size(Vec2(size));
    set_pointer_mode(PointerMode::IGNORE);
}

/// Shows one face after another, while the die seems to be thrown up and caught again.
void DiceRollSprite::play_face(int value)
{
    _rolling.kill();
    // A roll that was cut short may have left the face enlarged.
    _face.set_scale(1);
    if (Motion::reduced()) {
        _face.set_value(value);
        // Deferred, so that a caller who starts to wait only after this returns, as
        // DiceRollAnimator does, still gets the signal.
        return tree().defer(*this, [this] { roll_finished.emit(); });
    }
    const int own_frames = int(DiceFaceFrames::get_frames(value).size());
    const int count = own_frames > 0 ? own_frames : FRAME_COUNT;
    const double length = count * FRAME_INTERVAL;
    const auto turn = [=, this](double frame) {
        // The tween ends at count, one past the last frame, hence the lower limit.
        const int frames_left = std::max(count - 1 - int(frame), 0);
        // Without frames for this value, faces advance in steps of two, so neighbouring frames
        // differ: a 3 ends with 4, 2, 6, 3.
        if (own_frames > 0)
            _face.set_value(value, frames_left);
        else
            _face.set_value(frames_left == 0 ? value : 1 + (value + 2 * frames_left) % 6);
    };
    auto rolling = tween(_face);
    rolling.value(0, count, turn).over(length);
    rolling.scale(PEAK_SCALE).over(RISE_FRACTION * length).curve(SINE_OUT);
    rolling.scale(1).over((1 - RISE_FRACTION) * length).curve(BOUNCE_OUT).delay(RISE_FRACTION * length);
    rolling.call([this] { roll_finished.emit(); });
    _rolling = rolling;
}
