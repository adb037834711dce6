/*
 * Changes scenes behind a growing disc. `go_to` covers the screen, swaps the scene, waits for
 * `continue_reveal` if asked to, and shrinks the disc again. `_is_busy` admits one transition at a
 * time, and the blocker catches input meanwhile.
 */
#include "game/interface/display/transition_manager.h"
#include "engine/base/flow.h"
#include "engine/base/log.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/notices.h"

void TransitionManager::enter()
{
    auto& overlay = add<Layer>(OVERLAY_LAYER);
    _blocker = &overlay.add<Control>();
    _blocker->set_name("TransitionInputBlocker");
    _blocker->place(anchors::FULL);
    _blocker->set_pointer_mode(PointerMode::STOP);
    _blocker->hide();

    _disc = &overlay.add<Panel>();
    _disc->set_name("LiquidCircle");
    _disc->override_theme("panel", StyleBox::flat(FILL_COLOR, CIRCLE_BASE_RADIUS));
    _disc->set_pointer_mode(PointerMode::IGNORE);
    _disc->set_scale(0);
    _disc->hide();
}

// The path is taken by value because the coroutine still needs it after it has been suspended.
Task<bool> TransitionManager::go_to(std::string scene_path, bool hold_before_reveal)
{
    if (_is_busy) {
        log_warning("TransitionManager: go_to({}) ignoré, transition déjà en cours.", scene_path);
        co_return false;
    }
    Raised busy(_is_busy);
    _may_reveal = !hold_before_reveal;

    // The disc grows from the centre of the lower edge until it extends a little beyond the upper corners.
    const Vec2 view = _disc->interface().size();
    const Vec2 pivot(view.x / 2, view.y);
    const float radius = CIRCLE_BASE_RADIUS;
    _disc->place(anchors::TOP_LEFT, {pivot.x - radius, pivot.y - radius, pivot.x + radius, pivot.y + radius});
    _disc->show();
    _blocker->show();
    // In a view of 360x800, the upper corners are 820 from the pivot, so the disc grows to a
    // radius of 861.
    co_await _scale_disc(std::hypot(pivot.x, pivot.y) / radius * 1.05f, FILL_DURATION);

    auto scene = scenes::build(scene_path);
    const bool has_changed = scene != nullptr;
    if (has_changed)
        tree().change_scene(std::move(scene));
    else {
        log_warning("TransitionManager: échec du changement de scène vers {}.", scene_path);
        // No new scene is there to call `continue_reveal`, so the wait is dropped.
        _may_reveal = true;
    }
    co_await frames(2);
    screen_covered.emit();
    // The release may have come already, while the disc was growing. Waiting for the signal then
    // would never end.
    if (!_may_reveal)
        co_await _released;
    if (hold_before_reveal)
        co_await frames(2);
    co_await _scale_disc(0, REVEAL_DURATION);
    _disc->hide();
    _blocker->hide();
    // Lowered before the signal, so that a handler can start the next transition.
    busy.lower();
    transition_finished.emit();
    if (!has_changed)
        Notices::screen_failed();
    co_return has_changed;
}

void TransitionManager::continue_reveal()
{
    // The flag serves a `go_to` that hasn't reached its wait yet, the signal one that is waiting.
    _may_reveal = true;
    _released.emit();
}

Tween TransitionManager::_scale_disc(float scale, double length)
{
    return tween(_disc).scale(scale).over(length).curve(CUBIC_IN_OUT);
}
