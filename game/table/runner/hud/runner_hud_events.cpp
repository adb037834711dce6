/*
 * Turns signals of the race into toasts, feed messages, sounds and effects. `_follow_cycles` and
 * `_follow_pawns` make the connections, and most handlers then branch on `_is_own`: what happens
 * to the local seat goes to the hint, what happens to other seats goes to the feed. The start and
 * the end of a cycle both drop a mine drag and the chosen die, so that neither outlives the dice
 * it refers to. Effects tied to a place on the board are shown only if `_on_screen` finds a point
 * for it.
 */
#include "engine/base/translation.h"
#include "engine/ui/control_tween.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/widgets/effects/celebration_fx.h"
#include "game/interface/widgets/effects/screen_flash.h"
#include "game/interface/widgets/effects/shockwave_ring.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/match/match_people.h"
#include "game/table/board/camera/camera_rig.h"
#include "game/table/hud/player_hud.h"
#include "game/table/runner/hud/runner_colors.h"
#include "game/table/runner/hud/runner_hud.h"
#include "game/table/runner/hud/runner_words.h"

// Events of the race, about the player and the others.

using namespace runner_colors;

// Cycles --------------------------------------------------------------------------------------------------------------

void RunnerHud::_follow_cycles()
{
    _race.cycle_opened.connect(this, &RunnerHud::_open_cycle);
    _race.cycle_closed.connect(this, &RunnerHud::_close_cycle);
    _race.move_rejected.connect(this, &RunnerHud::_refuse);
    _race.mine_placed.connect(this, &RunnerHud::_tell_mine);
    // The timer is stopped before the speed is set back, so that a speed-up it is still waiting
    // for can't follow the end of the race.
    _race.race_over.connect(this, [this] {
        _celebrating.stop();
        _speed_up(false);
        _player_hud.refresh_scores();
        _mine_hand.cancel();
        _choice.clear();
    });
    _console.ring.second_ticked.connect(this, [this](int left) {
        constexpr int LAST = RunnerTimerRing::URGENT_MS / 1000;
        _guide();
        // Ticks only while the player could still use the time. The pitch is 1 when `left` equals
        // LAST and rises by 0.12 with each second after that.
        if (left > 0 && left <= LAST && _race.can_act() && !_race.legal_moves_for().empty())
            Sounds::play("sfx_wheel_tick", 1 + 0.12 * (LAST - left));
    });
}

void RunnerHud::_open_cycle(int cycle)
{
    _mine_hand.cancel();
    _choice.clear();
    // Must follow `clear`, which would drop the preselected die again.
    _choice.choose_only_die();
    // The effects run once for each cycle number. If the signal repeats the number last seen, only
    // the drag and the choice are reset.
    if (std::exchange(_last_cycle_seen, cycle) != cycle) {
        for (RunnerDieTile* tile : _console.tiles)
            tile->reveal(0.06 * tile->index);
        if (!Motion::reduced())
            tween(_console.ring).scale(1.12f).over(0.1).then().scale(1).over(0.2);
        if (_race.local_seat >= 0)
            Sounds::play("sfx_roll", 1.2);
        const bool can_move = !_race.legal_moves_for().empty();
        // No prompt to choose a die if one is already preselected or if none can move a pawn.
        if (_race.can_act() && can_move && !_choice.is_preselected())
            _hint.mention(tr("Cycle %d · choisis un dé !", cycle), ink::GOLD);
        for (RunnerDieTile* tile : _console.tiles)
            if (!can_move)
                tile->nudge(0.6 + 0.08 * tile->index); // the dice can still become mines
    }
}

void RunnerHud::_close_cycle()
{
    // After the race, or for a seat that isn't active, no die counts as lost, but the drag and the
    // choice are still cleared below.
    const bool takes_part = !_race.is_over() && _race.session.is_active(_race.local_seat);
    int lost = 0;
    for (RunnerDieTile* tile : _console.tiles)
        if (takes_part && tile->value() > 0 && !_race.is_die_used(tile->index))
            tile->expire(0.04 * lost++);
    _mine_hand.cancel();
    _choice.clear();
    if (lost == 0)
        return;
    Sounds::play("sfx_ui_toggle_off", 0.9);
    _hint.mention(
        lost == 1 ? tr("Temps écoulé · 1 dé non joué") : tr("Temps écoulé · %d dés non joués", lost), NEUTRAL);
}

// Pawns ---------------------------------------------------------------------------------------------------------------

