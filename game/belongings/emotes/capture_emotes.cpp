/*
 * Hooks into the pawn controller and plays the emote of the capturing seat as a coroutine that the
 * hook returns. `_play_and_wait` leads through the capture: it places the effect, hides the pawn
 * behind a burst, plays the animation and waits for its end. Ducking the victim, showing the pawn
 * again and ending the close-up run beside it as tasks of their own, holding weak references where
 * the effect or the pawn may vanish first. The current move speed applies to new effects and to
 * those already playing.
 */
#include "game/belongings/emotes/capture_emotes.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/belongings/emotes/emote_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_tips.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/effects/capture_transform_fx.h"
#include "game/table/board/gestures/seat_gestures.h"

CaptureEmotes::CaptureEmotes(PawnController& pawns, EmoteManager& emotes) : _pawns(pawns), _emotes(emotes)
{
    // `_play_and_wait` takes both arguments by value, because the coroutine goes on after the
    // references passed to the hook may have ended.
    pawns.capture_emote_hook = [this](const ShownPawn& captor, const CaptureInfo& capture, double) {
        return _play_and_wait(captor, capture);
    };
}

void CaptureEmotes::ready()
{
    service<GameEvents>().move_speed_changed.connect(this, [this](double speed) {
        // The lower bound keeps the speed positive, since `_end_close_up` divides by it.
        _move_speed = std::max(speed, 0.05);
        // Effects that have ended leave empty weak references. They are removed first, so that the
        // loop below can use each one without a check.
        std::erase_if(_boostable_effects, [](const auto& effect) { return !effect; });
        for (const auto& effect : _boostable_effects)
            effect->set_speed_boost(_move_speed);
    });
}

/// Places the emote one cell before the victim, since that is how far it strikes, wherever the pawn is on its own cell.
EmoteEffect* CaptureEmotes::_place_emote(PawnFigure& captor, Vec3 victim, const std::string& emote) const
{
    auto scene = scenes::build(std::string(EmoteEffect::SCENES) + emote);
    if (!scene)
        return nullptr;
    auto& effect = static_cast<EmoteEffect&>(captor.socket.add_child(std::move(scene)));
    effect.join_group(SeatGestures::EMOTE_EFFECTS);
    // The height is dropped so that the direction lies flat on the board. The tiny z component
    // avoids normalizing a zero vector when the captor already stands at the victim's place. For a
    // victim straight along +x, the direction is about (1, 0, 0), and the emote stands one cell
    // pitch on the near side.
    const Vec3 to_victim = (victim - effect.global_position()) * Vec3(1, 0, 1);
    effect.set_global_position(victim - glm::normalize(to_victim + Vec3(0, 0, 1e-6f)) * LudoBoardLayout::CELL_PITCH);
    effect.look_at(victim);
    effect.set_speed_boost(_move_speed);
    return &effect;
}

Task<> CaptureEmotes::_play_and_wait(ShownPawn captor, CaptureInfo capture)
{
    constexpr double TUTORIAL_CAPTURE_GRACE_SEC = 0.4; // for the player to notice the tip
    const auto* emote = _emotes.get_equipped_definition_for_seat(EmoteManager::Category::CAPTURE, captor.player);
    if (!emote)
        co_return;
    const auto* tips = find_service<MatchTips>();
    if (tips && tips->is_showing("capture_tip"))
        co_await seconds(TUTORIAL_CAPTURE_GRACE_SEC);
    // The figure is looked up after the pause for the tip, since it may have gone by then.
    PawnFigure* figure = _pawns.get_pawn_body(captor.id);
    if (!figure)
        co_return;
    const Vec3 place =
        _pawns.board_manager->world_position_for_progress(capture.captured_pawn.player, capture.old_progress);
    EmoteEffect* effect = _place_emote(*figure, place, emote->id);
    if (!effect)
        co_return;
    _boostable_effects.emplace_back(*effect);
    // Connected before play(), so that an early impact isn't missed. The values are captured by
    // copy because the handler runs later.
    effect->impact.connect(this, [this, captor, capture, place, impact_sfx = emote->id] {
        service<GameEvents>().sfx_requested.emit(impact_sfx);
        _shake(captor, capture, place);
    });
    auto& events = service<GameEvents>();
    // The setting is tested first, so captures don't count towards the next close-up while
    // close-ups are switched off.
    const bool is_close_up = _pawns.board_tuning.capture_cinematic_enabled && _is_close_up_due();
    if (is_close_up) {
        _capture_cinematic_token++;
        events.capture_cinematic_started.emit(place, glm::normalize(place - figure->position()));
    }
    const Color color = PlayerPalette::shared().main(captor.player);
    _squash_early(*effect, capture);
    if (_pawns.board_tuning.capture_transform_enabled) {
        figure->mesh_root.hide();
        CaptureTransformFx::burst(*figure, color, _move_speed);
        _restore_pawn(*figure, *effect, color);
    }
    // A negative impact time means that the animation has no moment of impact. The shockwave then
    // follows at the end of the animation instead of on the signal.
    const bool has_impact = effect->get_impact_time() >= 0;
    effect->play({.player_id = captor.player, .board = &_pawns});
    // An effect without an animation isn't waited for.
    if (effect->get_animation_length() > 0)
        co_await effect->ready_to_resume;
    if (!has_impact)
        _shake(captor, capture, place);
    if (is_close_up)
        _end_close_up(_capture_cinematic_token);
}

