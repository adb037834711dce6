/*
 * Keeps the player's inbox in step with the back end, shows toasts for new entries and caches the
 * list on the device. Pushed records and fetched pages both pass through _entry_of() and _add(),
 * which keeps _entries unique, newest first and limited in size. Whether an entry is read follows
 * from _read_all_before_ms and _read_ids. Changes to the list end in _announce(), which plans a
 * save and informs listeners. Requests can overlap with pushes and account changes, so _changes,
 * the player's id and the cursor are compared after waiting. Local notices skip the list and go
 * straight to the toasts.
 */
#include "game/connections/notifications/notification_manager.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/files/folder.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/connections/notifications/notification_router.h"
#include "game/connections/notifications/notification_toast_layer.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/calls/reading.h"
#include "game/connections/online/matches/match_link.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings/localization.h"
#include "game/interface/widgets/motion/sounds.h"

static BackendTransport& _back_end()
{
    return service<BackendTransport>();
}

void NotificationManager::ready()
{
    tree().provide_service<Notices>(*this);
    tree().provide_service<UnreadNotifications>(*this);
    // Comes before player_changed is connected, because _forget_player() compares the saved owner
    // with the account that is signed in.
    _load();
    _toasts = &add<Layer>(NavStack::LAYER).add<NotificationToastLayer>();
    _back_end().socket_connected.connect(this, [this] { synchronize_async(); });
    _back_end().received_notification.connect(this, &NotificationManager::_handle_notification);
    _back_end().player_changed.connect(this, &NotificationManager::_forget_player);
    _saving.timeout.connect(this, &NotificationManager::_save);
    // A paused app may be ended without further notice, so a pending save is written now.
    if (auto* device = find_service<Device>())
        device->paused.connect(this, &NotificationManager::leave);
}

void NotificationManager::leave()
{
    // A running timer means that there are unsaved changes; otherwise the file is up to date.
    if (_saving.is_running())
        _save();
}

bool NotificationManager::is_available() const
{
    return _back_end().is_authenticated() && !_back_end().is_guest();
}

// ---------------------------------------------------------------------------------------------------------------------
// The list

std::vector<NotificationEntry> NotificationManager::get_notifications(const std::string& category) const
{
    // Callers get a copy, which they can keep across a wait or take apart. An empty category
    // selects everything.
    auto found = _entries;
    if (!category.empty())
        std::erase_if(found, [&](const NotificationEntry& entry) { return entry.category != category; });
    return found;
}

int NotificationManager::get_unread_count(const std::string& category) const
{
    return int(std::ranges::count_if(_entries, [&](const NotificationEntry& entry) {
        return !entry.read && (category.empty() || entry.category == category);
    }));
}

void NotificationManager::_announce()
{
    _save_soon();
    notifications_updated.emit();
    // The exchange stores the new count and yields the old one. Going from 3 unread to 2 emits the
    // signal; a new entry that is already read leaves the count at 3 and doesn't.
    if (const int unread = get_unread_count(); std::exchange(_announced_unread, unread) != unread)
        changed.emit();
}

/// Returns false for notifications that only other services need.
static bool _is_for_inbox(NotificationCode code)
{
    // Negative codes stay out of the inbox, as do the volatile ones.
    return int(code) >= 0 && std::ranges::count(VOLATILE_CODES, code) == 0;
}

/// Returns "" for a code of a later version.
static std::string_view _type_of(NotificationCode code)
{
    using enum NotificationCode;
    static constexpr std::pair<NotificationCode, std::string_view> CODE_TO_TYPE[] = {{FRIEND_REQUEST, "FRIEND_REQUEST"},
        {FRIEND_REQUEST_ACCEPTED, "FRIEND_REQUEST_ACCEPTED"}, {PRIVATE_MESSAGE, "PRIVATE_MESSAGE"},
        {GAME_INVITATION, "GAME_INVITATION"}, {GAME_RESULT, "GAME_RESULT"}, {GROUP_INVITATION, "GROUP_INVITATION"},
        {GROUP_MESSAGE, "GROUP_MESSAGE"}, {REWARD, "REWARD"}, {EVENT, "EVENT"}, {SYSTEM, "SYSTEM"},
        {GAME_FINISHED, "GAME_FINISHED"}, {GROUP_MEMBER_JOINED, "GROUP_MEMBER_JOINED"},
        {GROUP_MEMBER_LEFT, "GROUP_MEMBER_LEFT"}, {GROUP_ROLE_CHANGED, "GROUP_ROLE_CHANGED"}, {CLUB, "CLUB"}};
    const auto found = std::ranges::find(CODE_TO_TYPE, code, &std::pair<NotificationCode, std::string_view>::first);
    return found == std::end(CODE_TO_TYPE) ? "" : found->second;
}

