/*
 * Moves the player from screen to screen and keeps the paths that lead back. push, replace, back
 * and reset each prepare the stack they want and hand it to _go, which puts it in place at once
 * and passes the former one along, so that a failed change can restore it. Screens are loaded in a
 * coroutine and swapped in by a deferred call; matches go through SceneLoader instead. When
 * simulated, only the path is noted.
 */
#include "game/widgets/nav/nav_stack.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/widgets/dialogs/exit_confirm_modal.h"
#include "game/widgets/nav/notices.h"
#include "game/widgets/nav/scene_loader.h"

/// What the back button calls the place that it leads to.
static const std::map<std::string_view, std::string_view> SCREEN_NAMES = {
    {"scenes/ui/main_menu", "Accueil"},
    {"scenes/ui/social/social_hub_screen", "Social"},
    {"scenes/ui/social/messages_screen", "Messages"},
    {"scenes/ui/social/dm_chat_screen", "Conversation"},
    {"scenes/ui/social/groups_screen", "Groupes"},
    {"scenes/ui/social/group_info_screen", "Groupe"},
    {"scenes/ui/social/group_chat_screen", "Conversation"},
    {"scenes/ui/clubs/club_screen", "Club"},
    {"scenes/ui/clubs/club_search_screen", "Clubs"},
    {"scenes/ui/clubs/club_editor_screen", "Éditeur de club"},
    {"scenes/ui/clubs/club_chat_screen", "Conversation"},
    {"scenes/ui/social/match_history_screen", "Historique"},
    {"scenes/ui/social/match_details_screen", "Partie"},
    {"scenes/ui/social/profile_screen", "Profil"},
    {"scenes/ui/social/private_lobby_screen", "Salon"},
    {"scenes/ui/inventory/inventory_screen", "Inventaire"},
    {"scenes/ui/shop/shop_screen", "Boutique"},
    {"scenes/ui/leaderboard/leaderboard_screen", "Classement"},
    {"scenes/ui/missions/missions_screen", "Récompenses"},
    {"scenes/ui/notifications/notification_center_screen", "Notifications"},
    {"scenes/ui/mode_select/mode_select_online", "En ligne"},
};

void NavStack::push(const std::string& scene_path)
{
    // Worked on as a copy, because _go may refuse the move, and then _stack must be as before.
    auto stack = _stack;
    const std::string current = current_scene_path();
    const auto differs = [&](const std::string& path) { return path != current; };
    // Counts how often the current path already stands in a row at the top. With A, B, B and the
    // current screen B it is 2, and B is added again only if MAX_CONSECUTIVE is larger.
    const auto repeated = std::find_if(stack.rbegin(), stack.rend(), differs) - stack.rbegin();
    if (!current.empty() && repeated < MAX_CONSECUTIVE)
        stack.push_back(current);
    _go(scene_path, std::move(stack));
}

void NavStack::replace(const std::string& scene_path)
{
    // The screen being left isn't remembered, so back leads to the one before it.
    _go(scene_path, _stack);
}

void NavStack::back()
{
    // _go would refuse as well, but the branch for an empty stack doesn't pass through it.
    if (_is_loading)
        return;
    if (_stack.empty()) {
        _perform(current_scene_path() == MAIN_MENU_SCENE ? Back::CONFIRM_EXIT_APP : Back::HOME_TAB);
        return;
    }
    auto stack = _stack;
    // A copy, since pop_back destroys the element.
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
    // From here on `stack` holds the former stack, ready for a return.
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
    // The player stayed where he was, so the way back must fit that screen again.
    if (!co_await service<SceneLoader>().goto_scene(std::string(MATCH_SCENE)))
        _stack = std::move(former_stack);
}

Task<> NavStack::_change(std::string scene_path, std::vector<std::string> former_stack)
{
    // Holds until the deferred call below; meanwhile _go and back ignore further wishes.
    _is_loading = true;
    // Comes before _load, which would otherwise put the scene into the cache and use up the time
    // to be measured.
    _report_time(scene_path);
    const LoadedScene scene = co_await _load(scene_path);
    // A cached scene comes without a wait, so without the deferral the old screen could be
    // replaced in the midst of the call that asked for it. Path, scene and stack are captured by
    // value because the coroutine ends before this runs.
    tree().defer(*this, [=, this] {
        // Cleared before the screen appears, so that one which moves on at once isn't ignored.
        _is_loading = false;
        if (_show(scene, scene_path))
            return;
        _stack = former_stack;
        Notices::screen_failed();
    });
}

bool NavStack::_show(const LoadedScene& scene, const std::string& scene_path)
{
    // _load has already logged this failure.
    if (!scene)
        return false;
    auto screen = scene.instantiate();
    if (!screen) {
        log_warning("NavStack: échec du changement de scène vers {}.", scene_path);
        return false;
    }
    tree().change_scene(std::move(screen));
    return true;
}

std::string NavStack::destination_label() const
{
    const auto name = SCREEN_NAMES.find(peek());
    // A path without a name gives an empty label.
    return name == SCREEN_NAMES.end() ? "" : std::string(name->second);
}

std::string NavStack::current_scene_path() const
{
    if (simulated)
        return simulated_scene;
    const Node* scene = tree().current_scene();
    return scene ? scenes::path_of(*scene) : "";
}

void NavStack::enter()
{
    _layer = &add<Layer>(LAYER);
    tree().scene_changed.connect(this, &NavStack::_prefetch_if_home);
    // The first scene may have come before the connection above, so home is checked once more by
    // hand.
    tree().defer(*this, [this] { _prefetch_if_home(); });
    if (auto* device = find_service<Device>()) {
        device->back_requested.connect(this, &NavStack::back_requested);
        // Screens dropped here are loaded again at their next visit.
        device->memory_low.connect(this, [this] { _cache.clear(); });
    }
}

void NavStack::reset_for_tests()
{
    _stack.clear();
    _cache.clear();
    simulated = _is_loading = false;
    simulated_scene.clear();
    if (_exit_confirm)
        _exit_confirm->hide();
}
