/*
 * Runs a spin from the button to the closed result. `_spin` starts the wheel and asks the back
 * end; the answer is left in `_pending` or `_pending_error`, where `process` finds it once the
 * wheel may land. When the animator has stopped, `_stopped` either shows the error or starts
 * `_reveal`, which celebrates, grants the prize and opens the result. `_recover` feeds an earlier,
 * unseen prize into the same path. `_pending` must stay set until the celebration is over, because
 * the effects read it.
 */
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/prizes/wheel/fortune_wheel_screen.h"
#include "game/table/nameplate/rarity_frame.h"

namespace {

/// How the wheel slows down, as passed to `WheelSpinAnimator::land_on`.
struct Deceleration {
    double least_seconds, power;
};

}

// The rarer the prize, the longer the wheel creeps, and the longer the prize stays hidden after it has stopped.
static constexpr Deceleration DECEL_BY_RARITY[] = {
    {3.0, 2.6}, {3.3, 2.7}, {3.7, 2.9}, {4.3, 3.1}, {5.0, 3.4}, {5.4, 3.6}};
// In seconds, and indexed by rarity like the table above. Both need an entry for each rarity that
// a result can have.
static constexpr double SUSPENSE_BY_RARITY[] = {0.25, 0.4, 0.55, 0.8, 1.1, 1.2};

static bool _is_legend(const WheelResult& result)
{
    // A jackpot is celebrated like a legendary prize, whatever its rarity.
    return result.rarity >= Rarity::LEGENDARY || result.jackpot;
}

// ---------------------------------------------------------------------------------------------------------------------
// Turning

Task<> FortuneWheelScreen::_spin()
{
    // Also turns away a second press, since `_start_turning` leaves IDLE before the first wait.
    if (_state != IDLE || !_wheel)
        co_return;
    // Must be cleared before the wheel starts, or `process` would land on the previous result or
    // report an old error.
    _pending.reset();
    _pending_error.clear();
    _recovered = false;
    Sounds::play("sfx_wheel_start");
    _start_turning();
    auto [error, result] = co_await service<FortuneWheelManager>().spin_async(_wheel->id);
    _pending_error = error;
    // Nothing is shown yet: `process` lets the wheel run out, and `_stopped` then shows the
    // message.
    if (!error.empty())
        co_return;
    // Has to be found out before `result` is moved from.
    const bool is_shown = _wheel->segment_index(result.segment_id) >= 0;
    _pending = std::move(result);
    if (is_shown)
        co_return;
    _animator.stop_freely(0.8); // the wheel has changed in the meantime, and lacks that slice
    // Skips `_land`, which needs the slice. `_stopped` still finds `_pending` and reveals the
    // prize, only without lighting a slice.
    _enter(LANDING);
}

// Starts from the wheel's present angle, so it doesn't jump, and from the present slice, so the
// first frame doesn't tick. `_recover` sets `_pending` before calling this; `_spin` fills it in
// later.
void FortuneWheelScreen::_start_turning()
{
    _wheel_view.clear_focus();
    _last_tick_index = _wheel_view.index_under_pointer();
    _tick_sound_budget = 0;
    _animator.start(_wheel_view.wheel_rotation_deg());
    set_process(true);
    _enter(REQUESTING);
}

void FortuneWheelScreen::process(double seconds)
{
    // The view has to turn first, because `_tick` asks it which slice is under the pointer.
    _wheel_view.set_wheel_rotation_deg(_animator.advance(seconds));
    _tick(seconds);
    // As long as there is neither a result nor an error, the wheel keeps turning. Entering LANDING
    // ensures that this is decided once per spin.
    if (_state == REQUESTING && _animator.can_land()) {
        if (_pending)
            _land();
        else if (!_pending_error.empty()) {
            _animator.stop_freely(1.2);
            _enter(LANDING);
        }
    }
    if (!_animator.is_running())
        _stopped();
}

