/*
 * Stages a capture, from marking the victims to raising them on their new places, and animates
 * undone or skipped moves. Victims are first shown in their captured state, then sink while the
 * captor jumps, and rise again in a detached task that the move doesn't wait for. _shown holds the
 * pawn states that places are computed from, and _fallen the ids whose sinking was started ahead,
 * so that it isn't started twice. Figures may go during a wait, so they are tested or looked up
 * again afterwards.
 */
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/effects/capture_transform_fx.h"
#include "game/table/board/effects/impact_fx.h"
#include "game/table/board/effects/pawn_shockwave.h"
#include "game/table/board/effects/skin_swap_fx.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/pawns/capture_presentation.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/board/pawns/pawn_pace.h"

static constexpr double SLIDE_TURN_SECONDS = 0.18;
/// The last share of the captor's jump to its victim's side, during which it turns to the victim.
static constexpr double FACING_SHARE = 0.45;
/// The first share of the captor's jump, before its victims duck.
static constexpr double DUCK_SHARE = 0.3;
/// How high the pawns around hop when a captor lands, and up to how many cells away.
static constexpr double STOMP_AMPLITUDE = 0.5;
static constexpr double STOMP_REACH = 5;

// Runs before the captor's place is computed, so that the victims already count as captured by
// then. The mark stays until _sink or an undo clears it.
void PawnController::_doom(const CaptureInfo& capture)
{
    const auto doom = [this](const Pawn& victim) {
        _show(victim);
        if (PawnFigure* figure = get_pawn_body(victim.id))
            figure->is_doomed = true;
    };
    Pawn victim = capture.captured_pawn;
    doom(victim);
    for (const int id : capture.sibling_captured_ids)
        if (const Pawn* sibling = _shown.find(id)) {
            victim.id = id;
            victim.player = sibling->player;
            doom(victim);
        }
}

// An id stays in _fallen until capture_pawn_visual runs for that pawn or catch_up_visual clears
// the set, so a second call starts nothing anew. A missing figure needs no test here, because
// _sink returns at once on null.
void PawnController::begin_capture_choreography(const CaptureInfo& capture)
{
    Ids victims = capture.sibling_captured_ids;
    victims.add(capture.captured_pawn.id);
    for (const int id : victims)
        if (!_fallen.contains(id)) {
            _fallen.add(id);
            _sink(get_pawn_body(id));
        }
}

// Needs motion.capture. Without capture_emote_hook, the victims duck partway through a single jump
// and the impact is announced on landing. With it, the captor stops beside the victim until the
// emote has ended, and the impact is announced just before the final jump.
Task<> PawnController::_strike(Weak<PawnFigure> mover, Place to, Jump jump, double hop, PawnMotion motion)
{
    const CaptureInfo capture = *motion.capture;
    const auto announce = [&] { _events.capture_impact.emit(ShownPawn(capture.captured_pawn), motion.pawn); };
    if (capture_emote_hook) {
        co_await _face(mover, to.position, jump, motion.pawn);
        if (!mover)
            co_return;
        Task<> emote = capture_emote_hook(motion.pawn, capture, hop);
        co_await ended(emote);
        if (!mover)
            co_return;
        jump = {std::max(hop, CapturePresentation::blocking_duration(board_tuning)), STOMP_HEIGHT, LINEAR};
        announce();
    }
    // In a jump of 0.5 s the victims start to sink after 0.15 s. After an emote or in a drop from
    // the hand they start at once, since that jump lasts at least blocking_duration to give them
    // time.
    const double duck_delay = capture_emote_hook || jump.is_drop ? 0 : jump.duration * DUCK_SHARE;
    // Runs beside the jump without being awaited, so it holds its own copy of capture.
    _pace(tween(*mover).pause(duck_delay).call([this, capture] { begin_capture_choreography(capture); }));
    co_await _jump(mover, to, jump);
    if (!mover)
        co_return;
    if (motion.old_state != PawnState::MAISON)
        _events.pawn_step.emit(motion.pawn);
    _hit_board(*mover, capture);
    if (!capture_emote_hook)
        announce();
    co_await capture_pawn_visual(capture);
}

Task<> PawnController::_face(Weak<PawnFigure> captor, Vec3 victim, Jump jump, ShownPawn pawn)
{
    const Vec3 place = _place_before(pawn, victim);
    const auto look = [this, &figure = *captor, to_victim = victim - place](double duration) {
        _turn_to(figure, PawnFigure::heading_from_direction(to_victim), duration);
    };
    if (glm::distance(captor->position(), place) < 0.01f) {
        look(FACING_TURN_SECONDS);
        const Tween turning = captor->turning;
        co_await turning;
        co_return;
    }
    // _jump may turn the captor towards its landing place at the start, so the turn to the victim
    // comes last: in a jump of 0.4 s it begins after 0.22 s and takes 0.18 s.
    const double turn = jump.duration * FACING_SHARE;
    _pace(tween(*captor).pause(jump.duration - turn).call([look, turn] { look(turn); }));
    co_await _jump(captor, {place}, jump);
}