/// Translates a text of the back end, including the name of `actor` if the back end has made that up.
static std::string _translated(const std::string& text, const std::string& actor)
{
    const std::string translated = Localization::server_text(text, {actor});
    // Without a name there is nothing to replace.
    return actor.empty() ? translated : replaced(translated, actor, PlayerIdentity::translated(actor));
}

static NotificationEntry _entry_of(const NotificationRecord& record)
{
    const Json& content = record.content;
    // The content takes precedence, and the code fills in when the content names no type.
    const std::string type = text_in(content, "type", _type_of(record.code));
    // Used if the content has no action of its own. A bare FRIEND_REQUEST record thus opens the
    // friend requests and also gets their suppression key.
    const char* action = type == "FRIEND_REQUEST" ? "OPEN_FRIEND_REQUESTS"
        : type == "FRIEND_REQUEST_ACCEPTED"       ? "OPEN_PROFILE"
                                                  : NotificationEntry::ACTION_NONE;
    const std::string actor = text_in(content, "actorName", text_in(content, "fromUsername"));
    const std::string actor_id = text_in(content, "actorId");
    const std::string body = text_in(content, "body");
    // Such a body is passed on as it was written, while the title is still translated.
    const bool is_quoted = type == "PRIVATE_MESSAGE" || type == "GROUP_MESSAGE"; // the text was written by a player
    // The read flag is left out because _add() works it out. The sender stands in for a missing
    // actor id.
    return {
        .id = record.id,
        .code = int(record.code),
        .type = type,
        .category = text_in(content, "category", NotificationEntry::DEFAULT_CATEGORY),
        .priority = text_in(content, "priority", NotificationEntry::DEFAULT_PRIORITY),
        .action_type = text_in(content, "actionType", action),
        .title = _translated(record.subject, actor),
        .body = is_quoted ? body : _translated(body, actor),
        .actor_id = actor_id.empty() ? record.sender_id : actor_id,
        .actor_name = actor,
        .data = dictionary_in(content, "data"),
        .group_key = text_in(content, "groupKey"),
        .expires_at_ms = int_in(content, "expiresAtMs"),
        .created_at_ms = record.create_time_ms,
    };
}

/// Returns false if the notification is already in the list. Removes the oldest one if the list is full.
bool NotificationManager::_add(NotificationEntry entry)
{
    // Pushes and fetched pages can contain the same notification, so a known id is refused. An
    // entry without an id couldn't be recognized again.
    if (entry.id.empty() || std::ranges::find(_entries, entry.id, &NotificationEntry::id) != _entries.end())
        return false;
    // The limit is inclusive: with a mark at 1000, an entry from 1000 is read, and one from 1001
    // is unread unless its id is listed. A time of 0 means unknown and doesn't count as old.
    const bool is_old = entry.created_at_ms > 0 && entry.created_at_ms <= _read_all_before_ms;
    entry.read = is_old || _read_ids.contains(entry.id);
    // Finds the first entry that isn't newer, so equal times put the new entry in front. With
    // times 50, 40 and 30, another 40 goes to index 1.
    const auto place =
        std::ranges::lower_bound(_entries, entry.created_at_ms, std::greater(), &NotificationEntry::created_at_ms);
    _entries.insert(place, std::move(entry));
    // The last entry is the oldest, which can be the one just inserted.
    if (_entries.size() > MAX_CACHED_ENTRIES)
        _entries.pop_back();
    return true;
}

