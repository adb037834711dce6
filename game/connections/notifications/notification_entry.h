#pragma once
#include "engine/base/json.h"

/// A notification that the back end keeps, or a notice that only this device shows.
struct NotificationEntry {
    static constexpr char DEFAULT_CATEGORY[] = "SYSTEM", DEFAULT_PRIORITY[] = "NORMAL", ACTION_NONE[] = "NONE";

    std::string id; ///< "" for notices of this device
    int code = 0; ///< a NotificationCode; 0 for notices of this device
    std::string type; ///< for example "FRIEND_REQUEST"
    std::string category = DEFAULT_CATEGORY, priority = DEFAULT_PRIORITY;
    std::string action_type = ACTION_NONE; ///< what it opens: see NotificationRouter
    std::string title, body; ///< in the player's language
    std::string actor_id, actor_name; ///< the player who has caused it
    Json data = Json::object(); ///< the ids of what it is about
    std::string group_key; ///< notices with the same key are merged
    std::int64_t expires_at_ms = 0, created_at_ms = 0; ///< Unix time; 0 if there is none
    bool read = false;
    std::string kind = ""; ///< the notice's look, if it doesn't follow from type and category
};
