/*
 * Keeps a copy of the player's private conversations and replaces it as a whole with what the back
 * end sends. A new connection, an incoming message, a sent one and a conversation read elsewhere
 * all lead to refresh_async. It runs _load through _loading, and _set stores the list and tells
 * the listeners. Single entries are never edited here, so unread counts only change with a new
 * list.
 */
#include "game/talk/messages/direct_message_manager.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/talk/messages/messaging_manager.h"

void DirectMessageManager::ready()
{
    auto& transport = service<BackendTransport>();
    // Each new connection fetches the list again, because news may have been missed while offline.
    transport.socket_connected.connect(this, [this] { refresh_async(); });
    // The list is emptied at once, so that the next player never sees the conversations of the
    // previous one.
    transport.player_changed.connect(this, [this] { _set({}); });
    transport.received_notification.connect(this, &DirectMessageManager::_handle_notification);
    transport.received_channel_read.connect(
        this, [this](const std::string& channel_id, const Json&) { _note_read(channel_id); });
    service<MessagingManager>().message_received.connect(this, [this](const ChannelMessage& message) {
        // Messages of a group don't belong to a private conversation, so they cause no request.
        if (message.group_id.empty())
            refresh_async();
    });
}

bool DirectMessageManager::is_available() const
{
    return service<MessagingManager>().is_available();
}

void DirectMessageManager::_set(std::vector<Conversation> conversations)
{
    // Stored before the signal, so that listeners already read the new list.
    _conversations = std::move(conversations);
    conversations_updated.emit();
}

std::optional<Conversation> DirectMessageManager::get_conversation(const std::string& user_id) const
{
    const auto found = std::ranges::find(_conversations, user_id, &Conversation::user_id);
    // Returns a copy, which stays valid when _set replaces the list.
    return found == _conversations.end() ? std::nullopt : std::optional(*found);
}

int DirectMessageManager::get_total_unread() const
{
    int total = 0;
    // A negative count is taken as 0, so that it can't hide the unread messages of another
    // conversation.
    for (const Conversation& conversation : _conversations)
        total += std::max(0, conversation.unread_count);
    return total;
}

bool DirectMessageManager::can_message(const std::string& user_id) const
{
    // The order matters: a block wins over everything, then an existing conversation decides by
    // itself, even if the two are no longer friends. Friendship only counts when there is no
    // conversation.
    if (!is_available() || service<SocialManager>().is_blocked(user_id))
        return false;
    if (const auto conversation = get_conversation(user_id))
        return !conversation->read_only;
    return service<SocialManager>().existing_relation_state(user_id) == SocialManager::FRIEND;
}

// ---------------------------------------------------------------------------------------------------------------------
// Asking the back end

Task<> DirectMessageManager::refresh_async()
{
    if (_loading.is_running())
        co_await _loading.join([this] { return _load(); }); // the running request may be older than the news
    // Callers that waited for the same older run can share this one, because join only starts
    // _load if it isn't running.
    co_await _loading.join([this] { return _load(); });
}

Task<> DirectMessageManager::_load()
{
    auto& transport = service<BackendTransport>();
    if (!is_available()) {
        // An empty list isn't set again, which spares the listeners a needless update.
        if (!_conversations.empty())
            _set({});
        co_return;
    }
    // The player may change while the request is under way. The id is compared again afterwards,
    // so that an answer for the previous player is dropped.
    const std::string player = transport.get_user_id();
    const ConversationList list = co_await transport.list_direct_conversations_async();
    // If the request fails, the last list stays as it is.
    if (list.ok && player == transport.get_user_id())
        _set(list.conversations);
}

Task<OpenedConversation> DirectMessageManager::open_conversation_async(std::string user_id)
{
    // Without access to messages, no request is made, and the caller gets the reason as an error
    // code.
    if (!is_available())
        co_return OpenedConversation{{.error = service<BackendTransport>().account_trouble()}};
    co_return co_await service<BackendTransport>().open_direct_conversation_async(std::move(user_id));
}