/// Returns how many notifications of the page are new.
int NotificationManager::_add_page(const NotificationPage& page)
{
    int added = 0;
    // Goes backwards because _add() puts an entry before others of the same time. If A and B share
    // a time, adding B and then A restores the page's order A, B.
    for (auto record = page.notifications.rbegin(); record != page.notifications.rend(); ++record)
        added += _is_for_inbox(record->code) && _add(_entry_of(*record));
    // A full list would drop older entries at once, so an empty cursor ends the paging there.
    _cursor = _entries.size() < MAX_CACHED_ENTRIES ? page.cursor : "";
    return added;
}

void NotificationManager::_apply_read_state(const NotificationReadState& state)
{
    // Replaces the former state instead of merging with it, so an entry can become unread again.
    // The loop applies the same rule as _add().
    _read_all_before_ms = state.read_all_before_ms;
    _read_ids = {state.read_ids.begin(), state.read_ids.end()};
    for (NotificationEntry& entry : _entries)
        entry.read =
            (entry.created_at_ms > 0 && entry.created_at_ms <= _read_all_before_ms) || _read_ids.contains(entry.id);
}

// ---------------------------------------------------------------------------------------------------------------------
// Updates from the back end

void NotificationManager::_handle_notification(const NotificationRecord& notification)
{
    // Counted before any filtering, so that a synchronization in progress also notices changes
    // made on another device.
    _changes++;
    if (notification.code == NotificationCode::INBOX_CHANGED)
        return _handle_other_device(notification.content);
    if (!_is_for_inbox(notification.code))
        return;
    const NotificationEntry entry = _entry_of(notification);
    // A repeated push ends here and causes neither a signal nor a second toast.
    if (!_add(entry))
        return;
    // A push can arrive before the first synchronization has finished, and the list must not be
    // saved without its owner.
    _owner = _back_end().get_user_id();
    notification_received.emit(entry);
    _announce();
    _maybe_show_toast(entry);
}

void NotificationManager::_handle_other_device(const Json& change)
{
    // A change either lists removed ids or carries the complete read state, which replaces the one
    // held here.
    if (change.contains("removed"))
        _remove(texts_in(change, "removed"));
    else
        _apply_read_state(
            {.read_all_before_ms = int_in(change, "readAllBeforeMs"), .read_ids = texts_in(change, "readIds")});
    _announce();
}

Task<> NotificationManager::synchronize_async()
{
    if (!is_available())
        co_return;
    constexpr int MOST_TRIES = 3;
    const std::string player = _back_end().get_user_id();
    NotificationReadState state;
    NotificationPage page;
    // Repeats the fetch while something changes during it. If _changes goes from 4 to 5 during the
    // first pass, a second one runs, and it is the last if the counter stays at 5. The start value
    // -1 lets the first pass begin. After three passes the latest answer is used regardless, so
    // steady traffic can't keep this going.
    for (int i = 0, changes_before = -1; i < MOST_TRIES && changes_before != _changes; i++) {
        changes_before = _changes; // notifications that arrive meanwhile may be missing
        state = co_await _back_end().fetch_notification_state_async();
        page = co_await _back_end().list_notifications_async(SYNC_PAGE_LIMIT);
    }
    // Another account signed in during the wait, and this answer isn't theirs.
    if (player != _back_end().get_user_id())
        co_return;
    // Comes before the entries, because _add() reads this state.
    if (state.ok)
        _apply_read_state(state);
    if (!page.ok) {
        log_warning("NotificationManager: échec de la synchronisation ({})", page.error.empty() ? "?" : page.error);
        co_return;
    }
    _owner = player;
    // The page replaces the list, so entries deleted elsewhere disappear. Older pages loaded
    // before go too, and the cursor starts again after this page.
    _entries.clear();
    _add_page(page);
    _announce();
    co_await _purge();
}

