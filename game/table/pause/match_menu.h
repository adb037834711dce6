#pragma once
#include "game/table/pause/pause_menu.h"
#include "game/table/pause/quit_confirm_dialog.h"
#include "game/table/pause/save_game_dialog.h"

class PlayerHUD;
class SettingsMenu;

/// The menu of a running match, opened by a button of the HUD, with the dialogs for settings, saving and leaving.
class MatchMenu : public Node {
public:
    explicit MatchMenu(PlayerHUD& hud);
    /// Call before the window closes. Returns true if the player is asked first, because the match would be lost. The
    /// second attempt closes the window.
    bool asks_before_closing();

private:
    void ready() override;
    void _close_questions();
    void _toggle();
    void _open_settings();
    void _open_save();
    void _save_interrupted();
    void _delete_interrupted_save();
    bool _is_at_stake() const;
    void _ask_to_quit();
    void _leave();

    PlayerHUD& _hud;
    PauseMenu& _menu = add<PauseMenu>();
    QuitConfirmDialog& _quit = add<QuitConfirmDialog>();
    SaveGameDialog& _save = add<SaveGameDialog>();
    Weak<SettingsMenu> _settings;
    std::string _interrupted_save; ///< name of the latest automatic save
    std::int64_t _interrupted_save_at = 0; ///< in milliseconds
    bool _quit_after_save = false;
    bool _has_finished = false; ///< the player at this device, while others play on
    bool _closes_window = false; ///< leaving closes the window, instead of showing the home screen
    bool _is_over = false; ///< the match
};