/// The slice of a look that was won may already show the next look. Puts the won one back before the wheel stops there;
/// at full speed, nobody notices.
void FortuneWheelScreen::_land()
{
    // Can't be negative: `_spin` and `_recover` check for the slice first, and until the wheel
    // stops, `_adopt_wheel` accepts only equal slices.
    const int index = _wheel->segment_index(_pending->segment_id);
    const auto& segment = _wheel->segments[std::size_t(index)];
    if (!segment.jackpot && segment.reward != _pending->reward) {
        // The definition is shared with the manager, so a copy is changed. Its slices then differ
        // from the manager's, which makes `_adopt_wheel` show the current ones after the result.
        auto shown = std::make_shared<FortuneWheelDefinition>(*_wheel);
        shown->segments[std::size_t(index)].reward = _pending->reward;
        _wheel = std::move(shown);
        _wheel_view.set_definition(_wheel);
    }
    const auto [least_seconds, power] = DECEL_BY_RARITY[_pending->rarity];
    _animator.land_on(_wheel_view.target_rotation_for(index, _pending->landing_offset), least_seconds, power);
    Sounds::play("sfx_wheel_slowdown");
    _enter(LANDING);
}

/// Each edge hits the pointer, but only a limited number of them per second can be heard.
void FortuneWheelScreen::_tick(double seconds)
{
    constexpr double MAX_TICK_SOUNDS_PER_SEC = 14, FASTEST = 900;
    // At 60 frames per second, each frame adds 14/60, about 0.23, so a tick can be heard again
    // after five frames.
    _tick_sound_budget += seconds * MAX_TICK_SOUNDS_PER_SEC;
    const int index = _wheel_view.index_under_pointer();
    // Stores the new slice and compares the old one. Several edges passed within one frame count
    // as a single tick.
    if (std::exchange(_last_tick_index, index) == index) {
        _tick_sound_budget = std::min(_tick_sound_budget, 1.0);
        return;
    }
    // The slower the wheel, the stronger the kick: at a velocity of 450 it is 0.5, at 900 or more
    // the minimum of 0.25, and close to 1 just before the wheel stops.
    _wheel_view.kick_pointer(std::clamp(1 - _animator.velocity() / FASTEST, 0.25, 1.0));
    if (_tick_sound_budget < 1)
        return;
    _tick_sound_budget = 0;
    Sounds::play("sfx_wheel_tick", chance().between(0.95, 1.08));
}

void FortuneWheelScreen::_stopped()
{
    // Without this, `process` would call `_stopped` again on the next frame and reveal the prize
    // twice.
    set_process(false);
    if (_pending) {
        Sounds::play("sfx_wheel_stop");
        _reveal();
        return;
    }
    _enter(IDLE);
    // The exchange empties the stored error, so it is shown once.
    if (!_pending_error.empty())
        _show_error(std::exchange(_pending_error, ""));
}

// ---------------------------------------------------------------------------------------------------------------------
// Revealing the prize

Task<> FortuneWheelScreen::_reveal()
{
    _enter(SUSPENSE);
    // A copy, because `_pending` is reset below while the result is still needed.
    const WheelResult result = *_pending;
    co_await seconds(SUSPENSE_BY_RARITY[result.rarity]);
    _enter(REVEAL);
    if (const int index = _wheel ? _wheel->segment_index(result.segment_id) : -1; index >= 0)
        co_await _light_winner(index, result.rarity);
    if (_is_legend(result))
        co_await _celebrate_legend();
    else if (result.rarity == Rarity::EPIC) {
        _flash_up(0.35f);
        _throw_confetti(48);
    }

    auto& wheel = service<FortuneWheelManager>();
    // The prize is granted only now, after the player has seen it. Leaving during the suspense is
    // blocked.
    const auto grant = wheel.finalize(result.transaction_id);
    _pending.reset();
    if (!grant.error.empty()) {
        _result_closed();
        _show_error(grant.error);
        co_return;
    }
    if (grant.is_duplicate)
        Sounds::play("sfx_wheel_duplicate");
    Sounds::play(result.rarity >= Rarity::LEGENDARY ? "sfx_wheel_reward_legendary"
            : result.rarity == Rarity::EPIC         ? "sfx_wheel_reward_epic"
            : result.rarity >= Rarity::RARE         ? "sfx_wheel_reward_rare"
                                                    : "sfx_wheel_reward_common");
    // Waiting prizes come first: without the offer of another spin, the player continues, which
    // leads to `_recover`.
    const bool can_spin_again = wheel.has_spin_available() && wheel.unrevealed_transactions().empty();
    _result_modal.show_result(grant, can_spin_again, _recovered);
}

