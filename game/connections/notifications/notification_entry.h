#pragma once
#include "engine/base/json.h"

/// One thing that the player is told: by the back end, which keeps it, or by this device in passing.
struct NotificationEntry {
    std::string id; ///< "" for what this device tells
    int code = 0;
    std::string type; ///< "FRIEND_REQUEST"
    std::string category = "SYSTEM", priority = "NORMAL";
    std::string action_type = "NONE"; ///< where it leads: see NotificationRouter
    std::string title, body; ///< in the player's language
    std::string actor_id, actor_name; ///< who has caused it
    Json data = Json::object(); ///< what it is about, by ids
    std::string group_key; ///< notices with the same one merge
    std::int64_t expires_at_ms = 0, created_at_ms = 0; ///< Unix time; 0 when there is none
    bool read = false;
    std::string kind = ""; ///< how the notice looks, where category and type don't say it
};
