#include "game/table/pause/match_menu.h"
#include "engine/base/translation.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings_screen/settings_menu.h"
#include "game/ludo/match/match_server.h"
#include "game/ludo/match/save_manager.h"
#include "game/table/hud/player_hud.h"
#include "game/table/hud/rail/wardrobe.h"

MatchMenu::MatchMenu(PlayerHUD& hud) : _hud(hud)
{
    set_name("MatchMenu");
}

void MatchMenu::ready()
{
    _interrupted_save = service<SaveManager>().interrupted_name();
    _hud.pause_button().show();
    _hud.pause_button().set_tooltip("Menu de la partie");
    _hud.pause_button().pressed.connect(this, &MatchMenu::_toggle);
    _hud.reclaim_requested.connect(&_menu, &PauseMenu::request_ai_reclaim);
    _hud.spectator_info().quit_requested.connect(this, &MatchMenu::_leave);

    _menu.settings_requested.connect(this, &MatchMenu::_open_settings);
    _menu.save_requested.connect(this, &MatchMenu::_open_save);
    _menu.quit_requested.connect(this, &MatchMenu::_ask_to_quit);
    _menu.wardrobe_requested.connect(this, [] { service<Wardrobe>().open(); });
    auto& events = service<GameEvents>();
    events.game_over.connect(this, &MatchMenu::_close_questions);
    events.game_over.connect(this, &MatchMenu::_delete_interrupted_save);
    events.player_finished_ranked.connect(
        this, [this](int seat) { _has_finished |= seat == service<GameSetup>().local_seat; });
    events.game_saved.connect(this, [this](const std::string& name) {
        if (name != _interrupted_save) // the player's own save, which replaces the automatic one
            _delete_interrupted_save();
        _interrupted_save.clear();
    });
    service<Device>().paused.connect(this, &MatchMenu::_save_interrupted);
    events.turn_ended.connect(this, [this] {
        constexpr int MINUTE_MS = 60'000; // writing takes time, so not after each turn
        if (tree().clock().milliseconds() - _interrupted_save_at >= MINUTE_MS)
            _save_interrupted();
    });

    _quit.confirmed.connect(this, [this] {
        // The player was warned that the match will be lost, but not the save from which it was continued.
        if (_is_at_stake() && service<SaveManager>().interrupted_name().empty())
            _delete_interrupted_save();
        _leave();
    });
    _quit.save_requested.connect(this, [this] {
        _quit_after_save = true;
        _open_save();
    });
    _save.saved.connect(this, [this] {
        if (_quit_after_save)
            _leave();
    });
    _quit.cancelled.connect(this, [this] { _closes_window = false; });
    _save.cancelled.connect(this, [this] { _quit_after_save = _closes_window = false; });

    auto& nav = service<NavStack>();
    nav.quit_match_requested.connect(this, &MatchMenu::_ask_to_quit);
    // The key works like the back button of a phone: it closes what is on top, then asks whether to leave.
    tree().input().listen(*this, Input::REST, [&](const InputEvent& event) {
        const bool is_asked = tree().input().starts("cancel", event);
        if (is_asked)
            nav.back_requested();
        return is_asked;
    });
}

/// Closes dialogs that make no sense after the end of the match and would cover the result. Saving can continue, as it
/// saves the match as it was before.
void MatchMenu::_close_questions()
{
    _is_over = true;
    _menu.close();
    for (ModalBase* question : all<ModalBase>())
        if (question->parent() == this && question->is_visible() && question != &_save && question != _settings.get())
            question->dismiss();
}

void MatchMenu::_toggle()
{
    const auto* wardrobe = find_service<Wardrobe>();
    _menu.set_wardrobe_available(wardrobe && wardrobe->seat() >= 0);
    _menu.toggle(service<TurnManager>().can_save());
}

void MatchMenu::_open_settings()
{
    if (!_settings)
        _settings = add<SettingsMenu>();
    _settings->show();
}

/// Saves the present state, even if the match continues behind the dialog.
void MatchMenu::_open_save()
{
    if (auto game = service<SaveManager>().current_game())
        return _save.open(std::move(*game), service<TurnManager>().state() != TurnState::WAITING_FOR_ROLL);
    _quit_after_save = _closes_window = false;
    if (auto* notices = find_service<Notices>())
        notices->notify_local("La partie est terminée", "Il n'y a plus rien à sauvegarder.", "INFO");
}

/// Saves the match when the game goes to the background, as phones may end it there without notice, and every minute,
/// in case the device fails. The player can then continue from this save.
void MatchMenu::_save_interrupted()
{
    auto& saves = service<SaveManager>();
    auto game = saves.current_game();
    if (!game || !saves.is_dirty())
        return;
    const LocalTime now = tree().clock().local();
    const std::string moment = tr("Interrompue le %02d/%02d %02d:%02d", now.day, now.month, now.hour, now.minute);
    const auto others = saves.list_saves(); // one of them may be from another match in the same minute
    std::string name = moment;
    for (int number = 2; name != _interrupted_save && std::ranges::count(others, name, &SaveManager::Entry::name) > 0;
        number++)
        name = fmt::format("{} ({})", moment, number);
    game->is_interrupted = true;
    if (!saves.save_game(name, std::move(*game)))
        return;
    if (name != _interrupted_save)
        _delete_interrupted_save();
    _interrupted_save = name;
    _interrupted_save_at = tree().clock().milliseconds();
}

/// Call when the match is over or the player has saved it.
void MatchMenu::_delete_interrupted_save()
{
    auto& saves = service<SaveManager>();
    for (const auto& save : _interrupted_save.empty() ? std::vector<SaveManager::Entry>() : saves.list_saves())
        if (save.name == _interrupted_save)
            saves.delete_save(save.filename);
    _interrupted_save.clear();
}

/// Returns true if the player would lose progress by leaving now. A race can't be saved, as it has no turns. Online,
/// players who have finished keep their place.
bool MatchMenu::_is_at_stake() const
{
    const auto& setup = service<GameSetup>();
    if (_is_over || setup.spectating)
        return false;
    return setup.mode == GameSetup::ONLINE ? !_has_finished
                                           : service<TurnManager>().runner_active || service<SaveManager>().is_dirty();
}

void MatchMenu::_ask_to_quit()
{
    _quit.open(service<SaveManager>().is_dirty() && service<TurnManager>().can_save(), _is_at_stake());
}

bool MatchMenu::asks_before_closing()
{
    if (_closes_window || _quit.is_visible() || !_is_at_stake())
        return false;
    if (_save.is_visible())
        _quit_after_save = true; // the open dialog already asks
    else
        _ask_to_quit();
    return _closes_window = true;
}

void MatchMenu::_leave()
{
    auto& setup = service<GameSetup>();
    if (auto* server = setup.mode == GameSetup::ONLINE ? find_service<MatchServer>() : nullptr)
        server->leave_match();
    if (std::exchange(_closes_window, false))
        return service<Device>().quit();
    setup.end_spectating();
    service<NavStack>().reset(std::string(NavStack::MAIN_MENU_SCENE));
}