Task<bool> NotificationManager::load_more_async()
{
    if (!is_available() || _cursor.empty())
        co_return false;
    // Kept as a copy, since the member can change during the wait.
    const std::string cursor = _cursor;
    const NotificationPage page = co_await _back_end().list_notifications_async(SYNC_PAGE_LIMIT, cursor);
    if (!page.ok || cursor != _cursor) // if the list was replaced in the meantime, this page doesn't follow it
        co_return !_cursor.empty(); // the older ones can still be loaded
    // A page can be without new entries, for example if its codes don't belong in the inbox. A
    // remaining cursor then still reports that there is more.
    const bool has_grown = _add_page(page) > 0;
    if (has_grown)
        _announce();
    co_return has_grown || !_cursor.empty();
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions of the player

bool NotificationManager::handle_notification_action(const NotificationEntry& entry)
{
    // Local notices have no id and nothing to mark. The action opens without waiting for the back
    // end.
    if (!entry.id.empty())
        mark_as_read_async(entry.id);
    return NotificationRouter::open(entry.action_type, entry.data);
}

Task<> NotificationManager::mark_many_as_read_async(std::vector<std::string> ids)
{
    const std::size_t former_count = _read_ids.size();
    // Marks the entries here first, so the player sees the effect at once. If the request fails,
    // these marks last until another read state replaces them.
    _read_ids.insert(ids.begin(), ids.end());
    // The set grows only by ids it didn't have, so marking the same ones again causes no signal.
    if (_read_ids.size() > former_count) {
        for (NotificationEntry& entry : _entries)
            entry.read |= _read_ids.contains(entry.id);
        _announce();
    }
    if (ids.empty() || !is_available())
        co_return;
    const std::string player = _back_end().get_user_id();
    const NotificationReadState state = co_await _back_end().mark_notifications_read_async(std::move(ids));
    // The state it fetched may date from before these marks and would undo them.
    _changes++; // a synchronization that is running has to start again
    // The marks of one account must not be applied to another that has signed in since.
    if (!state.ok || player != _back_end().get_user_id())
        co_return;
    _apply_read_state(state);
    _announce();
}

Task<bool> NotificationManager::mark_all_as_read_async()
{
    if (!is_available())
        co_return false;
    const std::string player = _back_end().get_user_id();
    // Nothing is marked until the back end agrees, unlike in mark_many_as_read_async(), so a
    // failure leaves the list as it was.
    const NotificationReadState state = co_await _back_end().mark_all_notifications_read_async();
    _changes++;
    if (!state.ok)
        log_warning("NotificationManager: échec de mark_all_as_read ({})", state.error.empty() ? "?" : state.error);
    if (!state.ok || player != _back_end().get_user_id())
        co_return false;
    _apply_read_state(state);
    _announce();
    co_return true;
}

/// Deletes notifications that have expired, and read ones that are old.
Task<> NotificationManager::_purge()
{
    const std::int64_t now = tree().clock().unix_milliseconds();
    // The cast makes the product 64 bits wide. 25 days are 2,160,000,000 ms, which is already too
    // much for a 32-bit int.
    const std::int64_t oldest = now - std::int64_t(RETENTION_DAYS) * 24 * 3600 * 1000;
    std::vector<std::string> ids;
    for (const NotificationEntry& entry : _entries) {
        // Age alone doesn't remove an unread entry; it stays until it expires, if it has an expiry
        // time.
        const bool is_forgotten = entry.read && entry.created_at_ms < oldest;
        const bool is_over = entry.expires_at_ms > 0 && entry.expires_at_ms < now;
        // An entry without a creation time is kept even if it has expired.
        if (entry.created_at_ms > 0 && (is_forgotten || is_over))
            ids.push_back(entry.id);
    }
    co_await _delete(std::move(ids));
}

Task<bool> NotificationManager::_delete(std::vector<std::string> ids)
{
    // The list changes after the back end has confirmed the deletion. The ids are passed on
    // without a move because _remove() still needs them.
    if (!is_available() || !co_await _back_end().delete_notifications_async(ids))
        co_return false;
    _remove(ids);
    _announce();
    co_return true;
}

void NotificationManager::_remove(const std::vector<std::string>& ids)
{
    // Sends no signal; both callers announce the change themselves once they are done.
    std::erase_if(
        _entries, [&](const NotificationEntry& entry) { return std::ranges::find(ids, entry.id) != ids.end(); });
}

// ---------------------------------------------------------------------------------------------------------------------
// Notices

void NotificationManager::notify_local(const std::string& title, const std::string& body, const std::string& kind)
{
    // Shown directly: suppressions and the limit on toasts don't apply, and nothing is stored in
    // the inbox.
    _toasts->show_notification(
        {.title = tr(title), .body = tr(body), .kind = kind}, service<MatchLink>().is_connected_to_match());
}

void NotificationManager::withdraw(const std::string& title)
{
    // Translated just as in notify_local(), so callers pass the same untranslated title to both.
    _toasts->withdraw(tr(title));
}

void NotificationManager::notify_presence(const std::string& user_id, const std::string& display_name)
{
    // Also goes around suppressions and the limit, and is shown as if no match were running.
    _toasts->show_notification({.action_type = "OPEN_PROFILE",
                                   .title = tr("%s est en ligne", display_name),
                                   .body = tr("Écris-lui ou invite-le à jouer."),
                                   .data = {{"user_id", user_id}},
                                   .kind = "SOCIAL"},
        false);
    Sounds::play("sfx_notification");
}

void NotificationManager::push_suppression(const std::string& key)
{
    // Counts instead of setting a flag, so two users of the same key don't disturb each other:
    // after two pushes and one pop, it is still suppressed.
    if (!key.empty())
        _suppressed[key]++;
}

void NotificationManager::pop_suppression(const std::string& key)
{
    // A key without a push is ignored. One that reaches 0 has to be erased, because
    // _maybe_show_toast() asks whether the key is present, not how high its count is.
    if (const auto found = _suppressed.find(key); found != _suppressed.end() && --found->second == 0)
        _suppressed.erase(found);
}

static std::string _suppression_key(const NotificationEntry& entry)
{
    // Ties a message to its own conversation: the id "c7" gives "CONVERSATION:c7", so a
    // suppression for another chat doesn't silence it.
    const std::string conversation = text_in(entry.data, "conversation_id");
    if (entry.action_type == "OPEN_CONVERSATION")
        return "CONVERSATION:" + conversation;
    if (entry.action_type == "OPEN_FRIEND_REQUESTS")
        return "FRIEND_REQUESTS";
    if (entry.action_type == "OPEN_GAME_INVITATION")
        return "GAME_INVITATIONS";
    // A conversation id picks the key of that one group; without it, the general key for groups
    // applies.
    if (entry.action_type == "OPEN_GROUP")
        return conversation.empty() ? "GROUPS" : "GROUP:" + text_in(entry.data, "group_id");
    return "NOTIFICATIONS";
}

void NotificationManager::_maybe_show_toast(const NotificationEntry& entry)
{
    // This concerns the toast alone. The entry is already in the inbox when this is called.
    const bool is_silent = std::ranges::count(TOAST_SILENT_CATEGORIES, entry.category) > 0;
    if (is_silent || _suppressed.contains(_suppression_key(entry)))
        return;
    const bool is_playing = service<MatchLink>().is_connected_to_match();
    // An entry whose group is still on display joins that toast. It takes up no new space, so it
    // needs no permission and makes no sound.
    const bool merges = _toasts->has_live_group(entry.group_key);
    // The order matters: _can_toast_now() counts a toast when it agrees, so it must not be asked
    // about one that merges.
    if (!merges && !_can_toast_now(entry.group_key))
        return;
    _toasts->show_notification(entry, is_playing);
    if (!merges && !is_playing)
        Sounds::play("sfx_notification");
}

/// Returns false if there were too many notices lately, or one of the same group. Otherwise counts the new one.
bool NotificationManager::_can_toast_now(const std::string& group_key)
{
    const std::int64_t now = tree().clock().milliseconds();
    // Entries without a group key find nothing here, because the empty key isn't stored below.
    const auto group = _group_shown_at.find(group_key);
    if (group != _group_shown_at.end() && now - group->second < std::int64_t(TOAST_COALESCE_WINDOW_SEC * 1000))
        return false;
    // Keeps the times within a sliding window. If 3 toasts were allowed in 10 seconds and came at
    // 0, 2 and 4 seconds, one at 9 seconds would be refused; at 10 seconds the first has dropped
    // out and there is room again.
    std::erase_if(
        _shown_at, [now](std::int64_t then) { return now - then >= std::int64_t(MAX_TOASTS_WINDOW_SEC * 1000); });
    if (_shown_at.size() >= MAX_TOASTS_PER_WINDOW)
        return false;
    // Reached only on success, so refused toasts don't prolong the wait.
    _shown_at.push_back(now);
    if (!group_key.empty())
        _group_shown_at[group_key] = now;
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// On this device

static Json _as_json(const NotificationEntry& entry)
{
    return {{"id", entry.id}, {"code", entry.code}, {"type", entry.type}, {"category", entry.category},
        {"action_type", entry.action_type}, {"priority", entry.priority}, {"title", entry.title}, {"body", entry.body},
        {"actor_id", entry.actor_id}, {"actor_name", entry.actor_name}, {"data", entry.data},
        {"group_key", entry.group_key}, {"expires_at_ms", entry.expires_at_ms}, {"created_at_ms", entry.created_at_ms},
        {"read", entry.read}};
}

static NotificationEntry _saved_entry(const Json& saved)
{
    // The saved read flag isn't taken over; _add() derives it from the saved read state.
    return {
        .id = text_in(saved, "id"),
        .code = int32_in(saved, "code"),
        .type = text_in(saved, "type"),
        .category = text_in(saved, "category"),
        .priority = text_in(saved, "priority"),
        .action_type = text_in(saved, "action_type"),
        .title = text_in(saved, "title"),
        .body = text_in(saved, "body"),
        .actor_id = text_in(saved, "actor_id"),
        .actor_name = text_in(saved, "actor_name"),
        .data = dictionary_in(saved, "data"),
        .group_key = text_in(saved, "group_key"),
        .expires_at_ms = int_in(saved, "expires_at_ms"),
        .created_at_ms = int_in(saved, "created_at_ms"),
    };
}

void NotificationManager::_load()
{
    const auto saved = user_folder().read_json(SAVE_PATH);
    if (!saved)
        return;
    if (!saved->is_object())
        return log_warning("NotificationManager: cache '{}' illisible, ignoré.", SAVE_PATH);
    _owner = text_in(*saved, "owner");
    // Must come before the entries, since _add() uses it to decide which ones are read.
    _apply_read_state(
        {.read_all_before_ms = int_in(*saved, "read_all_before_ms"), .read_ids = texts_in(*saved, "read_ids")});
    // Goes through _add() so that order, uniqueness and the size limit also hold for what was
    // saved.
    for (const Json& entry : list_in(*saved, "entries"))
        _add(_saved_entry(entry));
}

/// Saves a little later, since an active group can cause a notification every second.
void NotificationManager::_save_soon()
{
    constexpr double PATIENCE = 5;
    // A running timer isn't started again. With a change every second, the save still comes 5
    // seconds after the first one instead of being put off again and again.
    if (!_saving.is_running())
        _saving.start(PATIENCE, false, Pace::REAL);
}

void NotificationManager::_save()
{
    // _forget_player() calls this directly, so a timer may still be running. Stopping it also
    // tells leave() that nothing is pending.
    _saving.stop();
    Json entries = Json::array();
    for (const NotificationEntry& entry : _entries)
        entries.push_back(_as_json(entry));
    user_folder().write_json(SAVE_PATH,
        {{"version", 1}, {"owner", _owner}, {"read_all_before_ms", _read_all_before_ms}, {"read_ids", _read_ids},
            {"entries", std::move(entries)}});
}

/// Clears the inbox if another player has signed in, who must not see it. This is necessary because it is saved.
void NotificationManager::_forget_player()
{
    // Without an owner or entries there is nothing to hide, and the same player signing in again
    // keeps the list.
    const bool is_new = _owner.empty() && _entries.empty();
    if (is_new || _owner == _back_end().get_user_id())
        return;
    _owner.clear();
    _entries.clear();
    // The empty state resets the time mark and the ids, which would otherwise count for the next
    // player.
    _apply_read_state({});
    // Also makes a running load_more_async() discard its page, because its copy of the cursor no
    // longer matches.
    _cursor.clear();
    _announce();
    // Written at once instead of after the usual delay, so the former player's entries don't stay
    // in the file if the app ends first.
    _save();
}
