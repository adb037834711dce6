/*
 * Makes SettingsManager a service of the given tree, so that service<SettingsManager>() finds it.
 */
#include "game/interface/settings/open.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"

void open_settings(Tree& tree)
{
    tree.start_service<SettingsManager>();
}
