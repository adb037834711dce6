/*
 * Waits while a pawn is held, then asks for its menu through GameEvents. The timer, a movement
 * beyond the threshold or an immediate request in begin leads to _open, unless a release or
 * another press ends the hold first. _pawn marks the hold, and the running timer means that the
 * menu has not been requested yet.
 */
#include "game/table/board/hand/pawn_long_press.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/interface/display/display_metrics.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/input_order.h"
#include "game/table/board/pawns/pawn_controller.h"

void PawnLongPress::ready()
{
    _timer.timeout.connect(this, &PawnLongPress::_open);
    const auto listen = [this](const InputEvent& event) { return _pawn >= 0 && _on_input(event); };
    tree().input().listen(*this, Input::FIRST, listen, input_order::LONG_PRESS);
}

void PawnLongPress::begin(int pawn_id, const InputEvent& press, bool at_once)
{
    end();
    if (press.kind != InputEvent::Kind::PRESS)
        return;
    _pawn = pawn_id;
    _place = press.position;
    if (at_once)
        _open();
    else
        _timer.start(PIE_LONG_PRESS_SECONDS);
}

void PawnLongPress::end()
{
    _pawn = -1;
    _timer.stop();
}

/// Returns true to keep the movement that opens the menu from the camera.
bool PawnLongPress::_on_input(const InputEvent& event)
{
    if (event.is_tap_up() || event.kind == InputEvent::Kind::PRESS) // a second finger begins a pinch
        end();
    if (event.kind != InputEvent::Kind::MOVE || !_timer.is_running())
        return false;
    const auto* metrics = find_service<DisplayMetrics>();
    // At a scale of 2 the pointer must move more than 40 pixels, without metrics more than 20. The
    // floor of 0.5 keeps the threshold from falling below 10.
    const float scale = std::max(metrics ? metrics->scale_factor : 1, 0.5f);
    if (glm::distance(event.position, _place) <= PIE_DRAG_THRESHOLD_PX * scale)
        return false;
    _open();
    return true;
}

void PawnLongPress::_open()
{
    // Stopping the timer keeps later movements from requesting the menu again, since _pawn stays
    // set until the hold ends.
    _timer.stop();
    const auto* view = WorldView::around(*this);
    const Camera* eye = view ? view->camera() : nullptr;
    const PawnFigure* figure = _pawns.get_pawn_body(_pawn);
    const Vec2 middle = view ? view->size() * 0.5f : Vec2(0);
    service<GameEvents>().pawn_pie_requested.emit(
        _pawn, eye && figure ? eye->project(figure->global_position()) : middle, true);
}
