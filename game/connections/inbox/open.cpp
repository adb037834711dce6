/*
 * Opens the notifications screen, starting the NotificationManager service first so that it is
 * there when the screen is added.
 */
#include "game/connections/inbox/open.h"
#include "engine/scene/tree.h"
#include "game/connections/inbox/notification_center_screen.h"
#include "game/connections/inbox/notification_manager.h"

void open_inbox(Tree& tree)
{
    tree.start_service<NotificationManager>();
    scenes::add<NotificationCenterScreen>(NotificationCenterScreen::SCENE, {.name = "Notifications"});
}
