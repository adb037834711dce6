/*
 * Runs the slow preparation of scenes on a worker and keeps the results until memory runs low.
 * `goto_scene` starts it without waiting, then hands the path to the match launcher or leaves it
 * in `_pending` for the loading screen to consume.
 */
#include "game/interface/navigation/scene_loader.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "game/interface/display/transition_manager.h"
#include "game/interface/navigation/match_launcher.h"

void SceneLoader::ready()
{
    if (auto* device = find_service<Device>())
        device->memory_low.connect(this, &SceneLoader::forget_prepared);
}

bool SceneLoader::is_prepared(const std::string& scene_path) const
{
    // A scene without a `prepare` step counts as prepared, an unknown one does not.
    return scenes::exists(scene_path) && (!scenes::about(scene_path).prepare || _prepared.contains(scene_path));
}

Task<bool> SceneLoader::prepare(std::string scene_path)
{
    if (is_prepared(scene_path))
        co_return true;
    if (!scenes::exists(scene_path))
        co_return false;
    co_return co_await _flights[scene_path].join([&] { return _prepare(scene_path); });
}

Task<bool> SceneLoader::_prepare(std::string scene_path)
{
    auto prepared = co_await service<Worker>().run(scenes::about(scene_path).prepare);
    if (!prepared)
        co_return false;
    _prepared[scene_path] = std::move(prepared);
    co_return true;
}

Task<bool> SceneLoader::goto_scene(std::string scene_path)
{
    prepare(scene_path); // runs during the animation that follows
    auto* board = find_service<MatchLauncher>();
    if (board && (board->can_launch() || board->is_launching())) {
        // Read before `launch_match` changes the answer. A repeated call during a launch returns
        // false.
        const bool is_first = !board->is_launching();
        _pending.clear();
        board->launch_match(scene_path);
        co_return is_first;
    }
    auto& transition = service<TransitionManager>();
    const bool is_free = !transition.is_busy();
    // While another transition runs, `_pending` may belong to it and must not be overwritten.
    if (is_free)
        _pending = scene_path;
    const bool has_gone = co_await transition.go_to(std::string(LOADING_SCENE), true);
    // Clears only what this call has stored, so that no scene stays pending after a failed
    // transition.
    if (is_free && !has_gone)
        _pending.clear();
    co_return has_gone;
}
