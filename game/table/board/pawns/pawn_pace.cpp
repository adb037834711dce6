/*
 * Remembers the tweens it has started and gives them the product of move speed and style speed,
 * again whenever one of these settings changes.
 */
#include "game/table/board/pawns/pawn_pace.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/pawn_motion_styles.h"

void PawnPace::ready()
{
    service<GameEvents>().move_speed_changed.connect(this, [this](double speed) {
        _move_speed = speed;
        _update();
    });
    if (auto* settings = find_service<SettingsManager>())
        settings->pawn_motion_changed.connect(this, [this] {
            if (_seat < 0)
                return;
            follow(_seat);
            _update();
        });
}

void PawnPace::follow(int seat)
{
    _seat = seat;
    // Motions that are already running keep their speed until _update is called.
    _style_speed = service<PawnMotionStyles>().for_seat(seat).speed;
}

Tween PawnPace::operator()(Tween motion)
{
    // Drops finished tweens on every call, so that the list doesn't grow throughout a match.
    std::erase_if(_motions, [](const Tween& old) { return !old.is_running(); });
    motion.set_speed(speed());
    _motions.push_back(motion);
    return motion;
}

void PawnPace::_update()
{
    for (Tween& motion : _motions)
        motion.set_speed(speed());
}
