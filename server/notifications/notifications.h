#pragma once
#include "game/shared/identity/notification_code.h"
#include "server/base/back_end.h"

/// Something that a player is to be told, on whichever device.
struct Notification {
    NotificationCode code = NotificationCode::NONE;
    std::string subject; ///< in French
    Json content = Json::object();
    std::string sender_id;
    bool is_quiet = false; ///< only stored: the player finds it when they look
    std::string but_session = {}; ///< the session that already knows
};

/// Stores notifications until the player deletes them, and remembers which ones are read. What a player does on one
/// device is sent to the others. Notifications are deleted with their sender's account.
class Notifications {
public:
    explicit Notifications(BackEnd& back_end);

    /// Sends the notification if the player is online, and stores it unless it is of no use later.
    void send(const std::string& user_id, const Notification& notification);
    /// Removes what the sender has told the player with this code, as it is no longer true. If `about` is an id, only
    /// removes notifications with this id in them.
    void take_back(
        const std::string& user_id, NotificationCode code, const std::string& sender_id, const std::string& about = "");

    /// Newest first. `cursor` is where the previous page ended; in the reply, "" means that there are no more pages.
    Json page(const std::string& user_id, int limit, const std::string& cursor) const;
    void remove(const Asker& player, const std::vector<std::string>& ids);

    /// What games need to distinguish read from new ones among the latest `MOST_SHOWN`.
    Json read_state(const std::string& user_id) const;
    void mark_read(const Asker& player, const std::vector<std::string>& ids);
    void mark_all_read(const Asker& player);

    static constexpr int MOST_KEPT = 5000, MOST_SHOWN = 300; ///< per player

private:
    void _tell_devices(const Asker& player, Json change);

    BackEnd& _back_end;
    Database& _database;
};
