#pragma once
#include "engine/scene/timer.h"
#include "game/connections/friends/presence_announcer.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/avatar.h"

/// Knows of each friend whether he is there, away or in a match, and keeps the player's own presence alive. A service.
class PresenceManager : public Node {
public:
    enum Status { OFFLINE, ONLINE, AWAY, IN_GAME };

    static constexpr double PRESENCE_HEARTBEAT_INTERVAL_SEC = 30, AWAY_RECOMPUTE_INTERVAL_SEC = 15;
    static constexpr std::int64_t AWAY_TIMEOUT_SEC = 120; ///< without a sign of him

    Status get_presence(const std::string& user_id) const;
    struct Presence {
        Status status = OFFLINE;
        std::int64_t last_seen = 0; ///< Unix time in seconds; 0 when unknown
        std::string game_id; ///< the match in which he can be watched; "" when there is none
    };
    Presence get_friend_presence(const std::string& user_id) const;
    /// What the player reads: "En ligne".
    static std::string status_label(Status status);
    static Avatar::Status avatar_status(Status status);

    /// For screens that open: asks when each was last there. False when nobody could tell.
    Task<bool> refresh_friends_presence_async();
    /// The player has just done something.
    void set_activity();

    Signal<std::string, Status, Status> presence_changed; ///< who, what he was, what he is now

private:
    struct Friend {
        bool is_followed = false; ///< the back end tells when he comes and goes
        bool is_here = false;
        bool is_playing = false;
        std::int64_t last_seen = 0, last_activity = 0; ///< by this device's clock
        std::string game_id;
        Status announced = OFFLINE;
        int heard = 0; ///< the number of the last event about him
    };

    void ready() override;

    // Following friends
    void _get_connected();
    Task<> _follow_friends();
    void _forget(const std::string& user_id);
    void _forget_all();

    // What is heard of them
    void _take_status(const std::vector<std::string>& joins, const std::vector<std::string>& leaves);
    void _take_notification(const NotificationRecord& notification);
    void _announce(const std::string& user_id);
    void _plan_look();
    Task<> _look_who_is_away();
    void _tell_of(const std::string& user_id);

    // The player himself
    void _set_focused(bool is_focused);
    void _beat();

    std::map<std::string, Friend> _friends;
    PresenceAnnouncer _announcer;
    Timer _heartbeat, _next_look;
    int _heard = 0; ///< events so far
    bool _is_focused = true;
    bool _is_in_doubt = false; ///< the back end could not be asked when it was time
};
