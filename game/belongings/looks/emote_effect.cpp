/*
 * Runs the clock of an emote from play to deletion. process poses the parts, reports the impact
 * once and ends the emote after its delay; _resume emits ready_to_resume at most once.
 */
#include "game/belongings/looks/emote_effect.h"
#include "engine/base/log.h"
#include "engine/scene/scenes.h"
#include "game/interface/widgets/motion/motion.h"

void EmoteEffect::play(const Context& context)
{
    set_up(context);
    _clock = -_clip.delay_before;
    _is_playing = true;
    if (_clip.length <= 0) {
        log_warning("EmoteEffect ({}) : rien à jouer.", scenes::path_of(*this));
        _resume();
        return queue_free();
    }
    pose(Motion::reduced() ? _clip.still_at : 0);
    set_process(true);
}

void EmoteEffect::process(double seconds)
{
    _clock += seconds * _boost;
    if (!Motion::reduced())
        pose(std::clamp(_clock, 0.0, _clip.length));
    // Compares with >= because a frame can step over the exact time, such as from 0.48 to 0.52
    // with an impact at 0.5.
    if (_clip.impact >= 0 && _clock >= _clip.impact && !std::exchange(_has_struck, true)) {
        impact.emit();
        if (_clip.capture_resume_trigger == ON_IMPACT)
            _resume();
    }
    if (_clock < _clip.length + _clip.delay_after)
        return;
    set_process(false);
    // Also covers an emote that should resume on impact but has none.
    _resume();
    queue_free();
}

void EmoteEffect::_resume()
{
    if (!std::exchange(_has_resumed, true))
        ready_to_resume.emit();
}