/// Returns the cell before the victim or, if it is taken, the nearest free place beside the victim, preferably towards
/// the viewer.
Vec3 PawnController::_place_before(const Pawn& captor, Vec3 victim) const
{
    constexpr float CELL_PITCH = LudoBoardLayout::CELL_PITCH;
    // The captor already has its new progress, so progress - 1 is the cell before the victim's. At
    // progress 0 there is none, and the place one cell back against the facing direction is used.
    const Vec3 before = captor.progress > 0
        ? board_manager->world_position_for_progress(captor.player, captor.progress - 1)
        : victim - board_manager->facing_direction_for_progress(captor) * CELL_PITCH;
    if (!_is_taken(before, captor.id))
        return before;
    const Camera* eye = WorldView::camera_on(*this);
    const Vec3 viewer = eye ? eye->global_position() * Vec3(1, 0, 1) : Vec3(0);
    Vec3 best = before;
    float least = 1e6f;
    for (const float x : {-CELL_PITCH, 0.f, CELL_PITCH})
        for (const float z : {-CELL_PITCH, 0.f, CELL_PITCH}) {
            const Vec3 place = victim + Vec3(x, 0, z);
            // A place 1 unit further from the cell before wins only if it is over 1 / 0.6, about
            // 1.67, units nearer to the viewer. If none qualifies, the taken cell itself is
            // returned.
            const float cost = glm::distance(place, before) + 0.6f * glm::distance(place, viewer);
            if (cost < least && place != victim && LudoBoardLayout::is_on_board(place)
                && !_is_taken(place, captor.id)) {
                least = cost;
                best = place;
            }
        }
    return best;
}

void PawnController::_hit_board(PawnFigure& captor, const CaptureInfo& capture)
{
    const Vec3 place = captor.position();
    show_impact(this, place, _pace.speed());
    CaptureTransformFx::burst(
        captor, PlayerPalette::shared().light(_shown.find(captor.pawn_id)->player), _pace.speed());
    if (capture_emote_hook)
        return;
    Ids unmoved = capture.sibling_captured_ids;
    unmoved.add(capture.captured_pawn.id);
    unmoved.add(captor.pawn_id);
    // 0.5 × (1 - 1 / 5) gives 0.4 one cell away, 0.2 at three cells and 0 at five. Beyond that the
    // value is negative, and _shake_pawns skips the pawn.
    _shake_pawns(place, unmoved, [](double cells) { return STOMP_AMPLITUDE * (1 - cells / STOMP_REACH); });
}

int PawnController::play_impact_shockwave(Vec3 origin, const Ids& exclude_ids)
{
    return _shake_pawns(
        origin, exclude_ids, [this](double cells) { return PawnShockwave::amplitude_for(cells, board_tuning); });
}

// Returns how many pawns were set bouncing: 0 if shockwaves are off or motion is reduced.
// Excluded, hidden and gesturing pawns stay still. amplitude_at gets the horizontal distance in
// cells.
int PawnController::_shake_pawns(Vec3 origin, const Ids& exclude_ids, const std::function<double(double)>& amplitude_at)
{
    if (!board_tuning.shockwave_enabled || Motion::reduced())
        return 0;
    int count = 0;
    for (const Pawn& pawn : _shown) {
        PawnFigure* figure = get_pawn_body(pawn.id);
        if (!figure || exclude_ids.contains(pawn.id) || !figure->mesh_root.is_shown()
            || _gestures.is_performing(pawn.id))
            continue;
        const Vec3 away = (figure->position() - origin) * Vec3(1, 0, 1);
        const double cells = glm::length(away) / LudoBoardLayout::CELL_PITCH;
        const double amplitude = amplitude_at(cells);
        if (amplitude <= 0)
            continue;
        // An earlier bounce drives the same visual_pivot, so it must end before the new one is
        // built.
        figure->bouncing.kill();
        figure->bouncing = _pace(PawnShockwave::build(figure->visual_pivot, pawn.id, amplitude, away,
            PawnShockwave::delay_for(cells, board_tuning), board_tuning));
        count++;
    }
    return count;
}

