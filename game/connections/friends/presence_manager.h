#pragma once
#include "engine/scene/timer.h"
#include "game/connections/friends/presence_announcer.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/avatar.h"

/// Knows whether each friend is online, away or in a match, and reports the player's own presence. A service.
class PresenceManager : public Node {
public:
    enum Status { OFFLINE, ONLINE, AWAY, IN_GAME };

    static constexpr double PRESENCE_HEARTBEAT_INTERVAL_SEC = 30;
    static constexpr double AWAY_RECOMPUTE_INTERVAL_SEC = 15; ///< the wait before a failed refresh is repeated
    static constexpr std::int64_t AWAY_TIMEOUT_SEC = 120; ///< without any activity

    Status get_presence(const std::string& user_id) const;
    struct Presence {
        Status status = OFFLINE;
        std::int64_t last_seen = 0; ///< Unix time in seconds; 0 if unknown
        std::string game_id; ///< the match in which the friend can be watched; "" if there is none
    };
    Presence get_friend_presence(const std::string& user_id) const;
    /// Returns the status as a text for the player, such as "En ligne".
    static std::string status_label(Status status);
    static Avatar::Status avatar_status(Status status);

    /// Asks the back end for the current presence of all friends. Call when opening a screen that shows it. Returns
    /// false if the request has failed.
    Task<bool> refresh_friends_presence_async();
    /// Call when the player has just done something.
    void set_activity();

    Signal<std::string, Status, Status> presence_changed; ///< user id, former status, new status

private:
    struct Friend {
        bool is_followed = false; ///< the back end reports when the friend comes and goes
        bool is_online = false;
        bool is_playing = false;
        std::int64_t last_seen = 0, last_activity = 0; ///< Unix seconds by this device's clock; 0 if unknown
        std::string game_id;
        Status announced = OFFLINE; ///< as last reported by `presence_changed`
        int last_event = 0; ///< the number of the last event about this friend
    };

    void ready() override;

    // Following friends
    void _on_connected();
    Task<> _follow_friends();
    void _forget(const std::string& user_id);
    void _forget_all();

    // Updates from the back end
    void _apply_status(const std::vector<std::string>& joins, const std::vector<std::string>& leaves);
    void _apply_notification(const NotificationRecord& notification);
    void _announce(const std::string& user_id);
    void _schedule_refresh();
    Task<> _refresh_all();
    void _notify_player(const std::string& user_id);

    // The player's own presence
    void _set_focused(bool is_focused);
    void _send_heartbeat();

    std::map<std::string, Friend> _friends;
    PresenceAnnouncer _announcer;
    Timer _heartbeat, _next_refresh;
    int _event_count = 0;
    bool _is_focused = true;
    bool _has_refresh_failed = false;
};
