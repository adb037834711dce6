/*
 * Prepares likely screens while the player is at home, and logs how long a change of screen takes.
 * `_prefetch_if_home` starts `_prefetch`, which handles one scene after another and gives way to
 * real screen changes. Without a display, neither prefetching nor timing takes place.
 */
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/scene_loader.h"

// Screens are prepared on another thread.

/// Returns the scenes to prepare in advance, the most visited first.
static std::vector<std::string> _scenes_to_prefetch()
{
    const auto place = [](const std::string& path) { return scenes::about(path).prefetch; };
    auto paths = scenes::all();
    // `prefetch` is a rank: 0 leaves a scene out, and lower ranks come first. Ranks 3, 0 and 1
    // give the scenes ranked 1, then 3.
    std::erase_if(paths, [&](const std::string& path) { return place(path) == 0; });
    std::ranges::sort(paths, {}, place);
    return paths;
}

static bool _has_display()
{
    const auto* device = find_service<Device>();
    return device && device->facts().has_display;
}

void NavStack::_prefetch_if_home()
{
    // `hold_prefetch` sets the same flag, so a hold and a running round both prevent a new one.
    if (current_scene_path() == MAIN_MENU_SCENE && !_is_prefetching && _has_display())
        _prefetch();
}

Task<> NavStack::_prefetch()
{
    const Raised prefetching(_is_prefetching);
    co_await seconds(PREFETCH_DELAY_SEC);
    for (const std::string& path : _scenes_to_prefetch()) {
        while (_is_loading)
            co_await next_frame();
        // Checked again for each scene, as the player may have moved on during the waits.
        if (read_state().busy || current_scene_path() == MATCH_SCENE)
            break;
        co_await service<SceneLoader>().prepare(path);
    }
}

static std::string _file_name(const std::string& path)
{
    return path.substr(path.rfind('/') + 1);
}

/// Logs how long the player waits for a screen.
Task<> NavStack::_report_time(std::string to)
{
    if (!_has_display())
        co_return;
    using Clock = std::chrono::steady_clock;
    const auto requested = Clock::now();
    const auto waited = [requested] { return std::chrono::duration<double, std::milli>(Clock::now() - requested); };
    const std::string from = current_scene_path();
    // Asked before the wait, because opening the screen may itself prepare it.
    const char* source = service<SceneLoader>().is_prepared(to) ? "cache" : "chargé";
    co_await tree().scene_changed;
    if (current_scene_path() != to)
        co_return; // the screen failed to open
    const double ready = waited().count();
    co_await tree().drawn;
    log_trace("[NavPerf] {} -> {} : écran prêt {:.0f} ms, 1re image {:.0f} ms ({})", _file_name(from), _file_name(to),
        ready, waited().count(), source);
}