void CaptureEmotes::_shake(const ShownPawn& captor, const CaptureInfo& capture, Vec3 place)
{
    // The captor and all pawns captured in this move are left out of the shockwave, which pushes
    // only the bystanders.
    Ids unmoved = capture.sibling_captured_ids;
    unmoved.add(capture.captured_pawn.id);
    unmoved.add(captor.id);
    _pawns.play_impact_shockwave(place, unmoved);
}

/// Lets the victim duck before the impact, if the settings of the board say so.
Task<> CaptureEmotes::_squash_early(Weak<EmoteEffect> effect, CaptureInfo capture)
{
    // Only a negative delay asks for an early start. With a delay of -0.2 and an impact at 0.5,
    // the victim ducks once playback reaches 0.3.
    const double lead = -_pawns.board_tuning.capture_squash_delay;
    if (lead <= 0 || !_pawns.board_tuning.capture_sink_enabled)
        co_return;
    const double resumes = effect->get_impact_time() > 0 ? effect->get_impact_time() : effect->get_animation_length();
    // The effect can vanish between frames, so it is checked on each pass. A lead longer than the
    // time to the impact gives 0, which means ducking at once.
    while (effect && effect->get_playback_position() < std::max(resumes - lead, 0.0))
        co_await next_frame();
    if (effect)
        _pawns.begin_capture_choreography(capture);
}

/// Shows the pawn again when the emote has ended.
Task<> CaptureEmotes::_restore_pawn(Weak<PawnFigure> captor, Weak<EmoteEffect> effect, Color color)
{
    // The effect's disappearance is the sign that the pawn can return, so this also works if the
    // effect is removed early.
    while (effect)
        co_await next_frame();
    if (!captor)
        co_return;
    captor->mesh_root.show();
    CaptureTransformFx::burst(*captor, color, _move_speed);
}

// The camera ----------------------------------------------------------------------------------------------------------

bool CaptureEmotes::_is_close_up_due()
{
    const int least = std::max(_pawns.board_tuning.capture_cinematic_skip_min, 0);
    // Keeps the range valid if the settings have the maximum below the minimum.
    const int most = std::max(_pawns.board_tuning.capture_cinematic_skip_max, least);
    int& left = _captures_before_next_cinematic;
    if (left < 0)
        left = _random.between(least, most);
    // `left` is the number of captures to let pass. With 1, this capture returns false and leaves
    // 0, and the next one is the close-up; so 1 gives every second capture and 2 every third.
    if (left-- > 0)
        return false;
    left = _random.between(least, most);
    return true;
}

/// Ends the close-up, unless another one has started in the meantime.
Task<> CaptureEmotes::_end_close_up(int token)
{
    co_await seconds(_pawns.board_tuning.capture_cinematic_hold / _move_speed);
    if (token == _capture_cinematic_token)
        service<GameEvents>().capture_cinematic_ended.emit();
}