Task<SentMessage> DirectMessageManager::send_message_async(std::string user_id, std::string text, std::string reference)
{
    if (!is_available())
        co_return SentMessage{{.error = service<BackendTransport>().account_trouble()}};
    const SentMessage sent = co_await service<BackendTransport>().send_direct_message_async(
        std::move(user_id), std::move(text), std::move(reference));
    // The caller resumes after the refresh, so the list can already contain the new message. A
    // failed refresh doesn't change the result of the sending.
    if (sent.ok)
        co_await refresh_async();
    co_return sent;
}

// ---------------------------------------------------------------------------------------------------------------------
// Updates from the back end

Task<> DirectMessageManager::_handle_notification(NotificationRecord notification)
{
    if (notification.code != NotificationCode::PRIVATE_MESSAGE)
        co_return;
    // Waits for the list first, so that listeners who look up the sender find the new message
    // counted. The signal is also emitted if the refresh fails.
    co_await refresh_async();
    private_message_received.emit(text_in(notification.content, "actorId"), text_in(notification.content, "actorName"));
}

/// Called when the player has read a conversation, on this device or another.
void DirectMessageManager::_note_read(const std::string& channel_id)
{
    const auto found = std::ranges::find(_conversations, channel_id, &Conversation::channel_id);
    // A running request may have been answered before the reading, so its unread count can't be
    // relied on, and another one follows. Otherwise, a request is only worth it if the list still
    // shows unread messages for this channel.
    if (_loading.is_running() || (found != _conversations.end() && found->unread_count > 0))
        refresh_async();
}

// ---------------------------------------------------------------------------------------------------------------------
// Texts for the player

std::string DirectMessageManager::format_conversation_time(std::int64_t at_ms)
{
    if (at_ms <= 0)
        return "";
    constexpr std::int64_t DAY = 24 * 3600; // not all days are as long, so both ends use today's time zone
    const Clock& clock = Tree::current().clock();
    // The year is part of the comparison, so the same date a year ago doesn't pass for today.
    const auto day_of = [](const LocalTime& time) { return std::tuple(time.year, time.month, time.day); };
    const LocalTime time = clock.local_at(at_ms / 1000);
    if (day_of(time) == day_of(clock.local()))
        return filled("%02d:%02d", time.hour, time.minute);
    // On 3 February at 08:00, this gives 2 February at 08:00. Only the date is compared, so a
    // message from 23:50 that evening is "Hier".
    if (day_of(time) == day_of(calendar(clock.unix_seconds() - DAY, clock.zone_minutes())))
        return tr("Hier");
    return filled("%02d/%02d", time.day, time.month);
}

std::string DirectMessageManager::map_error(const std::string& code)
{
    // Built on the first call and kept. The keys are views of literals, which live as long as the
    // program.
    static const std::map<std::string_view, const char*> TEXTS = {
        {"not_friends", "Vous n'êtes plus amis avec ce joueur."},
        {"blocked", "Impossible d'envoyer un message à ce joueur."},
        {"account_required", "Créez un compte pour utiliser la messagerie."},
        {"target_account_required", "Ce joueur joue en invité et ne peut pas recevoir de message."},
        {"muted", "Vous ne pouvez plus envoyer de messages. Consultez vos notifications."},
        {"suspended", "Votre compte est suspendu. Consultez vos notifications."},
        {"rate_limited", "Trop de messages envoyés — patientez un instant."},
        {"invalid_payload", "Message vide ou trop long."},
        {"channel_failed", "L'envoi a échoué. Réessayez."},
        {"send_failed", "L'envoi a échoué. Réessayez."},
        {"not_authenticated", "Connexion perdue."},
    };
    const auto found = TEXTS.find(code);
    // An unknown or empty code gets the general text. The texts are returned untranslated.
    return found == TEXTS.end() ? "Une erreur est survenue." : found->second;
}
