/*
 * Keeps the history of visited screens, each as a scene path with the values of its parameters.
 * The public moves build a target and a new history and pass both to `_go`, which installs the
 * history at once and starts loading. If loading fails, the former history returns. Values travel
 * from a screen's static fields into a visit and go back into the fields just before the screen is
 * built. While `_is_loading` is set, further moves are refused.
 */
#include "game/interface/navigation/nav_stack.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/scene_loader.h"
#include "game/interface/widgets/dialogs/exit_confirm_modal.h"
#include <glm/geometric.hpp>

namespace {

/// Ignores the second tap of a double tap if the first one has opened a new screen or dialog: the second was meant for
/// the old button, not for what has appeared under the finger. A drag is still passed on. After going back, quick taps
/// count as usual.
class SecondTaps : public Node {
    void ready() override
    {
        // A smaller depth means going back, which doesn't start the pause: from 1 to 2 or 2 to 2
        // counts as opening, from 2 to 1 doesn't.
        tree().scene_changed.connect(this, [this] {
            const int depth = service<NavStack>().depth();
            if (depth >= std::exchange(_depth, depth))
                _opened_at = tree().clock().milliseconds();
        });
        tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) { return _holds_back(event); });
    }

    bool _holds_back(const InputEvent& event)
    {
        constexpr int PAUSE_MS = 500;
        constexpr float REACH = 48, DRAG_START = 10;
        // Taken before `_last` is overwritten: for a press, this is the distance from the previous
        // press, for a move, from where the finger went down.
        const float distance = glm::distance(event.position, _last.position);
        if (event.is_tap_down()) {
            const std::int64_t now = tree().clock().milliseconds();
            ModalBase* const dialog = service<NavStack>().topmost_popup();
            const bool is_new = dialog && dialog != _dialog.get();
            // A dialog doesn't change the scene, so it is noticed only at the next press. If a
            // press at 1000 ms opens one, a near press at 1300 is held back and sets `_opened_at`,
            // so another near one at 1600 is held back too.
            if (is_new && distance < REACH && now - _pressed_at < PAUSE_MS)
                _opened_at = now;
            _dialog = dialog;
            _pressed_at = now;
            _last = event;
            return _is_second = distance < REACH && now - _opened_at < PAUSE_MS;
        }
        if (event.is_tap_up())
            _is_second = false;
        else if (_is_second && event.kind == InputEvent::Kind::MOVE && event.finger == _last.finger
            && distance >= DRAG_START) {
            // Ends the pause, so that the repeated press passes this filter and clears
            // `_is_second`. It is sent as a copy, since the filter assigns to `_last` again. The
            // current move then follows it.
            _opened_at -= PAUSE_MS;
            tree().input().dispatch(InputEvent(_last));
        }
        return false;
    }

    int _depth = 0;
    std::int64_t _opened_at = 0; ///< when the screen has opened, or a second tap has met a new dialog
    InputEvent _last; ///< the last press
    std::int64_t _pressed_at = 0; ///< when that was
    Weak<ModalBase> _dialog; ///< the one on top at that moment
    bool _is_second = false; ///< the press was ignored as a second tap
};

}

/// Takes the values out of the screen's fields. These are empty afterwards, even if the screen doesn't open.
NavStack::Visit NavStack::_take_visit(std::string_view scene_path)
{
    Visit visit{std::string(scene_path)};
    for (const scenes::Parameter& parameter : scenes::about(scene_path).parameters)
        visit.values.push_back(parameter.take());
    return visit;
}

void NavStack::_set_fields(const Visit& visit)
{
    const std::vector<scenes::Parameter>& parameters = scenes::about(visit.path).parameters;
    // Values and parameters are matched by index. A visit that has only a path leaves the fields
    // as they are.
    for (std::size_t i = 0; i < visit.values.size(); i++)
        parameters[i].put(visit.values[i]);
}

void NavStack::push(const std::string& scene_path)
{
    History history = _stack;
    const std::string current = current_scene_path();
    const auto differs = [&](const Visit& visit) { return visit.path != current; };
    // Counts the entries at the top that have the current path: 2 for A, B, B if B is current. At
    // the limit the current screen isn't recorded, so a chain of equal screens can't grow
    // endlessly.
    const auto consecutive = std::find_if(history.rbegin(), history.rend(), differs) - history.rbegin();
    // `_shown` has the values with which the screen can be reopened. If the current scene is
    // another one, only its path is known.
    if (!current.empty() && consecutive < MAX_CONSECUTIVE)
        history.push_back(current == _shown.path ? _shown : Visit{current});
    _go(_take_visit(scene_path), std::move(history));
}

