#pragma once
#include "engine/base/json.h"
#include <map>

/// Sees to it that notices of friends who come online stay rare: each friend once in 24 hours, three a day, and one of
/// those for a friend whom the player has never written to.
class PresenceAnnouncer {
public:
    static constexpr std::int64_t PER_FRIEND_COOLDOWN_SEC = 24 * 3600;
    static constexpr int DAILY_CAP = 3, DAILY_CAP_WITHOUT_CONVERSATION = 1;
    static constexpr std::size_t MAX_TRACKED_FRIENDS = 200;

    /// What is remembered stands in that file of the player's folder.
    explicit PresenceAnnouncer(std::string path = "presence_announcements.json");

    /// Whose friends they are from now on: of another's, nothing is remembered.
    void belong_to(const std::string& player_id);
    bool can_announce(const std::string& user_id, std::int64_t now_unix, bool has_conversation) const;
    void record(const std::string& user_id, std::int64_t now_unix, bool has_conversation);
    /// The day on the device's calendar, as "2026-01-31".
    static std::string local_day(std::int64_t now_unix);

private:
    void _save() const;

    const std::string _path;
    std::string _owner;
    std::map<std::string, std::int64_t> _last_by_user;
    std::string _day; ///< that of the two counts
    int _today_total = 0, _today_without_conversation = 0;
};
