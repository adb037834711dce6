#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"

class ConfirmModal;

/// All settings that the player can change. Shown as a screen of its own, or as a dialog over a match.
///
/// Each control changes its setting at once. Other code finds it by its node name, such as "MusicVolumeSlider".
/// Settings that depend on another module are only shown if that module is there, see SettingsOffers.
class SettingsMenu : public ModalBase {
public:
    static constexpr std::string_view SCENE = "scenes/ui/settings/settings_menu";

    SettingsMenu() = default;
    void dismiss() override;
    bool can_dismiss_on_outside_click() const override { return !_is_standalone; }

    /// Opens a web page. If empty, the device opens it.
    std::function<void(const std::string& address)> link_opener;

protected:
    void ready() override;

private:
    Control& _lay_out_screen();
    Control& _lay_out_dialog();
    void _fit_height();
    void _fill(Control& cards);
    void _refresh();
    void _add_sound(Control& cards);
    void _add_board(Control& cards);
    void _add_play(Control& cards);
    void _add_display(Control& cards);
    void _add_notices(Control& cards);
    void _add_help(Control& cards);
    void _add_account(Control& cards);
    void _add_legal_pages(Control& cards);
    Task<> _ask_to_delete_account();
    void _open(const std::string& address);

    ConfirmModal* _question = nullptr;
    bool _is_standalone = false;
};
