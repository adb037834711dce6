/*
 * Loads screens over several frames and keeps them in _cache. _load serves both the player's moves
 * and the prefetch, and _in_flight keeps the two from requesting one path twice. The prefetch
 * starts from the main menu, works through its list one scene at a time and gives way to the
 * player. _report_time runs beside a change of screen and logs how long it took.
 */
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/widgets/nav/nav_stack.h"

// Screens are loaded beside the main thread, and kept.

/// Loaded in the background, the most visited first.
static constexpr std::string_view PREFETCH_SCENES[] = {
    "scenes/ui/main_menu",
    "scenes/ui/mode_select/mode_select_vs_computer",
    "scenes/ui/mode_select/mode_select_local",
    "scenes/ui/mode_select/mode_select_online",
    "scenes/ui/shop/shop_screen",
    "scenes/ui/missions/missions_screen",
    "scenes/ui/fortune_wheel/fortune_wheel_screen",
    "scenes/ui/battle_pass/battle_pass_screen",
    "scenes/ui/social/profile_screen",
    "scenes/ui/leaderboard/leaderboard_screen",
    "scenes/ui/inventory/inventory_screen",
    "scenes/ui/social/social_hub_screen",
    "scenes/ui/rules/rulebook_screen",
    "scenes/ui/settings/settings_menu",
    "scenes/ui/notifications/notification_center_screen",
    "scenes/ui/events/events_screen",
    "scenes/board/Yard/sm_ludo_blue_2",
};

Task<LoadedScene> NavStack::_load(std::string path)
{
    // A second caller waits for the first and then finds the scene in the cache; if the first
    // failed, it makes a request of its own.
    while (_in_flight.contains(path))
        co_await next_frame();
    if (const auto cached = _cache.find(path); cached != _cache.end())
        co_return cached->second;

    auto& loads = service<SceneLoads>();
    if (!loads.request(path)) {
        log_warning("NavStack: échec du démarrage du chargement de {}.", path);
        co_return LoadedScene();
    }
    _in_flight.insert(path);
    // Asked once a frame, so the game goes on meanwhile.
    while (loads.status(path) == SceneLoads::Status::IN_PROGRESS)
        co_await next_frame();
    _in_flight.erase(path);
    // Read before take, so that the log tells how the load itself ended.
    const auto status = loads.status(path);
    const LoadedScene scene = loads.take(path);
    // A failure isn't kept, so the next visit tries again.
    if (scene)
        _cache[path] = scene;
    else
        log_warning("NavStack: échec du chargement de {} (statut={}).", path, int(status));
    co_return scene;
}

static bool _has_display()
{
    // Without a device or a display there is neither prefetching nor timing.
    const auto* device = find_service<Device>();
    return device && device->facts().has_display;
}

void NavStack::_prefetch_if_home()
{
    // Each return home comes through here, so the flag keeps a second run from starting beside the
    // first. A later run skips what is cached and fetches again what low memory has cleared.
    if (current_scene_path() == MAIN_MENU_SCENE && !_is_prefetching && _has_display())
        _prefetch();
}

Task<> NavStack::_prefetch()
{
    _is_prefetching = true;
    co_await seconds(PREFETCH_DELAY_SEC);
    for (const std::string_view scene : PREFETCH_SCENES) {
        const std::string path(scene);
        if (_cache.contains(path) || !SceneLoads::exists(path))
            continue;
        // The player's own move goes first.
        while (_is_loading)
            co_await next_frame();
        // Looked up after the wait, as the player may be elsewhere by now. Breaking off still
        // clears the flag below, so the next visit home takes up the rest.
        const BackState now = read_state();
        if (now.busy || current_scene_path() == MATCH_SCENE)
            break;
        co_await _load(path);
    }
    _is_prefetching = false;
}

static std::string _file_name(const std::string& path)
{
    // Without a slash, rfind gives npos, and adding 1 wraps to 0: the whole path is returned.
    return path.substr(path.rfind('/') + 1);
}

/// Tells the makers how long the player waits for a screen.
Task<> NavStack::_report_time(std::string to)
{
    if (!_has_display())
        co_return;
    using Clock = std::chrono::steady_clock;
    const auto requested = Clock::now();
    const auto waited = [requested] { return std::chrono::duration<double, std::milli>(Clock::now() - requested); };
    // Start and source are noted before the first wait; afterwards the current scene is another
    // and the cache holds the new one.
    const std::string from = current_scene_path();
    const char* source = _cache.contains(to) ? "cache" : "chargé";
    co_await tree().scene_changed;
    if (current_scene_path() != to)
        co_return; // that one did not open
    // Taken before waiting for the drawing; the second call of waited in the log includes the
    // first image.
    const double ready = waited().count();
    co_await tree().drawn;
    log_trace("[NavPerf] {} -> {} : écran prêt {:.0f} ms, 1re image {:.0f} ms ({})", _file_name(from), _file_name(to),
        ready, waited().count(), source);
}