Task<> FortuneWheelScreen::_light_winner(int index, int rarity)
{
    constexpr float DIM = 0.8f;
    // A blink takes 0.22 seconds, so this lasts 0.66 seconds from epic upwards and 0.44 below. The
    // slice stays lit at 0.6 until `clear_focus`.
    const int blinks = rarity >= Rarity::EPIC ? 3 : 2;
    for (int i = 0; i < blinks; i++) {
        _wheel_view.set_focus(index, 1, DIM);
        co_await seconds(0.12);
        _wheel_view.set_focus(index, 0.25f, DIM);
        co_await seconds(0.1);
    }
    _wheel_view.set_focus(index, 0.6f, DIM);
}

Task<> FortuneWheelScreen::_celebrate_legend()
{
    const WheelResult result = *_pending;
    co_await seconds(0.35);
    if (Motion::shake_allowed())
        MotionPresets::impact_shake(_content, 6, 0.3);
    _flash_up(0.5f);
    _banner.set_text(result.jackpot ? tr("JACKPOT !") : upper(Rarity::display_name(result.rarity)));
    _banner.override_theme("text", rarity_color(result.rarity).lightened(0.2f));
    _banner.show();
    _banner.set_opacity(1);
    _banner.set_scale(0.3f);
    // Not awaited, so the banner grows past its size and settles while the confetti flies. The
    // wait of one second below leaves it readable before it fades.
    tween(_banner)
        .scale(1.12f)
        .over(Motion::dur(0.28))
        .curve(BACK_OUT)
        .then()
        .scale(1)
        .over(Motion::dur(0.15))
        .curve(SINE_OUT);
    _throw_confetti(110);
    if (result.jackpot)
        Sounds::play("sfx_wheel_jackpot");
    co_await seconds(1);
    co_await tween(_banner).opacity(0).over(Motion::dur(0.25));
    _banner.hide();
}

void FortuneWheelScreen::_flash_up(float peak)
{
    if (!Motion::reduced())
        tween(_flash).opacity(peak).over(0.08).then().opacity(0).over(0.32);
}

void FortuneWheelScreen::_throw_confetti(int count)
{
    const Vec2 from = size() * Vec2(0.5f, 0.42f);
    // Needs `_pending`, so it can't be called after `_reveal` has reset it.
    _fx_layer.palette = {rarity_color(_pending->rarity), Color(), {1, 0.85f, 0.3f}};
    _fx_layer.confetti(from, count, -90, 140, {.speed = {380, 720}, .life = {1.4f, 1.6f}, .drag = 0, .gravity = 900});
}

/// Gets ready for the next spin, and shows what has changed in the meantime.
void FortuneWheelScreen::_result_closed()
{
    // IDLE comes first, because `_adopt_wheel` takes over changed slices only while the wheel is
    // still.
    _enter(IDLE);
    _wheel_view.clear_focus();
    _adopt_wheel();
}

/// Reveals the next prize that was won but not seen yet.
void FortuneWheelScreen::_recover()
{
    // Takes one prize at a time, the first in the list. Closing its result calls this again, until
    // none is left.
    auto& wheel = service<FortuneWheelManager>();
    const auto waiting = wheel.unrevealed_transactions();
    if (_state != IDLE || waiting.empty())
        return;
    _pending = wheel.describe_transaction(waiting.front());
    _pending_error.clear();
    _recovered = true;
    // The wheel turns for an old prize only if it is the same wheel and still has the slice.
    // Otherwise, the prize is revealed without turning.
    if (_wheel && _pending->wheel_id == _wheel->id && _wheel->segment_index(_pending->segment_id) >= 0)
        _start_turning();
    else
        _reveal();
}

// ---------------------------------------------------------------------------------------------------------------------

Task<> FortuneWheelScreen::_watch_ad()
{
    if (_state != IDLE || !_wheel)
        co_return;
    _enter(AD);
    auto& wheel = service<FortuneWheelManager>();
    // Copied, because `_wheel` may be replaced while the video plays: `_adopt_wheel` treats AD as
    // still.
    const std::string id = _wheel->id;
    const auto [refusal, nonce] = co_await wheel.begin_ad_spin_async(id);
    std::string error = refusal;
    if (error.empty())
        error = co_await wheel.watch_ad_async(id, nonce);
    // Needed on failure as well, or the buttons would stay disabled. `_recover` also requires it.
    _enter(IDLE);
    _adopt_wheel();
    if (error.empty())
        _recover();
    else
        _show_error(error);
}