void NavStack::replace(const std::string& scene_path)
{
    _go(_take_visit(scene_path), _stack);
}

void NavStack::back()
{
    // During loading, `_stack` already belongs to the coming screen.
    if (_is_loading)
        return;
    if (_stack.empty()) {
        _perform(current_scene_path() == MAIN_MENU_SCENE ? Back::CONFIRM_EXIT_APP : Back::HOME_TAB);
        return;
    }
    History history = _stack;
    Visit target = std::move(history.back());
    history.pop_back();
    _go(std::move(target), std::move(history));
}

void NavStack::reset(const std::string& scene_path, const std::vector<std::string>& beneath)
{
    History history;
    // The lowest comes first: with A, B beneath, going back opens B, then A.
    for (const std::string& path : beneath)
        history.push_back(_take_visit(path));
    _go(_take_visit(scene_path), std::move(history));
}

void NavStack::_go(Visit visit, History history)
{
    if (_is_loading || visit.path.empty())
        return;
    // From here `history` is the former one, kept for a failure. The new one must be in place
    // before the scene changes, because `SecondTaps` then reads the depth.
    std::swap(_stack, history);
    if (simulated) {
        simulated_scene = visit.path;
        _set_fields(visit);
    } else if (visit.path == MATCH_SCENE)
        _start_match(std::move(history));
    else
        _change(std::move(visit), std::move(history));
}

Task<> NavStack::_start_match(History former_history)
{
    if (!co_await service<SceneLoader>().goto_scene(std::string(MATCH_SCENE)))
        _stack = std::move(former_history);
}

Task<> NavStack::_change(Visit visit, History former_history)
{
    _is_loading = true;
    _report_time(visit.path);
    const auto preparation = service<SceneLoader>().prepare(visit.path);
    const bool is_ready = co_await ended(preparation) && preparation.result();
    // Captures copies, as the coroutine may be over when this runs. The flag is cleared first, so
    // that moves made while the new screen is being built are accepted.
    tree().defer(*this, [=, this] {
        _is_loading = false;
        if (is_ready && _show(visit))
            return;
        log_warning("NavStack: échec du changement de scène vers {}.", visit.path);
        _stack = former_history;
        Notices::screen_failed();
    });
}

bool NavStack::_show(const Visit& visit)
{
    _set_fields(visit);
    auto screen = scenes::build(visit.path);
    const bool is_built = screen != nullptr;
    if (is_built)
        tree().change_scene(std::move(screen));
    // Also empties the fields, so that the next visit doesn't inherit them. If nothing was built,
    // `_shown` still describes the screen that stayed.
    Visit shown = _take_visit(visit.path); // without the values that the screen has cleared
    if (is_built)
        _shown = std::move(shown);
    return is_built;
}

std::vector<std::string> NavStack::paths() const
{
    std::vector<std::string> paths;
    for (const Visit& visit : _stack)
        paths.push_back(visit.path);
    return paths;
}

std::string NavStack::destination_label() const
{
    return scenes::about(peek()).name;
}

std::string NavStack::current_scene_path() const
{
    if (simulated)
        return simulated_scene;
    const Node* scene = tree().current_scene();
    return scene ? scenes::path_of(*scene) : "";
}

void NavStack::ready()
{
    _layer = &add<Layer>(LAYER);
    add<SecondTaps>();
    tree().scene_changed.connect(this, &NavStack::_prefetch_if_home);
    tree().defer(*this, [this] { _prefetch_if_home(); });
    if (auto* device = find_service<Device>())
        device->back_requested.connect(this, &NavStack::back_requested);
    // Escape closes a dialog or sheet on every screen, but only a match is left by it.
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) {
        if (event.kind != InputEvent::Kind::KEY_DOWN || event.key != Key::ESCAPE)
            return false;
        ModalBase* dialog = topmost_popup();
        // A dialog goes before a sheet. One that a click outside can't dismiss leaves the key
        // unhandled, even with a sheet open.
        if (dialog ? !dialog->can_dismiss_on_outside_click() : !topmost_sheet())
            return false;
        dialog ? dialog->dismiss() : _close_sheet();
        return true;
    });
}

void NavStack::reset_for_tests()
{
    _stack.clear();
    service<SceneLoader>().forget_prepared();
    // A load that is still marked as running would make `_go` refuse the next move.
    simulated = _is_loading = false;
    simulated_scene.clear();
    if (_exit_confirm)
        _exit_confirm->hide();
}
