#pragma once
#include "engine/scene/timer.h"
#include "game/online/records.h"
#include "game/social/presence_announcer.h"
#include "game/widgets/kit/avatar.h"
#include <set>

/// Knows of each friend whether he is there, away or in a match, and keeps the player's own presence alive. A service.
class PresenceManager : public Node {
public:
    enum Status { OFFLINE, ONLINE, AWAY, IN_GAME };

    static constexpr int NOTIFICATION_CODE_PRESENCE_CHANGED = 3;
    static constexpr double PRESENCE_HEARTBEAT_INTERVAL_SEC = 30, AWAY_RECOMPUTE_INTERVAL_SEC = 15;
    static constexpr std::int64_t AWAY_TIMEOUT_SEC = 120; ///< without a sign of him

    Status get_presence(const std::string& user_id) const;
    struct Presence {
        Status status = OFFLINE;
        std::int64_t last_seen = 0; ///< Unix time in seconds; 0 when unknown
        std::string game_id; ///< the match he is in; "" when in none
    };
    Presence get_friend_presence(const std::string& user_id) const;
    /// What the player reads: "En ligne".
    static std::string status_label(Status status);
    static Avatar::Status avatar_status(Status status);

    /// For screens that open: asks when each was last there.
    Task<> refresh_friends_presence_async();
    /// The player has just done something.
    void set_activity();

    Signal<std::string, Status, Status> presence_changed; ///< who, what he was, what he is now

private:
    void ready() override;
};