std::optional<Vec2> RunnerHud::_on_screen(Vec3 place) const
{
    // Empty without a camera or for a place behind it, where a projection would give a misleading
    // point. Callers then leave out the effect and keep the message.
    const Camera* eye = WorldView::camera_on(*this);
    return eye && !eye->is_behind(place) ? std::optional(eye->project(place)) : std::nullopt;
}

/// Shows that the player has lost a pawn.
void RunnerHud::_hit(std::string text, Color fill, Color light, float trauma)
{
    // The toast, the flash and the buzz come with every loss, the camera shake only if the
    // settings allow it.
    _hint.toast_loss(std::move(text), fill);
    _flash.flash(light, 0.22f);
    if (Motion::shake_allowed())
        _camera.add_trauma(trauma);
    _buzz();
}

void RunnerHud::_follow_pawns()
{
    _race.mine_exploded.connect(this, [this](int seat, int, Vec3 place) {
        if (_is_own(seat))
            _hit(tr("BOUM ! Ton pion retourne au yard"), {1, 0.8f, 0.88f}, {1, 0.55f, 0.6f}, 0.35f);
        else
            _feed.tell(seat, tr("%s saute sur une mine !", name_of_seat(seat)), {1, 0.86f, 0.92f});
        // The ring is shown for every seat's explosion, but 1.6 times as large for the player's
        // own pawn.
        if (const auto point = _on_screen(place)) {
            _shockwave.set_position(*point - 2.f);
            _shockwave.play(ink::PINK, 8, (_is_own(seat) ? 1.6f : 1) * _console.unit(), 0.42, 8);
        }
    });
    _race.mine_shielded.connect(this, [this](int seat) {
        if (_is_own(seat))
            _hint.toast(tr("Le bouclier encaisse la mine !"), LIME);
        else
            _feed.tell(seat, tr("Le bouclier de %s encaisse une mine", name_of_seat(seat)), ink::WHITE);
    });
    _race.bonus_taken.connect(this, [this](int seat, int, BonusType type) {
        if (!_is_own(seat))
            return _feed.tell(seat, tr("%s prend : %s", name_of_seat(seat), bonus_name(type)), ink::WHITE);
        _hint.toast(bonus_text(type, _race.session.config.dice_per_cycle), LIME);
        Sounds::play("sfx_pawn_finished", 1.3);
    });
    _race.pawn_swallowed.connect(this, [this](int seat, int, bool is_shielded) {
        constexpr Color FOAM{0.8f, 0.9f, 1}, SEA{0.5f, 0.75f, 1};
        // Of the four cases only three have a message: a wave held off by another racer's shield
        // passes silently.
        if (_is_own(seat) && is_shielded)
            _hint.toast(tr("Le bouclier encaisse la vague !"), LIME);
        else if (_is_own(seat))
            _hit(tr("La vague a avalé ton pion !"), FOAM, SEA, 0.25f);
        else if (!is_shielded)
            _feed.tell(seat, tr("La vague avale un pion de %s", name_of_seat(seat)), {0.86f, 0.92f, 1});
    });
    _race.pawn_arrived.connect(this, &RunnerHud::_welcome);
    _race.seat_ranked.connect(this, [this](int seat, int place) {
        // Other racers' places aren't announced here; their pawns are reported one by one in
        // `_welcome`.
        if (!_is_own(seat))
            return;
        _hint.toast(tr("Arrivé %s !", place_text(place)), ink::GOLD);
        // Only an offline race starts the timer that leads to the speed-up. `race_over` stops it.
        if (!_race.online)
            _celebrating.start(3);
        _confetti.shower(0.15f * size().x, 0.85f * size().x, -20, 60, 0.8);
        Sounds::play("sfx_reward_claim");
    });
}

void RunnerHud::_welcome(int seat, int, Vec3 place)
{
    constexpr float UP = -90, SPREAD = 70;
    // Scores change with any seat's pawn, so this comes before the branch for other seats.
    _player_hud.refresh_scores();
    Sounds::play("sfx_pawn_finished", _is_own(seat) ? 1 : 1.15);
    if (!_is_own(seat))
        return _feed.tell(seat, tr("%s : un pion arrivé", name_of_seat(seat)), ink::WHITE);
    if (const auto point = _on_screen(place))
        _confetti.confetti(*point, 26, UP, SPREAD);
    const int home = RuleEngine::count_finished_pawns(seat, _race.board_manager->all_pawns);
    // A seat already in the finish order gets no pawn count, as `seat_ranked` brings a toast with
    // its place.
    if (!_race.session.finish_order.contains(seat))
        _hint.toast(tr("Un pion arrivé ! (%d/4)", home), {0.86f, 0.98f, 0.72f});
}
