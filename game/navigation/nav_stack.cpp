/*
 * Keeps the paths of the screens beneath the current one and carries out changes of scene. push,
 * replace, back and reset each work out a new stack and hand it to _go, which installs it at once
 * and passes the former one on, so that a failed change can put it back. Requests made while
 * _is_loading is set are dropped. When simulated, only the stack and the simulated path change.
 */
#include "game/navigation/nav_stack.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/display/notices.h"
#include "game/navigation/scene_loader.h"
#include "game/widgets/dialogs/exit_confirm_modal.h"

void NavStack::push(const std::string& scene_path)
{
    auto stack = _stack;
    const std::string current = current_scene_path();
    const auto differs = [&](const std::string& path) { return path != current; };
    // Counts the entries at the top of the stack that equal the current path: for A, B, B with B
    // as current it is 2. The path is pushed again only while that count is below MAX_CONSECUTIVE,
    // which bounds how often back leads to the same screen in a row.
    const auto repeated = std::find_if(stack.rbegin(), stack.rend(), differs) - stack.rbegin();
    if (!current.empty() && repeated < MAX_CONSECUTIVE)
        stack.push_back(current);
    _go(scene_path, std::move(stack));
}

void NavStack::replace(const std::string& scene_path)
{
    _go(scene_path, _stack);
}

void NavStack::back()
{
    if (_is_loading)
        return;
    // With nothing beneath, the main menu asks before the app is left; from elsewhere the way back
    // is the home tab.
    if (_stack.empty()) {
        _perform(current_scene_path() == MAIN_MENU_SCENE ? Back::CONFIRM_EXIT_APP : Back::HOME_TAB);
        return;
    }
    auto stack = _stack;
    const std::string target = stack.back();
    stack.pop_back();
    _go(target, std::move(stack));
}

void NavStack::reset(const std::string& scene_path, std::vector<std::string> beneath)
{
    _go(scene_path, std::move(beneath));
}

void NavStack::_go(const std::string& scene_path, std::vector<std::string> stack)
{
    if (_is_loading || scene_path.empty())
        return;
    // After the swap `stack` holds the former stack, which the tasks below need to undo a failed
    // change.
    std::swap(_stack, stack);
    if (simulated)
        simulated_scene = scene_path;
    else if (scene_path == MATCH_SCENE)
        _start_match(std::move(stack));
    else
        _change(scene_path, std::move(stack));
}

Task<> NavStack::_start_match(std::vector<std::string> former_stack)
{
    if (!co_await service<SceneLoader>().goto_scene(std::string(MATCH_SCENE)))
        _stack = std::move(former_stack);
}

Task<> NavStack::_change(std::string scene_path, std::vector<std::string> former_stack)
{
    _is_loading = true;
    _report_time(scene_path);
    const auto preparation = service<SceneLoader>().prepare(scene_path);
    const bool is_ready = co_await ended(preparation) && preparation.result();
    // The change waits for a deferred call, which holds its own copies of the path, the outcome
    // and the former stack. Loading ends there on success and on failure alike; otherwise _go
    // would refuse every later request.
    tree().defer(*this, [=, this] {
        _is_loading = false;
        if (is_ready && _show(scene_path))
            return;
        log_warning("NavStack: échec du changement de scène vers {}.", scene_path);
        _stack = former_stack;
        Notices::screen_failed();
    });
}

bool NavStack::_show(const std::string& scene_path)
{
    auto screen = scenes::build(scene_path);
    if (!screen)
        return false;
    tree().change_scene(std::move(screen));
    return true;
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
    tree().scene_changed.connect(this, &NavStack::_prefetch_if_home);
    // The signal tells only of later changes; this call covers the scene that is there already.
    tree().defer(*this, [this] { _prefetch_if_home(); });
    if (auto* device = find_service<Device>())
        device->back_requested.connect(this, &NavStack::back_requested);
}

void NavStack::reset_for_tests()
{
    _stack.clear();
    service<SceneLoader>().forget_prepared();
    simulated = _is_loading = false;
    simulated_scene.clear();
    if (_exit_confirm)
        _exit_confirm->hide();
}
