/*
 * Keeps the player's groups and invitations in memory and passes the calls about groups on to the
 * back end. Both lists are fetched as a whole when the socket connects. Between fetches, messages
 * and read marks are applied to the stored summaries, while changes of membership trigger a new
 * fetch. Whoever shows the lists learns of changes through `groups_updated` and
 * `invitations_updated`. Calls that change what a summary holds go through `_then_refresh`, so the
 * list is fetched again before their result reaches the caller. Error codes are turned into text
 * for the player at the end.
 */
#include "game/community/groups/group_manager.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"

static BackendTransport& _transport()
{
    return service<BackendTransport>();
}

void GroupManager::ready()
{
    auto& transport = _transport();
    transport.player_changed.connect(this, &GroupManager::_forget_all);
    // Notifications may have been missed while there was no connection, so each new one fetches
    // both lists again.
    transport.socket_connected.connect(this, [this] { synchronize_async(); });
    transport.received_notification.connect(
        this, [this](const NotificationRecord& notification) { _handle_notification(notification); });
    transport.received_channel_message.connect(this, &GroupManager::_take_message);
    transport.received_channel_read.connect(this, &GroupManager::_take_read);
}

bool GroupManager::is_available() const
{
    // Being signed in isn't enough: a guest has no access to groups, and the calls that check this
    // report the `account_trouble` code instead.
    return _transport().is_authenticated() && !_transport().is_guest();
}

