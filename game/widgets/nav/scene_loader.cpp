/*
 * Leads into a match in one of two ways: MatchLauncher takes over if it can, or else the loading
 * screen opens and fetches the path from _pending through consume.
 */
#include "game/widgets/nav/scene_loader.h"
#include "engine/scene/tree.h"
#include "game/widgets/nav/match_launcher.h"
#include "game/widgets/nav/scene_loads.h"
#include "game/widgets/nav/transition_manager.h"

Task<bool> SceneLoader::goto_scene(std::string scene_path)
{
    // Loading begins now, beside the animation that follows.
    service<SceneLoads>().request(scene_path);
    auto* board = find_service<MatchLauncher>();
    if (board && board->can_launch()) {
        _pending.clear();
        board->launch_match(scene_path);
        co_return true;
    }
    auto& transition = service<TransitionManager>();
    // Asked before go_to, which may itself make the transition busy. Only a call that found it
    // free sets or clears _pending, so a second one can't take the path from the first.
    const bool is_free = !transition.is_busy();
    // Set before the wait, because the loading screen may ask for it before go_to returns.
    if (is_free)
        _pending = scene_path;
    const bool has_gone = co_await transition.go_to(std::string(LOADING_SCENE), true);
    if (is_free && !has_gone)
        _pending.clear();
    co_return has_gone;
}
