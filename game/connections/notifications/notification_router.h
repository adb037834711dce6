#pragma once
#include "engine/base/json.h"

/// Opens the screen that a notification is about. From there, Back leads to the home screen, through the social hub if
/// the screen belongs to it.
class NotificationRouter {
public:
    /// Returns false if no screen belongs to the action; the current one then stays open. `data` contains the ids of
    /// what the notification is about.
    static bool open(const std::string& action, const Json& data = Json::object());
    static bool can_open(const std::string& action);
};
