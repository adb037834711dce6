/*
 * Follows one press on a die from touch to drop. `press` only remembers the die, `move` turns the
 * press into a drag once the pointer has gone far enough, and `release` reports the die and the
 * cell. `_press_die` is -1 without a press, and `_is_carrying` is set only during a real drag, so
 * a plain tap never shows the ghost or emits `dropped`.
 */
#include "game/table/runner/hud/runner_mine_hand.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/hand/finger_aim.h"
#include <glm/gtc/constants.hpp>

static constexpr float GHOST = 48;

RunnerMineHand::RunnerMineHand(RunnerController& race, RunnerBoardView& view)
    : _race(race),
      _view(view),
      _ghost(add<Drawn>([this](Canvas& canvas) { _draw_mine(canvas); }))
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    _ghost.set_name("MineGhost");
    _ghost.set_size(Vec2(GHOST));
    _ghost.hide();
}

void RunnerMineHand::ready()
{
    // Other racers may take cells during the drag.
    _race.state_changed.connect(this, [this] {
        if (_is_carrying)
            _view.show_mine_cells(true);
    });
}

void RunnerMineHand::press(int die, const InputEvent& event)
{
    _press_die = die;
    _press_pos = event.position;
}

void RunnerMineHand::move(const InputEvent& event)
{
    if (_press_die < 0)
        return;
    // Checked on every move, so a drag also ends when the player may no longer act.
    if (!_race.can_act())
        return cancel();
    if (_is_carrying)
        return _aim(event);
    // Measured from the start of the press: 10 across and 14 down is 17.2 and still a tap, 11 and
    // 15 is 18.6 and starts the drag.
    if (glm::distance(event.position, _press_pos) < MINE_DRAG_THRESHOLD)
        return;
    if (!_race.can_place_mine(_press_die)) {
        // The press is forgotten, so `no_room` comes once and not with every further move.
        const int die = std::exchange(_press_die, -1);
        if (_race.mines_enabled() && !_race.is_die_used(die))
            no_room.emit();
        return;
    }
    // Set before the signal, so that listeners already get the die from `carried_die`.
    _is_carrying = true;
    _view.show_mine_cells(true);
    _ghost.queue_redraw();
    _ghost.show();
    carrying_changed.emit();
    _aim(event);
}

/// Over a free cell, the mine moves to its centre and is smaller, so that the cell remains visible.
void RunnerMineHand::_aim(const InputEvent& event)
{
    const Vec2 point = finger_aim(event.position, event.is_touch());
    const Camera* eye = WorldView::camera_on(*this);
    const int cell = _view.free_cell_at_screen(point, eye);
    _ghost.set_position((cell < 0 ? point : eye->project(_view.ring_world_position(cell))) - GHOST / 2);
    _ghost.set_scale(cell < 0 ? 1 : 0.65f);
    // Vibrates on entering another free cell, not while staying in it or leaving it.
    if (std::exchange(_cell, cell) == cell || cell < 0)
        return;
    if (auto* device = find_service<Device>())
        device->vibrate(10);
}

void RunnerMineHand::release(const InputEvent& event)
{
    // Copied first, as `cancel` resets both. Listeners thus hear `carrying_changed` before
    // `dropped`.
    const int die = carried_die(), cell = _cell;
    cancel();
    if (die >= 0 && !event.is_cancelled)
        dropped.emit(die, cell);
}

void RunnerMineHand::cancel()
{
    // Without a drag this only forgets the press and emits nothing.
    _press_die = _cell = -1;
    if (!std::exchange(_is_carrying, false))
        return;
    _ghost.hide();
    _view.show_mine_cells(false);
    carrying_changed.emit();
}

void RunnerMineHand::_draw_mine(Canvas& canvas) const
{
    constexpr Color BODY{0.1f, 0.12f, 0.24f};
    constexpr int SPIKES = 6;
    const Color color = PlayerPalette::shared().main(_race.local_seat);
    const Vec2 middle(GHOST / 2);
    const float r = 0.32f * GHOST;
    canvas.disc(middle, r + 3, ink::DARK);
    for (int i = 0; i < SPIKES; i++) {
        const float angle = glm::two_pi<float>() * float(i) / SPIKES;
        // Spike 0 points straight up and the others follow clockwise in steps of 60 degrees.
        const Vec2 out(std::sin(angle), -std::cos(angle)), side(out.y, -out.x);
        const Vec2 foot = middle + out * 0.9f * r;
        // The tip is at 23.8 of the 24 units from the middle to the edge. The foot lies inside the
        // body, which is drawn later and covers it.
        const Vec2 spike[]{middle + out * 1.55f * r, foot + side * 0.32f * r, foot - side * 0.32f * r};
        canvas.polyline(spike, 3, ink::DARK, true);
        canvas.polygon(spike, color);
    }
    canvas.disc(middle, r, BODY);
    canvas.disc(middle - Vec2(0, 0.45f * r), 0.22f * r, color);
}
