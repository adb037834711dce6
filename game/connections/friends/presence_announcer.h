#pragma once
#include "engine/base/json.h"
#include <map>

/// Limits the notices about friends who come online: one per friend in 24 hours, and three a day, of which only one may
/// be about a friend with whom the player has no conversation.
class PresenceAnnouncer {
public:
    static constexpr std::int64_t PER_FRIEND_COOLDOWN_SEC = 24 * 3600;
    static constexpr int DAILY_CAP = 3, DAILY_CAP_WITHOUT_CONVERSATION = 1;
    static constexpr std::size_t MAX_TRACKED_FRIENDS = 200;

    /// `path` is the file in the player's folder that remembers the previous notices.
    explicit PresenceAnnouncer(std::string path = "presence_announcements.json");

    /// Sets whose friends these are. If it is another player than before, the previous notices are forgotten.
    void set_owner(const std::string& player_id);
    bool can_announce(const std::string& user_id, std::int64_t now_unix, bool has_conversation) const;
    void record(const std::string& user_id, std::int64_t now_unix, bool has_conversation);
    /// The day on the device's calendar, as "2026-01-31".
    static std::string local_day(std::int64_t now_unix);

private:
    void _save() const;

    const std::string _path;
    std::string _owner;
    std::map<std::string, std::int64_t> _last_by_user;
    std::string _day; ///< the day of the two counts
    int _today_total = 0, _today_without_conversation = 0;
};
