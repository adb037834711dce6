#include "game/table/sound/match_sounds.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/sound/audio_manager.h"

void MatchSounds::ready()
{
    auto& events = service<GameEvents>();
    const auto play = [this](std::string_view slot) { return [this, slot] { _audio.play_sfx(slot); }; };
    events.dice_rolled.connect(this, [this] {
        constexpr double HURRY = 1.5; // at this speed, the dice lie still before the usual sound has ended
        _audio.play_sfx(tree().time_scale > HURRY ? "sfx_roll_quick" : "sfx_roll");
    });
    events.capture_impact.connect(this, play("sfx_capture"));
    events.move_blocked.connect(this, play("sfx_move_blocked"));
    events.die_queue_rejected.connect(this, play("sfx_move_blocked"));
    events.barrier_formed.connect(this, play("sfx_barrier_formed"));
    events.pawn_finished.connect(this, play("sfx_pawn_finished"));
    events.sanctuary_completed.connect(this, play("sfx_sanctuary_completed"));
    events.pawn_spawned.connect(this, play("sfx_spawn"));
    events.pawn_step.connect(this, &MatchSounds::_pawn_steps);
    events.turn_busted.connect(this, &MatchSounds::_turn_was_busted);
    events.victory.connect(this, &MatchSounds::_first_has_finished);
    events.sfx_requested.connect(this, [this](const std::string& file) { _audio.play_sfx(file); });
}

/// Plays a sound only if the match continues, because the victory screen has its own. Races always end with that
/// screen.
void MatchSounds::_first_has_finished(int seat)
{
    const auto& turns = service<TurnManager>();
    if (turns.state() == TurnState::GAME_OVER || turns.runner_active)
        return;
    const auto& setup = service<GameSetup>();
    if (setup.mode != GameSetup::LOCAL && !setup.is_local_player(seat))
        _audio.play_sfx("sfx_defeat");
    else
        _audio.play_jingle("sfx_victory");
}

/// Plays the sound once the board has shown the last move.
void MatchSounds::_turn_was_busted()
{
    const auto play_when_idle = [this] {
        if (!service<TurnManager>().is_presenting())
            _audio.play_sfx("sfx_no_move");
    };
    if (service<TurnManager>().is_presenting())
        service<GameEvents>().presentation_busy_changed.connect_once(this, play_when_idle);
    else
        play_when_idle();
}

/// The pitch rises with each step of the same pawn.
void MatchSounds::_pawn_steps(const ShownPawn& pawn)
{
    if (std::exchange(_stepping_pawn, pawn.id) != pawn.id)
        _steps = 0;
    _audio.play_sfx(
        "sfx_moving", std::min(1 + _steps++ * _audio.move_step_pitch_increment, _audio.move_step_pitch_max));
}
