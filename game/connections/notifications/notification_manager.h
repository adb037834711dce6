#pragma once
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/connections/notifications/notification_entry.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_badges.h"
#include <map>
#include <set>

class NotificationToastLayer;

/// The player's inbox: the newest of what the back end has told him, on all his devices alike and also there without a
/// network. What is new is shown in passing over whatever is on screen, and so are the notices of this device. Only a
/// full account has an inbox; notices always work. A service.
///
/// A screen that shows something itself holds its key meanwhile, so that no notice repeats it:
///
///     void enter() override { service<NotificationManager>().push_suppression("GROUPS"); }
///     void leave() override { service<NotificationManager>().pop_suppression("GROUPS"); }
class NotificationManager : public Node, public Notices, public UnreadNotifications {
public:
    static constexpr int SYNC_PAGE_LIMIT = 30, MAX_CACHED_ENTRIES = 200, RETENTION_DAYS = 30;
    static constexpr int MAX_TOASTS_PER_WINDOW = 3;
    static constexpr double MAX_TOASTS_WINDOW_SEC = 10, TOAST_COALESCE_WINDOW_SEC = 15;
    static constexpr char SAVE_PATH[] = "notifications.json";

    bool is_available() const;

    // Notices of this device, which nobody keeps
    void notify_local(
        const std::string& title, const std::string& body = "", const std::string& kind = "LOCAL") override;
    void withdraw(const std::string& title) override;
    void notify_presence(const std::string& user_id, const std::string& display_name) override;

    // The inbox, newest first; of one category, or all
    std::vector<NotificationEntry> get_notifications(const std::string& category = "") const;
    int get_unread_count(const std::string& category = "") const;
    /// Nothing waits behind a door that is closed to guests.
    int count() const override { return is_available() ? get_unread_count() : 0; }
    Signal<NotificationEntry> notification_received; ///< just now
    Signal<> notifications_updated;

    /// The newest ones take the place of all that are held.
    Task<> synchronize_async();
    /// False when there are no older ones, or no more can be held.
    Task<bool> load_more_async();

    // What the player does about them
    /// Marks it as read and leads to what it is about; false when that is nowhere.
    bool handle_notification_action(const NotificationEntry& entry);
    Task<> mark_as_read_async(std::string notification_id) { return mark_many_as_read_async({notification_id}); }
    Task<> mark_many_as_read_async(std::vector<std::string> ids);
    /// False when the back end could not be told; then nothing changes.
    Task<bool> mark_all_as_read_async();
    Task<bool> delete_notification_async(std::string notification_id) { return _delete({notification_id}); }

    // What is on screen already: "FRIEND_REQUESTS", "GROUPS", "GROUP:" or "CONVERSATION:" with an id, "NOTIFICATIONS"
    void push_suppression(const std::string& key);
    /// As often as it was pushed.
    void pop_suppression(const std::string& key);

private:
    void ready() override;
    void leave() override;
    void _forget();
    void _load();
    void _save_soon();
    void _save();

    void _hear(const NotificationRecord& notification);
    void _hear_of_other_device(const Json& change);
    int _take(const NotificationPage& page);
    bool _add(NotificationEntry entry);
    void _take_read_state(const NotificationReadState& state);
    void _announce();
    Task<> _purge();
    Task<bool> _delete(std::vector<std::string> ids);
    void _remove(const std::vector<std::string>& ids);

    void _show_if_due(const NotificationEntry& entry);
    bool _is_due(const std::string& group_key);

    std::string _owner; ///< whose inbox this is
    std::vector<NotificationEntry> _entries;
    std::int64_t _read_all_before_ms = 0;
    std::set<std::string> _read_ids;
    std::string _cursor; ///< where older ones begin; empty: none are known
    int _heard = 0; ///< how often the inbox has changed by itself, or because he has read something
    int _told_unread = -1;
    Timer _saving;

    NotificationToastLayer* _toasts = nullptr;
    std::map<std::string, int> _suppressed; ///< how often each key is held
    std::vector<std::int64_t> _shown_at; ///< the latest notices, in milliseconds since the start
    std::map<std::string, std::int64_t> _group_shown_at;
};
