#include "game/widgets/nav/nav_stack.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/popup_menu.h"
#include "game/widgets/dialogs/exit_confirm_modal.h"
#include "game/widgets/display/keyboard_avoider.h"
#include "game/widgets/nav/abilities.h"
#include "game/widgets/nav/draw_order.h"
#include "game/widgets/nav/match_launcher.h"
#include "game/widgets/nav/notices.h"
#include "game/widgets/nav/scene_loader.h"
#include "game/widgets/nav/transition_manager.h"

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

// ---------------------------------------------------------------------------------------------------------------------
// Screens

void NavStack::push(const std::string& scene_path)
{
    auto stack = _stack;
    const std::string current = current_scene_path();
    const auto differs = [&](const std::string& path) { return path != current; };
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
    const LoadedScene scene = co_await _load(scene_path);
    tree().defer(*this, [=, this] {
        _is_loading = false;
        if (_show(scene, scene_path))
            return;
        _stack = former_stack;
        Notices::screen_failed();
    });
}

bool NavStack::_show(const LoadedScene& scene, const std::string& scene_path)
{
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

static bool _has_display()
{
    const auto* device = find_service<Device>();
    return device && device->facts().has_display;
}

static std::string _file_name(const std::string& path)
{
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
    const std::string from = current_scene_path();
    const char* source = _cache.contains(to) ? "cache" : "chargé";
    co_await tree().scene_changed;
    if (current_scene_path() != to)
        co_return; // that one did not open
    const double ready = waited().count();
    co_await tree().drawn;
    log_trace("[NavPerf] {} -> {} : écran prêt {:.0f} ms, 1re image {:.0f} ms ({})", _file_name(from), _file_name(to),
        ready, waited().count(), source);
}

std::string NavStack::destination_label() const
{
    const auto name = SCREEN_NAMES.find(peek());
    return name == SCREEN_NAMES.end() ? "" : std::string(name->second);
}

std::string NavStack::current_scene_path() const
{
    if (simulated)
        return simulated_scene;
    const Node* scene = tree().current_scene();
    return scene ? scenes::path_of(*scene) : "";
}

// ---------------------------------------------------------------------------------------------------------------------
// Loading

Task<LoadedScene> NavStack::_load(std::string path)
{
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
    while (loads.status(path) == SceneLoads::Status::IN_PROGRESS)
        co_await next_frame();
    _in_flight.erase(path);
    const auto status = loads.status(path);
    const LoadedScene scene = loads.take(path);
    if (scene)
        _cache[path] = scene;
    else
        log_warning("NavStack: échec du chargement de {} (statut={}).", path, int(status));
    co_return scene;
}

void NavStack::_prefetch_if_home()
{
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
        while (_is_loading)
            co_await next_frame();
        const BackState now = read_state();
        if (now.busy || current_scene_path() == MATCH_SCENE)
            break;
        co_await _load(path);
    }
    _is_prefetching = false;
}

// ---------------------------------------------------------------------------------------------------------------------
// Back

void NavStack::back_requested()
{
    // An open list of choices lies over everything.
    if (const auto menus = tree().root().all<PopupMenu>(); !menus.empty())
        return menus.back()->close();
    _perform(resolve(read_state()));
}

NavStack::BackState NavStack::read_state() const
{
    const std::string screen = current_scene_path();
    const auto* transition = find_service<TransitionManager>();
    const auto* board = find_service<MatchLauncher>();
    const auto* keyboard = find_service<KeyboardAvoider>();
    const ModalBase* popup = topmost_popup();
    const bool has_victory = victory_is_shown();
    return {
        .busy = _is_loading || screen == LOADING_SCENE || (transition && transition->is_busy())
            || (board && board->is_launching()),
        .popup = popup != nullptr,
        .popup_holds = popup && !popup->can_dismiss_on_outside_click(),
        .sheet = topmost_sheet() != nullptr,
        .keyboard = keyboard && keyboard->is_keyboard_open(),
        .match = screen == MATCH_SCENE && !has_victory,
        .victory = has_victory,
        .confirm = confirming_screen() != nullptr,
        .depth = depth(),
        .home = screen == MAIN_MENU_SCENE,
    };
}

NavStack::Back NavStack::resolve(const BackState& state)
{
    if (state.busy)
        return Back::BUSY;
    if (state.popup)
        return state.popup_holds ? Back::HOLD_POPUP : Back::CLOSE_POPUP;
    if (state.sheet)
        return Back::CLOSE_SHEET;
    if (state.keyboard)
        return Back::HIDE_KEYBOARD;
    if (state.match)
        return Back::CONFIRM_QUIT_MATCH;
    if (state.victory)
        return Back::LEAVE_VICTORY;
    if (state.confirm)
        return Back::CONFIRM_LEAVE;
    if (state.depth > 0)
        return Back::POP;
    return state.home ? Back::CONFIRM_EXIT_APP : Back::HOME_TAB;
}

void NavStack::_perform(Back action)
{
    switch (action) {
    case Back::BUSY:
    case Back::HOLD_POPUP:
        break;
    case Back::CLOSE_POPUP:
        if (ModalBase* popup = topmost_popup())
            popup->dismiss();
        break;
    case Back::CLOSE_SHEET:
        _close_sheet();
        break;
    case Back::HIDE_KEYBOARD:
        service<Interface>().focus(nullptr);
        break;
    case Back::CONFIRM_QUIT_MATCH:
        quit_match_requested.emit();
        break;
    case Back::LEAVE_VICTORY:
        leave_victory_requested.emit();
        break;
    case Back::CONFIRM_LEAVE:
        if (auto* screen = dynamic_cast<ConfirmsLeaving*>(confirming_screen()))
            screen->confirm_leave();
        break;
    case Back::POP:
        back();
        break;
    case Back::HOME_TAB:
        replace(std::string(MAIN_MENU_SCENE));
        break;
    case Back::CONFIRM_EXIT_APP:
        open_exit_confirm();
        break;
    }
}

ModalBase* NavStack::topmost_popup() const
{
    return topmost_shown<ModalBase>(
        tree(), [this](ModalBase& popup) { return !popup.is_closing() && &popup != tree().current_scene(); });
}

Control* NavStack::topmost_sheet() const
{
    return topmost_shown<Control>(tree(), [](Control& sheet) { return sheet.is_in_group(SHEET_GROUP); });
}

void NavStack::_close_sheet()
{
    Control* sheet = topmost_sheet();
    if (auto* closable = dynamic_cast<Closable*>(sheet))
        closable->close();
    else if (sheet)
        sheet->hide();
}

Node* NavStack::confirming_screen() const
{
    Node* screen = tree().current_scene();
    return screen && screen->is_in_group(CONFIRM_GROUP) ? screen : nullptr;
}

bool NavStack::victory_is_shown() const
{
    return std::ranges::any_of(tree().group(VICTORY_GROUP), &Node::is_shown);
}

void NavStack::open_exit_confirm()
{
    if (!_exit_confirm)
        _exit_confirm = _layer->add<ExitConfirmModal>();
    if (!_exit_confirm->is_visible())
        _exit_confirm->open();
}

// ---------------------------------------------------------------------------------------------------------------------

void NavStack::enter()
{
    _layer = &add<Layer>(LAYER);
    tree().scene_changed.connect(this, &NavStack::_prefetch_if_home);
    tree().defer(*this, [this] { _prefetch_if_home(); });
    if (auto* device = find_service<Device>()) {
        device->back_requested.connect(this, &NavStack::back_requested);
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
