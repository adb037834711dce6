/*
 * Starts the services AfterMatch and DeepLinkManager, in this order, in the given tree.
 */
#include "game/company/open.h"
#include "engine/scene/tree.h"
#include "game/company/after_match.h"
#include "game/company/deep_link_manager.h"

void open_company(Tree& tree)
{
    tree.start_service<AfterMatch>();
    tree.start_service<DeepLinkManager>();
}