/// The victim emerges by itself while the match goes on.
Task<> PawnController::_sink(Weak<PawnFigure> victim)
{
    if (!victim)
        co_return;
    const Pawn& pawn = *_shown.find(victim->pawn_id);
    victim->is_doomed = false;
    victim->emerging.kill();
    _gestures.stop_emote(victim->pawn_id);
    // Without sinking, the victim slides to its new place in full view. The slide is stored as
    // sinking too, because that is the tween capture_pawn_visual waits for.
    if (!board_tuning.capture_sink_enabled) {
        const Place place = _place_of(pawn);
        _turn_to(*victim, _rest_heading(pawn, true), SLIDE_TURN_SECONDS);
        victim->set_size(place.scale);
        victim->sinking = _pace(tween(*victim)
                .position(place.position)
                .over(board_tuning.capture_duration)
                .curve(board_tuning.move_transition));
        co_return;
    }
    victim->sinking = _pace(CapturePresentation::build_sink(*victim, board_tuning));
    const Tween sinking = victim->sinking;
    co_await sinking;
    // An undo may have brought the victim back.
    if (!victim || victim->mesh_root.is_visible())
        co_return;
    // The victim is moved and turned while still hidden, and only then rises.
    _regroup(*victim, _place_of(pawn));
    _snap_heading(*victim, pawn);
    victim->emerging = _pace(CapturePresentation::build_emerge(*victim, board_tuning));
    SkinSwapFx::play_at(this, victim->position(), PlayerPalette::shared().light(pawn.player));
}

Task<> PawnController::capture_pawn_visual(CaptureInfo capture)
{
    const int id = capture.captured_pawn.id;
    const Weak<PawnFigure> victim = get_pawn_body(id);
    if (!victim)
        co_return;
    _show(capture.captured_pawn);
    _make_room_for(capture.captured_pawn, 0); // a mine leaves the cell to the pawns beside the victim
    // A captor may have struck several victims at once, which are already sinking.
    if (!_fallen.remove(id))
        _sink(victim);
    // _sink must have set this tween before its own first wait. If it began during the captor's
    // jump, only the rest is waited for, and not the rise.
    const Tween sinking = victim->sinking;
    co_await sinking;
}

// ---------------------------------------------------------------------------------------------------------------------

Task<> PawnController::undo_move_visual(std::vector<PawnChange> changes, int primary_pawn_id)
{
    const auto held = _drag.take_direct_handoff(primary_pawn_id);
    // All new states are shown before the first place is computed, so that pawns sharing a cell
    // are arranged for the final position.
    for (const PawnChange& change : changes) {
        if (const Pawn* shown = _shown.find(change.to.id))
            departing.emit(Pawn(*shown));
        _show(change.to);
    }
    const bool is_animated = board_tuning.direct_jump_duration > 0 && !Motion::reduced();
    std::vector<Tween> flights;
    for (const PawnChange& change : changes) {
        PawnFigure* figure = get_pawn_body(change.to.id);
        if (!figure)
            continue;
        figure->sinking.kill();
        figure->emerging.kill();
        figure->dancing.kill();
        // The killed animations can leave the mesh root turned, so the heading is read back from
        // it. stand() then resets its position, scale and visibility, and a visible mesh root also
        // tells a waiting _sink not to raise the pawn.
        figure->read_heading();
        figure->is_arriving = false;
        figure->is_doomed = false;
        const bool is_held = held && change.to.id == primary_pawn_id;
        const float size = is_held ? held->scale : figure->size();
        if (is_held)
            figure->set_position(held->position);
        figure->stand();
        const Place to = _place_of(change.to);
        if (!is_animated) {
            _snap_heading(*figure, change.to);
            figure->place_at(to.position);
            figure->set_size(to.scale);
            continue;
        }
        const double duration = board_tuning.direct_jump_duration;
        figure->is_moving = true;
        _turn_to(*figure, _rest_heading(change.to, true), std::min(0.18, duration));
        flights.push_back(_pace(tween(*figure)
                .value(0, 1,
                    [figure, from = figure->position(), to, size, height = float(board_tuning.direct_jump_height)](
                        double t) {
                        const float share = float(t);
                        figure->place_at(glm::mix(from, to.position, share) + UP * (height * jump_arc(t)));
                        figure->set_size(std::lerp(size, to.scale, share));
                    })
                .over(duration)
                .curve(SINE_IN_OUT)));
    }
    for (const Tween& flight : flights)
        co_await flight;
    for (const PawnChange& change : changes)
        if (PawnFigure* figure = get_pawn_body(change.to.id))
            figure->is_moving = false;
    _refresh_all_stacks();
    // The zones of the former and the new captor can both change. A negative id means none.
    for (const PawnChange& change : changes)
        for (const int captor : {change.from.captor_id, change.to.captor_id})
            if (captor >= 0)
                refresh_capture_zone(captor);
}

Task<> PawnController::catch_up_visual(PawnList pawns)
{
    _fallen.clear(); // their captures are among the events that are skipped
    // Pawns that aren't shown yet or haven't changed are left out. No pawn is primary here, so
    // none starts from the hand.
    std::vector<PawnChange> changes;
    for (const Pawn& pawn : pawns)
        if (const Pawn* shown = _shown.find(pawn.id); shown && *shown != pawn)
            changes.push_back({*shown, pawn});
    co_await undo_move_visual(std::move(changes), -1);
}
