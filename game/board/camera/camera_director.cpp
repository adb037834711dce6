/*
 * Picks the rig's base mode from the player's setting and the match mode, once at setup and again
 * whenever the setting changes. Without a settings service, the rig is left as it was.
 */
#include "game/board/camera/camera_director.h"
#include "engine/scene/tree.h"
#include "game/match/game_setup.h"
#include "game/settings/settings_manager.h"

void CameraDirector::setup(CameraRig& rig)
{
    _rig = rig;
    auto* settings = find_service<SettingsManager>();
    if (!settings)
        return;
    _choose_view();
    rig.set_ortho_adjust_enabled(settings->board_pan_zoom_enabled);
    settings->board_view_mode_changed.connect(this, &CameraDirector::_choose_view);
    settings->board_pan_zoom_changed.connect(&rig, &CameraRig::set_ortho_adjust_enabled);
}

void CameraDirector::_choose_view()
{
    const int wish = service<SettingsManager>().board_view_mode;
    const bool is_shared = service<GameSetup>().mode == GameSetup::LOCAL;
    // An explicit wish for the top view wins; AUTO gives MULTI_ORTHO in a LOCAL match and
    // SOLO_PERSPECTIVE in others.
    const bool is_from_above = wish == SettingsManager::TOP_DOWN || (wish == SettingsManager::AUTO && is_shared);
    if (_rig)
        _rig->set_base_mode(is_from_above ? CameraRig::MULTI_ORTHO : CameraRig::SOLO_PERSPECTIVE);
}
