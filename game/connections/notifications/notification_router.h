#pragma once
#include "engine/base/json.h"

/// Leads from a notification to the screen that it is about. Back leads home from there, by way of the social hub where
/// the screen belongs to it.
class NotificationRouter {
public:
    /// False, and the player stays where he is, when the action leads nowhere.
    static bool open(const std::string& action, const Json& data = Json::object());
    static bool can_open(const std::string& action);
};