void GroupManager::_forget_all()
{
    // Both lists are emptied before the first signal, so a listener that reads the other list
    // doesn't find the previous player's data.
    _groups.clear();
    _invitations.clear();
    groups_updated.emit();
    invitations_updated.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// The lists

int GroupManager::get_total_unread() const
{
    int total = 0;
    for (const GroupSummary& group : _groups)
        total += std::max(0, group.unread_count);
    return total;
}

GroupSummary* GroupManager::_find(const std::string& group_id)
{
    // The pointer goes into `_groups` itself, so it must not be used after the list has been
    // sorted or replaced, nor kept across an await.
    const auto found = std::ranges::find(_groups, group_id, &GroupSummary::group_id);
    return found == _groups.end() ? nullptr : &*found;
}

GroupSummary GroupManager::get_group(const std::string& group_id) const
{
    // Returns a copy, or an empty summary for an unknown id. `GroupInfoScreen::_follow` relies on
    // the empty one to notice that a group has gone.
    const auto found = std::ranges::find(_groups, group_id, &GroupSummary::group_id);
    return found == _groups.end() ? GroupSummary() : *found;
}

Task<> GroupManager::synchronize_async()
{
    // Both calls are made before the first await, so the two requests can run side by side.
    const Task<> groups = refresh_groups_async(), invitations = refresh_invitations_async();
    co_await groups;
    co_await invitations;
}

Task<> GroupManager::refresh_groups_async()
{
    if (!is_available())
        co_return;
    // Remembered because another player may have signed in by the time the reply arrives.
    const std::string player = _transport().get_user_id();
    // Numbered when sent, not when answered. If request 5 is answered before request 4,
    // `_groups_request` becomes 5 and the late reply is dropped, as 4 < 5. The invitations draw on
    // the same counter, which leaves gaps but keeps the order.
    const int request = ++_last_request;
    GroupList list = co_await _transport().list_my_groups_async();
    if (player != _transport().get_user_id())
        co_return; // the reply is for another player
    // A failure leaves the current list and its request number alone, so an older reply still on
    // its way can be accepted.
    if (!list.ok) {
        log_warning("GroupManager: échec du rafraîchissement des groupes ({})", list.error.empty() ? "?" : list.error);
        co_return;
    }
    if (request < _groups_request)
        co_return; // replies can overtake each other: this list is older than the current one
    _groups_request = request;
    _groups = std::move(list.groups);
    groups_updated.emit();
}

Task<> GroupManager::refresh_invitations_async()
{
    if (!is_available())
        co_return;
    const std::string player = _transport().get_user_id();
    const int request = ++_last_request;
    GroupInvitations list = co_await _transport().fetch_group_invitations_async();
    // The same checks as for the groups: after a failure, a change of player or an overtaken
    // reply, the known invitations stay.
    if (!list.ok || player != _transport().get_user_id() || request < _invitations_request)
        co_return;
    _invitations_request = request;
    _invitations = std::move(list.invitations);
    invitations_updated.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Notifications and messages

Task<> GroupManager::_handle_notification(NotificationRecord notification)
{
    // The record is a parameter by value because this coroutine goes on after its awaits, when the
    // sender's record may no longer exist, and `data` is still read then.
    const Json& data = dictionary_in(notification.content, "data");
    const std::string group_id = text_in(data, "group_id");
    switch (notification.code) {
    case NotificationCode::GROUP_INVITATION:
        // Fetched before the signal, so that a listener can normally find the new invitation in
        // the list. The signal is sent even if the fetch fails.
        co_await refresh_invitations_async();
        invitation_received.emit(group_id, text_in(data, "group_name"), text_in(notification.content, "actorName"));
        break;
    case NotificationCode::GROUP_MESSAGE:
        if (GroupSummary* group = _find(group_id)) {
            // Adds 1 to a count of 0 or more, while a negative count stays as it is: 0 becomes 1,
            // -1 remains -1. This has to come before `_bump_group_activity`, which sorts the list
            // and so may put another group where `group` points.
            group->unread_count += group->unread_count >= 0;
            _bump_group_activity(*group, notification.create_time_ms, text_in(notification.content, "body"),
                text_in(notification.content, "actorName"));
        }
        break;
    case NotificationCode::GROUP_MEMBER_JOINED:
    case NotificationCode::GROUP_MEMBER_LEFT:
    case NotificationCode::GROUP_ROLE_CHANGED:
        // The notification isn't used to patch the summary. The new list brings the number of
        // members and the role, and its signal lets an open group page follow.
        co_await refresh_groups_async();
        break;
    default:
        break;
    }
}

/// The message comes from the conversation that is open, so it doesn't count as unread.
void GroupManager::_take_message(const ChannelMessage& message)
{
    if (GroupSummary* group = _find(message.group_id))
        _bump_group_activity(*group, message.created_at_ms, message.text, message.username);
}

/// The channel of a group has the same id as the group.
void GroupManager::_take_read(const std::string& channel_id, const Json& read)
{
    GroupSummary* group = _find(channel_id);
    // A read mark older than the last message doesn't clear the count: with a last message at
    // 5000, a mark of 4000 is ignored and one of 5000 counts. Leaving early at 0 also avoids a
    // needless signal.
    if (!group || group->unread_count <= 0 || int_in(read, "lastReadAtMs") < group->last_message_at_ms)
        return;
    group->unread_count = 0;
    groups_updated.emit();
}

void GroupManager::_bump_group_activity(
    GroupSummary& group, std::int64_t at_ms, const std::string& text, const std::string& sender_name)
{
    // The fields must be written before the sort, which uses the new time and moves the summaries.
    // Afterwards `group` may refer to a different one.
    group.last_message_at_ms = at_ms;
    group.last_message_preview = text;
    group.last_message_sender_name = sender_name;
    // Newest first. A group without messages is placed by its creation time: created at 300, it
    // comes before a group whose last message is from 200.
    std::ranges::sort(_groups, std::greater(), [](const GroupSummary& group) {
        return group.last_message_at_ms > 0 ? group.last_message_at_ms : group.create_time_ms;
    });
    groups_updated.emit();
}

// ---------------------------------------------------------------------------------------------------------------------
// Creating and joining

template <class Result> Task<Result> GroupManager::_then_refresh(Task<Result> call)
{
    // The list is fetched just after a success, and the caller resumes when that is over. The
    // result is the one of the call itself, so a failed fetch doesn't turn a success into an
    // error.
    Result result = co_await std::move(call);
    if (result.ok)
        co_await refresh_groups_async();
    co_return result;
}

Task<GroupInvites> GroupManager::create_group_async(
    std::string group_name, std::string avatar, std::vector<std::string> user_ids, std::string reference)
{
    // Without an account no request is sent. The caller gets an ordinary failed result, whose code
    // it can pass to `map_error` like one from the back end.
    if (!is_available())
        co_return GroupInvites{{false, service<BackendTransport>().account_trouble()}};
    co_return co_await _then_refresh(_transport().create_group_async(
        std::move(group_name), std::move(avatar), std::move(user_ids), std::move(reference)));
}

Task<GroupInvites> GroupManager::invite_async(std::string group_id, std::vector<std::string> user_ids)
{
    if (!is_available())
        co_return GroupInvites{{false, service<BackendTransport>().account_trouble()}};
    co_return co_await _transport().invite_to_group_async(std::move(group_id), std::move(user_ids));
}

Task<CallResult> GroupManager::respond_invitation_async(std::string group_id, bool accept)
{
    if (!is_available())
        co_return CallResult{false, service<BackendTransport>().account_trouble()};
    CallResult result = co_await _transport().respond_group_invitation_async(std::move(group_id), accept);
    // After a failure the invitation stays in the list, so the player can answer again.
    if (!result.ok)
        co_return result;
    co_await refresh_invitations_async();
    // Declining changes the invitations alone, while accepting also adds a group.
    if (accept)
        co_await refresh_groups_async();
    co_return result;
}

// ---------------------------------------------------------------------------------------------------------------------
// For members

Task<SentMessage> GroupManager::send_message_async(std::string group_id, std::string text, std::string reference)
{
    if (!is_available())
        co_return SentMessage{{false, service<BackendTransport>().account_trouble()}};
    co_return co_await _transport().send_group_message_async(
        std::move(group_id), std::move(text), std::move(reference));
}

Task<GroupDetails> GroupManager::fetch_details_async(std::string group_id)
{
    if (!is_available())
        co_return GroupDetails{{false, service<BackendTransport>().account_trouble()}};
    // The details are handed to the caller and not stored here, where just the summaries are kept.
    co_return co_await _transport().fetch_group_details_async(std::move(group_id));
}

Task<CallResult> GroupManager::update_group_async(
    std::string group_id, std::string group_name, std::string description, std::string avatar)
{
    // Not a coroutine: the parameters are moved into the call, and the task of `_then_refresh` is
    // returned as it is.
    return _then_refresh(_transport().update_group_async(
        std::move(group_id), std::move(group_name), std::move(description), std::move(avatar)));
}

Task<CallResult> GroupManager::remove_member_async(std::string group_id, std::string user_id)
{
    return _then_refresh(_transport().remove_group_member_async(std::move(group_id), std::move(user_id)));
}

Task<CallResult> GroupManager::set_member_role_async(std::string group_id, std::string user_id, std::string role)
{
    // Not followed by a refresh, unlike its neighbours: a summary holds the player's own role, so
    // a new role for someone else leaves it unchanged.
    return _transport().set_group_member_role_async(std::move(group_id), std::move(user_id), std::move(role));
}

Task<CallResult> GroupManager::transfer_ownership_async(std::string group_id, std::string user_id)
{
    // This does change the player's own role, so the refreshed list makes an open group page load
    // again and show the right controls.
    return _then_refresh(_transport().transfer_group_ownership_async(std::move(group_id), std::move(user_id)));
}

Task<GroupLeft> GroupManager::leave_group_async(std::string group_id)
{
    // The refreshed list no longer contains the group, so `get_group` returns an empty summary for
    // it from then on.
    return _then_refresh(_transport().leave_group_async(std::move(group_id)));
}

Task<CallResult> GroupManager::delete_group_async(std::string group_id)
{
    return _then_refresh(_transport().delete_group_async(std::move(group_id)));
}

// ---------------------------------------------------------------------------------------------------------------------
// Texts for the player

using Texts = std::span<const std::pair<std::string_view, const char*>>;

static std::string _text_of(const std::string& code, Texts texts, const char* otherwise)
{
    // Compares the code with the first half of each pair. The tables hold untranslated texts, and
    // `tr` is applied to the one found at the time of the call.
    const auto found = std::ranges::find(texts, code, &Texts::element_type::first);
    return tr(found == texts.end() ? otherwise : found->second);
}

std::string GroupManager::map_error(const std::string& code)
{
    // The codes whose texts contain limits come first, because `_text_of` passes no values to
    // `tr`. The numbers come from the constants, so the texts follow when a limit changes.
    if (code == "too_many_groups")
        return tr("Tu as atteint la limite de %d groupes.", MAX_GROUPS_PER_USER);
    if (code == "group_full")
        return tr("Ce groupe est complet (%d membres).", MAX_GROUP_MEMBERS);
    if (code == "invalid_name")
        return tr("Le nom doit faire entre %d et %d caractères.", MIN_GROUP_NAME_LENGTH, MAX_GROUP_NAME_LENGTH);
    if (code == "invalid_message")
        return tr("Message vide ou trop long (%d caractères max).", MAX_MESSAGE_LENGTH);
    static constexpr std::pair<std::string_view, const char*> TEXTS[] = {
        {"account_required", "Crée un compte pour utiliser les groupes."},
        {"muted", "Tu ne peux plus envoyer de messages. Consulte tes notifications."},
        {"suspended", "Ton compte est suspendu. Consulte tes notifications."},
        {"rate_limited", "Trop d'actions d'un coup. Réessaie dans un moment."},
        {"invalid_description", "La description est trop longue."},
        {"invalid_avatar", "Cet avatar n'est pas disponible."},
        {"forbidden", "Tu n'as pas les droits pour cette action."},
        {"not_a_member", "Tu ne fais plus partie de ce groupe."},
        {"group_not_found", "Ce groupe n'existe plus."},
        {"invitation_not_found", "Cette invitation n'est plus valide."},
        {"owner_must_transfer", "Transfère la propriété du groupe avant de le quitter."},
        {"not_authenticated", "Connexion perdue. Réessaie."},
    };
    // Also covers an empty code and codes that the table doesn't know, so the player gets a text
    // in each case.
    return _text_of(code, TEXTS, "Action impossible pour le moment.");
}

std::string GroupManager::map_invite_rejection(const std::string& reason)
{
    // Short fragments instead of sentences, because `rejections_text` joins them with commas. That
    // is why "group_full" and "forbidden" read differently here than in `map_error`.
    static constexpr std::pair<std::string_view, const char*> TEXTS[] = {
        {"already_member", "déjà membre"},
        {"already_invited", "déjà invité"},
        {"group_full", "groupe complet"},
        {"account_required", "compte requis"},
        {"not_allowed", "invitation impossible"},
        {"rate_limited", "trop d'invitations"},
        {"forbidden", "droits insuffisants"},
    };
    return _text_of(reason, TEXTS, "non invité");
}
