/*
 * Starts the remote config overlay as a service of the tree.
 */
#include "game/home/news/open.h"
#include "engine/scene/tree.h"
#include "game/home/news/remote_config_overlay.h"

void open_news(Tree& tree)
{
    tree.start_service<RemoteConfigOverlay>();
}
