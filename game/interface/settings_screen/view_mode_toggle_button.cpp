/*
 * Keeps a toggle button in step with the view mode of the board. A press only writes the setting,
 * and _refresh, which listens to the setting's signal, then updates the button's state, icon and
 * tooltip.
 */
#include "game/interface/settings_screen/view_mode_toggle_button.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_setup.h"

ViewModeToggleButton::ViewModeToggleButton()
{
    set_toggle(true);
    set_focus_mode(FocusMode::NONE);
}

void ViewModeToggleButton::ready()
{
    service<SettingsManager>().board_view_mode_changed.connect(this, &ViewModeToggleButton::_refresh);
    toggled.connect(this, [](bool is_flat) {
        service<SettingsManager>().board_view_mode = is_flat ? SettingsManager::TOP_DOWN : SettingsManager::IMMERSIVE;
    });
    _refresh();
}

/// If only people play, on one device, the board is shown from above unless they choose otherwise.
static bool _is_flat()
{
    const auto mode = service<SettingsManager>().board_view_mode.get();
    // Any value but the two explicit ones counts as automatic, and then the mode of the game
    // decides.
    const bool is_automatic = mode != SettingsManager::TOP_DOWN && mode != SettingsManager::IMMERSIVE;
    return is_automatic ? service<GameSetup>().mode == GameSetup::LOCAL : mode == SettingsManager::TOP_DOWN;
}

void ViewModeToggleButton::_refresh()
{
    const bool is_flat = _is_flat();
    set_on(is_flat);
    // The icon shows the current view, while the tooltip names the one a press leads to.
    set_icon(IconCatalog::get_icon(is_flat ? "view_2d" : "view_3d"));
    set_tooltip(is_flat ? "Passer en 3D" : "Passer en 2D");
}
