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

/// The player's inbox: the newest notifications of the back end, the same on all devices, and also available offline.
/// New ones appear as notices over any screen, and so do the notices of this device. Only full accounts have an inbox;
/// notices always work. A service.
///
/// A screen that already shows some news suppresses the notices about them while it is open:
///
///     void enter() override { service<NotificationManager>().push_suppression("GROUPS"); }
///     void leave() override { service<NotificationManager>().pop_suppression("GROUPS"); }
class NotificationManager : public Node, public Notices, public UnreadNotifications {
public:
    static constexpr int SYNC_PAGE_LIMIT = 30, MAX_CACHED_ENTRIES = 200, RETENTION_DAYS = 30;
    static constexpr int MAX_TOASTS_PER_WINDOW = 3;
    static constexpr double MAX_TOASTS_WINDOW_SEC = 10;
    static constexpr double TOAST_COALESCE_WINDOW_SEC = 15; ///< a group gets only one new notice in this time
    static constexpr std::string_view TOAST_SILENT_CATEGORIES[] = {"SOCIAL"};
    static constexpr char SAVE_PATH[] = "notifications.json";

    bool is_available() const;

    // Notices of this device, which aren't stored
    void notify_local(
        const std::string& title, const std::string& body = "", const std::string& kind = "LOCAL") override;
    void withdraw(const std::string& title) override;
    void notify_presence(const std::string& user_id, const std::string& display_name) override;

    // The inbox, newest first; of one category, or of all
    std::vector<NotificationEntry> get_notifications(const std::string& category = "") const;
    int get_unread_count(const std::string& category = "") const;
    /// Returns 0 if the inbox isn't available, as for guests, so that no badge leads there.
    int count() const override { return is_available() ? get_unread_count() : 0; }
    Signal<NotificationEntry> notification_received; ///< has just arrived
    Signal<> notifications_updated;

    /// Fetches the newest notifications, which replace all that were loaded before.
    Task<> synchronize_async();
    /// Loads older notifications. Returns false if there are no more, or if no more can be kept. Returns true if the
    /// request fails, since it can be repeated.
    Task<bool> load_more_async();

    // Actions of the player
    /// Marks the notification as read and opens the screen that it is about. Returns false if there is none.
    bool handle_notification_action(const NotificationEntry& entry);
    Task<> mark_as_read_async(std::string notification_id) { return mark_many_as_read_async({notification_id}); }
    Task<> mark_many_as_read_async(std::vector<std::string> ids);
    /// Returns false if the request fails. Nothing has changed then.
    Task<bool> mark_all_as_read_async();
    Task<bool> delete_notification_async(std::string notification_id) { return _delete({notification_id}); }

    // Suppressing notices about what is on screen already. Keys: "FRIEND_REQUESTS", "GROUPS", "GROUP:" or
    // "CONVERSATION:" with an id, "GAME_INVITATIONS", "NOTIFICATIONS"
    void push_suppression(const std::string& key);
    /// Has to be called as often as push_suppression().
    void pop_suppression(const std::string& key);

private:
    void ready() override;
    void leave() override;
    void _forget_player();
    void _load();
    void _save_soon();
    void _save();

    void _handle_notification(const NotificationRecord& notification);
    void _handle_other_device(const Json& change);
    int _add_page(const NotificationPage& page);
    bool _add(NotificationEntry entry);
    void _apply_read_state(const NotificationReadState& state);
    void _announce();
    Task<> _purge();
    Task<bool> _delete(std::vector<std::string> ids);
    void _remove(const std::vector<std::string>& ids);

    void _maybe_show_toast(const NotificationEntry& entry);
    bool _can_toast_now(const std::string& group_key);

    std::string _owner; ///< the player whose inbox this is
    std::vector<NotificationEntry> _entries;
    std::int64_t _read_all_before_ms = 0;
    std::set<std::string> _read_ids;
    std::string _cursor; ///< where older notifications start; "" if no more can be loaded
    int _changes = 0; ///< how often the back end or the player has changed the inbox
    int _announced_unread = -1;
    Timer _saving;

    NotificationToastLayer* _toasts = nullptr;
    std::map<std::string, int> _suppressed; ///< how often each key is pushed
    std::vector<std::int64_t> _shown_at; ///< when the latest notices appeared, in milliseconds since the start
    std::map<std::string, std::int64_t> _group_shown_at;
};
