#pragma once
#include "game/table/pause/pause_menu.h"
#include "game/table/pause/quit_confirm_dialog.h"
#include "game/table/pause/save_game_dialog.h"

class PlayerHUD;
class SettingsMenu;

/// Everything that leads out of the board of a running match: its menu behind the display's button, the settings,
/// saving, and the way home.
class MatchMenu : public Node {
public:
    explicit MatchMenu(PlayerHUD& hud);
    /// The window is to be closed: true when the player is asked first, as it would cost him the match. Whoever closes
    /// it again means it.
    bool asks_before_closing();

private:
    void ready() override;
    void _take_back_questions();
    void _toggle();
    void _open_settings();
    void _open_save();
    void _keep();
    void _drop_kept();
    void _ask_to_quit();
    void _leave();

    PlayerHUD& _hud;
    PauseMenu& _menu = add<PauseMenu>();
    QuitConfirmDialog& _quit = add<QuitConfirmDialog>();
    SaveGameDialog& _save = add<SaveGameDialog>();
    Weak<SettingsMenu> _settings;
    std::string _kept; ///< the save made while nobody saw the match
    bool _quit_after_save = false;
    bool _closes = false; ///< not to the home screen
    bool _is_over = false;
};
