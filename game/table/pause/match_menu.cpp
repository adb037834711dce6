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

/// Whoever leaves now loses what has been played. A race has no turns, and can't be saved.
static bool _is_at_stake()
{
    const auto& setup = service<GameSetup>();
    return !setup.spectating
        && (setup.mode == GameSetup::ONLINE || service<TurnManager>().runner_active
            || service<SaveManager>().is_dirty());
}

void MatchMenu::ready()
{
    _kept = service<SaveManager>().interrupted_name();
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
    events.game_over.connect(this, &MatchMenu::_take_back_questions);
    events.game_over.connect(this, &MatchMenu::_drop_kept);
    events.game_saved.connect(this, [this](const std::string& name) {
        if (name != _kept) // the player's own save, which takes its place
            _drop_kept();
        _kept.clear();
    });
    service<Device>().paused.connect(this, &MatchMenu::_keep);

    _quit.confirmed.connect(this, [this] {
        // He was told that the match will be lost, but not the save that it went on from.
        if (_is_at_stake() && service<SaveManager>().interrupted_name().empty())
            _drop_kept();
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
    _quit.cancelled.connect(this, [this] { _closes = false; });
    _save.cancelled.connect(this, [this] { _quit_after_save = _closes = false; });

    auto& nav = service<NavStack>();
    nav.quit_match_requested.connect(this, &MatchMenu::_ask_to_quit);
    // The key does what the phone's own way back does: it closes what lies on top, then asks whether to leave.
    tree().input().listen(*this, Input::REST, [&](const InputEvent& event) {
        const bool is_asked = tree().input().starts("cancel", event);
        if (is_asked)
            nav.back_requested();
        return is_asked;
    });
}

/// What they ask has no meaning once the match is over, and the result would lie under them. What is being saved is the
/// match as it was before: that goes on.
void MatchMenu::_take_back_questions()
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

/// The match may go on behind the dialog: what is saved is how it stands now.
void MatchMenu::_open_save()
{
    if (auto game = service<SaveManager>().current_game())
        return _save.open(std::move(*game), service<TurnManager>().state() != TurnState::WAITING_FOR_ROLL);
    _quit_after_save = false;
    if (auto* notices = find_service<Notices>())
        notices->notify_local("La partie est terminée", "Il n'y a plus rien à sauvegarder.", "INFO");
}

/// The system may end the game while nobody looks at it, as phones do without a word: the match can go on from a save
/// then.
void MatchMenu::_keep()
{
    auto& saves = service<SaveManager>();
    auto game = saves.current_game();
    if (!game || !saves.is_dirty())
        return;
    const LocalTime now = tree().clock().local();
    const std::string moment = tr("Interrompue le %02d/%02d %02d:%02d", now.day, now.month, now.hour, now.minute);
    const auto others = saves.list_saves(); // one of them may be of another match, in the same minute
    std::string name = moment;
    for (int number = 2; name != _kept && std::ranges::count(others, name, &SaveManager::Entry::name) > 0; number++)
        name = fmt::format("{} ({})", moment, number);
    game->is_interrupted = true;
    if (saves.save_game(name, std::move(*game))) // in the place of the one before
        _kept = name;
}

/// Its match is over, or saved by the player.
void MatchMenu::_drop_kept()
{
    auto& saves = service<SaveManager>();
    for (const auto& save : _kept.empty() ? std::vector<SaveManager::Entry>() : saves.list_saves())
        if (save.name == _kept)
            saves.delete_save(save.filename);
    _kept.clear();
}

void MatchMenu::_ask_to_quit()
{
    _quit.open(service<SaveManager>().is_dirty() && service<TurnManager>().can_save(), _is_at_stake());
}

bool MatchMenu::asks_before_closing()
{
    if (_closes || _quit.is_visible() || _is_over || !_is_at_stake())
        return false;
    if (_save.is_visible())
        _quit_after_save = true; // that dialog is already the question
    else
        _ask_to_quit();
    return _closes = true;
}

void MatchMenu::_leave()
{
    auto& setup = service<GameSetup>();
    if (auto* server = setup.mode == GameSetup::ONLINE ? find_service<MatchServer>() : nullptr)
        server->leave_match();
    if (std::exchange(_closes, false))
        return service<Device>().quit();
    setup.end_spectating();
    service<NavStack>().reset(std::string(NavStack::MAIN_MENU_SCENE));
}
