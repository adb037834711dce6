/*
 * Starts the inbox service first, then adds the inbox screen, so that the screen can rely on it.
 */
#include "game/connections/notifications/open.h"
#include "engine/scene/tree.h"
#include "game/connections/notifications/notification_center_screen.h"
#include "game/connections/notifications/notification_manager.h"

void open_notifications(Tree& tree)
{
    tree.start_service<NotificationManager>();
    scenes::add<NotificationCenterScreen>(NotificationCenterScreen::SCENE, {.name = "Notifications"});
}
