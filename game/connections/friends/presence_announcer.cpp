/*
 * Keeps the times and daily counts of past notices and saves them as JSON whenever they change.
 * can_announce() only checks, so record() has to be called for each notice given, or the limits
 * don't take effect. No timer resets the counts: they apply only while _day is today.
 */
#include "game/connections/friends/presence_announcer.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"

PresenceAnnouncer::PresenceAnnouncer(std::string path) : _path(std::move(path))
{
    const Json saved = user_folder().read_json(_path).value_or(Json());
    _owner = text_in(saved, "owner");
    for (const auto& [id, time] : dictionary_in(saved, "last_by_user").items())
        _last_by_user[id] = whole_number(time).value_or(0);
    _day = text_in(saved, "day");
    _today_total = int32_in(saved, "today_total");
    _today_without_conversation = int32_in(saved, "today_without_conversation");
}

void PresenceAnnouncer::set_owner(const std::string& player_id)
{
    if (std::exchange(_owner, player_id) == player_id)
        return;
    _last_by_user.clear();
    // This is enough to reset the counts: no date equals an empty day, so can_announce() ignores
    // them and the next record() sets them to zero.
    _day.clear();
    _save();
}

bool PresenceAnnouncer::can_announce(const std::string& user_id, std::int64_t now_unix, bool has_conversation) const
{
    const auto last = _last_by_user.find(user_id);
    if (user_id.empty() || (last != _last_by_user.end() && now_unix - last->second < PER_FRIEND_COOLDOWN_SEC))
        return false;
    if (local_day(now_unix) != _day)
        return true;
    // After one notice about a friend without a conversation, the counts are 1 and 1: another such
    // friend is refused, but two with a conversation can still follow.
    return _today_total < DAILY_CAP
        && (has_conversation || _today_without_conversation < DAILY_CAP_WITHOUT_CONVERSATION);
}

void PresenceAnnouncer::record(const std::string& user_id, std::int64_t now_unix, bool has_conversation)
{
    if (const std::string day = local_day(now_unix); std::exchange(_day, day) != day)
        _today_total = _today_without_conversation = 0;
    _last_by_user[user_id] = now_unix;
    _today_total++;
    _today_without_conversation += !has_conversation;
    // Forgets the friends whose last notice is the oldest, which keeps the file small.
    while (_last_by_user.size() > MAX_TRACKED_FRIENDS)
        _last_by_user.erase(
            std::ranges::min_element(_last_by_user, {}, [](const auto& entry) { return entry.second; }));
    _save();
}

std::string PresenceAnnouncer::local_day(std::int64_t now_unix)
{
    const LocalTime day = Tree::current().clock().local_at(now_unix);
    return fmt::format("{:04}-{:02}-{:02}", day.year, day.month, day.day);
}

void PresenceAnnouncer::_save() const
{
    Json last_by_user = Json::object();
    for (const auto& [id, time] : _last_by_user)
        last_by_user[id] = time;
    user_folder().write_json(_path,
        {{"version", 1}, {"owner", _owner}, {"last_by_user", std::move(last_by_user)}, {"day", _day},
            {"today_total", _today_total}, {"today_without_conversation", _today_without_conversation}});
}
