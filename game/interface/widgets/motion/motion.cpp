/*
 * Decides whether and how long the interface may move by asking the player's settings at each
 * call; without a settings service, all movement is allowed.
 */
#include "game/interface/widgets/motion/motion.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"

bool Motion::reduced()
{
    const auto* settings = find_service<SettingsManager>();
    return settings && settings->reduce_motion_enabled;
}

double Motion::dur(double seconds)
{
    return reduced() ? 0 : std::max(seconds, 0.0);
}

bool Motion::shake_allowed()
{
    const auto* settings = find_service<SettingsManager>();
    return !reduced() && (!settings || settings->camera_shake_enabled);
}
