#pragma once
#include "game/shared/identity/notification_code.h"
#include "server/base/back_end.h"

/// Something that a player should hear of, wherever he is.
struct Notification {
    NotificationCode code = NotificationCode::NONE;
    std::string subject; ///< a French text
    Json content = Json::object();
    std::string sender_id;
    bool is_quiet = false; ///< only kept: he finds it when he looks
    std::string but_session = {}; ///< of the device that knows it already
};

/// Keeps what players have been told until they delete it, and which of it they have read; what a player does about it
/// on one device, the others are told. What somebody has sent goes with his account.
class Notifications {
public:
    explicit Notifications(BackEnd& back_end);

    /// Told at once to whoever is here, and kept for all others; some codes are of use only at once.
    void send(const std::string& user_id, const Notification& notification);
    /// What the sender told him of that kind is no longer so; `about`: only of whatever has that id.
    void take_back(
        const std::string& user_id, NotificationCode code, const std::string& sender_id, const std::string& about = "");

    /// Newest first; `cursor` is where the page before ended, and "" in the last one.
    Json page(const std::string& user_id, int limit, const std::string& cursor) const;
    void remove(const Asker& player, const std::vector<std::string>& ids);

    /// What a game needs to tell read ones from new ones among the latest `MOST_SHOWN`.
    Json read_state(const std::string& user_id) const;
    void mark_read(const Asker& player, const std::vector<std::string>& ids);
    void mark_all_read(const Asker& player);

    static constexpr int MOST_KEPT = 5000, MOST_SHOWN = 300; ///< of one player

private:
    void _tell_devices(const Asker& player, Json change);

    BackEnd& _back_end;
    Database& _database;
};
