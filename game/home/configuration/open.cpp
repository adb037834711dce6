/*
 * Starts the remote configuration overlay as a service of the tree.
 */
#include "game/home/configuration/open.h"
#include "engine/scene/tree.h"
#include "game/home/configuration/remote_config_overlay.h"

void open_configuration(Tree& tree)
{
    tree.start_service<RemoteConfigOverlay>();
}
