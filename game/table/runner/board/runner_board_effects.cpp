/*
 * Plays short effects on the board when the controller reports mines, bonuses, swallowed pawns and
 * arrivals. _connect_effects ties each signal to its effect, and the widgets added here free
 * themselves when their fade ends. Bonus, arrival and mine-placing effects are dropped under
 * reduced motion. Bonuses, swallowed pawns and arrivals bring their own position, and a zero
 * vector there means that nothing is drawn.
 */
#include "engine/world/light.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/runner/board/runner_board_view.h"
#include "game/table/runner/board/runner_shapes.h"
#include "game/table/variant_marks/effects.h"

using marks::CELL_PITCH;

static constexpr Color GOLD = ink::GOLD;

void RunnerBoardView::_connect_effects()
{
    // Serves both mine signals, so a shielded explosion looks like any other. The light's energy
    // falls from 4 to 0 in half a second, passing 2 halfway, while colour and range stay. The
    // tween outlives this call, so it holds its own copy of glare.
    const auto blast = [this](int, int cell) {
        const Vec3 place = ring_world_position(cell);
        marks::explode(*this, place, true);
        auto& light = add<PointLight>();
        light.set_position(place + UP * CELL_PITCH);
        const PointLight::Light glare{.color = {1, 0.5f, 0.25f}, .energy = 4, .range = 6 * CELL_PITCH};
        tween(light)
            .value(1, 0,
                [&light, glare](
                    double share) { light.set_light({glare.color, glare.energy * float(share), glare.range}); })
            .over(0.5)
            .call([&light] { light.queue_free(); });
    };
    controller->mine_exploded.connect(this, blast);
    controller->mine_shielded.connect(this, blast);
    controller->mine_placed.connect(this, [this](const RunnerMineRecord& mine) {
        // Comes before the motion test because the board must be refreshed even when the ring is
        // left out.
        refresh();
        if (!Motion::reduced())
            _spread_ring(ring_world_position(mine.cell), runner_shapes::mine_color(mine.seat), 2.6f, 0.45);
    });
    controller->bonus_taken.connect(this, [this](int, int, BonusType type, Vec3 place) {
        refresh();
        _burst(type, place);
    });
    controller->pawn_swallowed.connect(
        this, [this](int seat, int, bool is_shielded, Vec3 place) { _splash(seat, is_shielded, place); });
    controller->pawn_arrived.connect(this, [this](int, int, Vec3 place) { _welcome(place); });
}

void RunnerBoardView::_spread_ring(Vec3 place, Color color, float to, double seconds)
{
    marks::send_wave(*this, place, {.color = color, .seconds = seconds, .to = to});
}

void RunnerBoardView::_burst(BonusType type, Vec3 place)
{
    if (Motion::reduced() || place == Vec3(0))
        return;
    const Color color = runner_shapes::color_of(type);
    marks::throw_sparks(*this, place + UP * (0.3f * CELL_PITCH), color, 14);
    auto& glow = marks::add_part(*this, "BonusGlow", marks::ball(0.35f), place + UP * (0.3f * CELL_PITCH), color);
    glow.set_scale(CELL_PITCH);
    tween(glow).position(place + UP * (1.3f * CELL_PITCH)).scale(2.2f * CELL_PITCH).over(0.4).curve(QUAD_OUT);
    // Runs beside the tween above, which lifts the glow by one cell and enlarges it. Both take 0.4
    // seconds: if this one were shorter, it would free the glow in the middle of its rise.
    tween(glow).value(0.9, 0, [&glow](double opacity) { glow.set_opacity(float(opacity)); }).over(0.4).call([&glow] {
        glow.queue_free();
    });
}

// Unlike the bonus and arrival effects, this one doesn't test for reduced motion itself. A
// shielded pawn gets the shield's colour and no sound, any other a lighter shade of its seat's
// colour and the capture sound.
void RunnerBoardView::_splash(int seat, bool is_shielded, Vec3 place)
{
    if (place == Vec3(0))
        return;
    const Color color =
        is_shielded ? runner_shapes::BONUS_SHIELD_COLOR : PlayerPalette::shared().main(seat).lightened(0.3f);
    _spread_ring(place, color, 3, 0.5);
    marks::throw_sparks(*this, place + UP * (0.2f * CELL_PITCH), color, 18);
    if (!is_shielded)
        Sounds::play("sfx_capture", 0.7);
}

/// Shows a golden ring that rises around a pawn that has arrived.
void RunnerBoardView::_welcome(Vec3 place)
{
    if (Motion::reduced() || place == Vec3(0))
        return;
    auto& ring =
        marks::add_part(*this, "Arrival", marks::flat_ring(0.35f, 0.45f), place + UP * (0.05f * CELL_PITCH), GOLD);
    ring.set_scale(CELL_PITCH);
    tween(ring).position(place + UP * (1.2f * CELL_PITCH)).scale(2.2f * CELL_PITCH).over(0.6).curve(QUAD_OUT);
    // Must last as long as the rise above, since its end frees the ring.
    tween(ring).value(0.95, 0, [&ring](double opacity) { ring.set_opacity(float(opacity)); }).over(0.6).call([&ring] {
        ring.queue_free();
    });
}
