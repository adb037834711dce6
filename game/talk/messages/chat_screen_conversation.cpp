#include "engine/base/flow.h"
#include "engine/scene/tree.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/safety/report_modal.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/line_watch.h"
#include "game/talk/messages/chat_screen_base.h"
#include "game/talk/messages/message_actions_modal.h"
#include "game/talk/messages/messaging_manager.h"

static constexpr double UNTIL_NEXT_TRY = 5;

// Opening and closing -------------------------------------------------------------------------------------------------

void ChatScreenBase::begin(std::string name, std::string known_channel_id, bool can_write)
{
    auto& desk = service<WritingDesk>();
    desk.answered.connect(this, &ChatScreenBase::_handle_answer);
    auto& transport = service<BackendTransport>();
    transport.socket_connected.connect(this, &ChatScreenBase::_refresh_conversation);
    transport.player_changed.connect(this, &ChatScreenBase::_forget_player);
    service<GameEvents>().net_connection_lost.connect(this, &ChatScreenBase::_show_connection_lost);
    service<GameEvents>().net_line_waiting.connect(this, &ChatScreenBase::_follow_line);
    service<MessagingManager>().message_received.connect(this, &ChatScreenBase::_on_message_received);
    _next_check.timeout.connect(this, [this] {
        if (!_has_begun || !_is_joined || _has_failed_to_load || _is_connection_lost
            || !_thread.is_whole_since(_complete_up_to))
            _refresh_conversation();
    });
    if (LineWatch::is_waiting())
        _show_connection_lost();
    _player = transport.get_user_id();
    _name = std::move(name);
    if (auto left = desk.take_out(_name))
        _restore(std::move(*left));
    else if (!known_channel_id.empty()) {
        _channel_id = std::move(known_channel_id);
        _composer.set_enabled(can_write);
        _load_initial_async();
    }
    _open();
}

/// Clears everything if another player has signed in.
void ChatScreenBase::_forget_player()
{
    if (_player.empty() || _player == service<BackendTransport>().get_user_id())
        return;
    _channel_id.clear();
    _cursor.clear();
    _thread.show_all({});
    lock_composer("");
}

void ChatScreenBase::_restore(WritingDesk::Conversation conversation)
{
    _channel_id = std::move(conversation.channel_id);
    _cursor = std::move(conversation.cursor);
    _history = KNOWN;
    _thread.show_all(std::move(conversation.messages));
    _complete_up_to = _thread.newest_number();
    _show_letters();
    if (conversation.place)
        _thread.scroll_to(*conversation.place);
    _composer.set_text(conversation.draft);
    _composer.set_enabled(true);
    _refresh();
}

Task<> ChatScreenBase::_open()
{
    if (_is_opening)
        co_return;
    const Raised opening(_is_opening);
    _refresh();
    co_await open_conversation_async();
}

void ChatScreenBase::leave()
{
    if (!_suppression_key.empty())
        service<NotificationManager>().pop_suppression(std::exchange(_suppression_key, ""));
    if (_name.empty())
        return;
    service<MessagingManager>().close_active_conversation_async();
    if (_history != KNOWN || _composer.is_locked())
        return;
    MessageThread::Messages sent = _thread.messages();
    std::erase_if(sent, [](const ThreadMessage& message) { return message.delivery != MessageBubble::SENT; });
    service<WritingDesk>().put_away(_name, {_channel_id, std::move(sent), _cursor, _thread.place(), _composer.text()});
}

void ChatScreenBase::setup_chat(std::string suppression_key, int most_characters)
{
    auto& notifications = service<NotificationManager>();
    if (!_suppression_key.empty())
        notifications.pop_suppression(_suppression_key);
    _suppression_key = std::move(suppression_key);
    if (!_suppression_key.empty())
        notifications.push_suppression(_suppression_key);
    _composer.set_most_characters(most_characters);
}

Task<> ChatScreenBase::start_conversation_async(std::string fallback_channel_id)
{
    const std::string joined = co_await open_channel_async();
    _is_joined = !joined.empty();
    _channel_id = _is_joined ? joined : fallback_channel_id;
    if (_channel_id.empty())
        co_return give_up("Conversation indisponible.");
    if (!_is_joined) {
        _is_connection_lost = true;
        _show_banner("Temps réel indisponible — les nouveaux messages n'arriveront pas seuls.", false);
    } else
        _show_reconnected();
    _has_begun = true;
    _composer.set_enabled(true);
    co_await _load_initial_async();
}

Task<> ChatScreenBase::refuse_async(std::string error, std::string known_channel_id, bool was_closed)
{
    if (_channel_id.empty())
        _channel_id = known_channel_id;
    const bool is_without_line = error == "rpc_failed" || error == "not_authenticated";
    if (is_without_line) {
        _composer.set_enabled(!_channel_id.empty() && !was_closed);
        _show_connection_lost();
        _next_check.start(UNTIL_NEXT_TRY, false, Pace::REAL);
    } else {
        lock_composer(map_error(error));
        _show_reconnected();
    }
    if (_channel_id.empty())
        _history = MISSING;
    else
        co_await _load_initial_async();
    _refresh();
}

void ChatScreenBase::give_up(std::string reason)
{
    _composer.set_status(std::move(reason));
    _composer.set_enabled(false);
    _history = MISSING;
    _refresh();
}

void ChatScreenBase::lock_composer(std::string reason)
{
    _composer.lock(std::move(reason));
    _refresh();
}

void ChatScreenBase::_show_connection_lost()
{
    _is_connection_lost = true;
    _show_banner(LineWatch::TEXT, false);
}

void ChatScreenBase::_show_reconnected()
{
    if (service<BackendTransport>().is_socket_connected() && std::exchange(_is_connection_lost, false))
        _show_banner("Reconnecté", true);
}

/// Only changes the banner. The same connection is resumed, and missed messages then arrive by themselves.
void ChatScreenBase::_follow_line(bool is_waiting)
{
    if (is_waiting)
        _show_connection_lost();
    else
        _show_reconnected();
}

void ChatScreenBase::_refresh_conversation()
{
    if (_has_begun && !_has_failed_to_load)
        start_conversation_async(_channel_id);
    else if (!_composer.is_locked())
        _open(); // the player may have been removed from the group
    else
        _show_reconnected();
}

// History -------------------------------------------------------------------------------------------------------------

Task<> ChatScreenBase::_load_initial_async()
{
    const bool is_first = std::exchange(_is_first_loading, false);
    const bool is_reading = _thread.place().has_value(); // the player returns to the place where they left
    const std::int64_t last_read_at_ms = service<MessagingManager>().get_last_read_at_ms(_channel_id);
    if (_history == MISSING)
        _history = UNKNOWN;
    _refresh();
    const bool is_known = co_await _catch_up_async();
    if (is_known)
        _history = KNOWN;
    else if (_history == UNKNOWN)
        _history = MISSING;
    _is_first_loading = is_first && !is_known;
    _show_letters();
    if (is_known && is_first) {
        _thread.add_unread_separator(last_read_at_ms);
        if (!is_reading)
            _thread.scroll_to_unread();
    }
    _refresh();
    if ((is_first && !is_reading) || _thread.is_near_bottom()) {
        _marked_number = 0; // the back end may not have received it
        _mark_read();
    }
}

void ChatScreenBase::_on_message_received(const ChannelMessage& message)
{
    if (_channel_id.empty() || message.channel_id != _channel_id)
        return;
    _thread.receive(message, true);
    _refresh();
    _check_for_gaps();
}

/// Looks for missing messages, but not at once: they may still be on their way, or were written while there was no
/// line.
void ChatScreenBase::_check_for_gaps()
{
    constexpr double PATIENCE = 1;
    if (!_next_check.is_running() && !_thread.is_whole_since(_complete_up_to))
        _next_check.start(PATIENCE, false, Pace::REAL);
}

/// Loads the newest messages. Returns false if that fails. If there would be a gap after the messages that are shown,
/// the new ones replace these.
Task<bool> ChatScreenBase::_catch_up_async()
{
    const std::string channel_id = _channel_id;
    const ChannelPage page = co_await service<MessagingManager>().load_history_async(channel_id);
    if (channel_id != _channel_id) // another player has signed in
        co_return false;
    _has_failed_to_load = !page.ok;
    if (_has_failed_to_load || !_is_joined)
        _next_check.start(UNTIL_NEXT_TRY, false, Pace::REAL);
    if (_has_failed_to_load)
        co_return false;
    const std::int64_t newest = std::min(_complete_up_to, _thread.newest_number());
    const bool has_gap = newest == 0 || page.messages.empty() || page.messages.back().number > newest + 1;
    if (has_gap) {
        _thread.begin_with(page.messages);
        _cursor = page.next_cursor;
    } else
        for (std::size_t i = page.messages.size(); i-- > 0;)
            _thread.receive(page.messages[i], false);
    _complete_up_to = page.messages.empty() ? 0 : page.messages.front().number;
    _recognize(page);
    co_return true;
}

/// Marks the player's own messages as sent if the page shows that they have arrived.
void ChatScreenBase::_recognize(const ChannelPage& page)
{
    for (const ChannelMessage& message : page.messages)
        service<WritingDesk>().recognize(message);
}

Task<> ChatScreenBase::_fetch_older_page_async()
{
    if (_is_loading_older || _cursor.empty() || _history != KNOWN)
        co_return;
    Raised loading(_is_loading_older);
    _refresh();
    const std::string cursor = _cursor;
    const ChannelPage page = co_await service<MessagingManager>().load_history_async(_channel_id, cursor);
    loading.lower();
    if (page.ok && cursor == _cursor) { // otherwise, all messages have been replaced in the meantime
        _cursor = _thread.insert_older_page(page.messages) > 0 ? page.next_cursor : "";
        _recognize(page);
    }
    _refresh();
}

void ChatScreenBase::_mark_read()
{
    const ThreadMessage* newest = _thread.newest_sent();
    if (_channel_id.empty() || !newest || newest->number <= _marked_number)
        return;
    _marked_number = newest->number;
    service<MessagingManager>().mark_read_async(_channel_id, newest->message_id, newest->created_at_ms);
    std::vector<std::string> ids;
    auto& notifications = service<NotificationManager>();
    for (const NotificationEntry& entry : notifications.get_notifications())
        if (!entry.read && entry.type == notification_type() && notification_matches(entry.data))
            ids.push_back(entry.id);
    if (!ids.empty())
        notifications.mark_many_as_read_async(ids);
}

void ChatScreenBase::show_messages(std::vector<ChannelMessage> messages, std::string channel_id)
{
    MessageThread::Messages numbered;
    for (ChannelMessage& message : messages) {
        message.channel_id = channel_id;
        message.number = std::int64_t(numbered.size()) + 1;
        numbered.push_back({std::move(message)});
    }
    _channel_id = std::move(channel_id);
    _cursor.clear();
    _history = KNOWN;
    _thread.show_all(std::move(numbered));
    _composer.set_enabled(true);
    _refresh();
}

// Writing -------------------------------------------------------------------------------------------------------------

/// Shows the player's messages that haven't arrived yet, including those from earlier visits.
void ChatScreenBase::_show_letters()
{
    for (ThreadMessage& letter : service<WritingDesk>().letters_to(_channel_id))
        _thread.write(std::move(letter), false);
}

void ChatScreenBase::_write(const std::string& text)
{
    auto& desk = service<WritingDesk>();
    const ThreadMessage letter = desk.write(_channel_id, text);
    _thread.write(letter, true);
    _refresh();
    desk.send(letter.reference, sender());
}

void ChatScreenBase::_try_again(const std::string& reference)
{
    _thread.set_delivery(reference, MessageBubble::PENDING);
    _thread.scroll_to_bottom(true);
    service<WritingDesk>().send(reference, sender());
}

void ChatScreenBase::_handle_answer(const std::string& reference, const SentMessage& answer)
{
    static constexpr std::string_view CLOSING_ERRORS[] = {"not_friends", "blocked", "target_account_required"};
    if (answer.ok) {
        _thread.confirm(reference, answer);
        _check_for_gaps();
        if (!_composer.is_locked())
            _composer.set_status("");
    } else if (_thread.set_delivery(reference, MessageBubble::FAILED)) {
        const std::string reason = map_error(answer.error);
        if (std::ranges::find(CLOSING_ERRORS, answer.error) != std::end(CLOSING_ERRORS))
            lock_composer(reason);
        else
            _composer.set_status(reason);
    }
}

void ChatScreenBase::_on_bubble_tapped(const MessageBubble* bubble)
{
    if (bubble->get_delivery_state() == MessageBubble::FAILED && !_composer.is_locked())
        _try_again(bubble->message().reference);
}

void ChatScreenBase::_offer_actions(const MessageBubble* bubble)
{
    const ChannelMessage message = bubble->message();
    const bool has_failed = bubble->get_delivery_state() == MessageBubble::FAILED;
    auto& modal = add<MessageActionsModal>();
    modal.action_chosen.connect(
        this, [this, message](const std::string& action) { _on_message_action(action, message); });
    modal.open_for(message, bubble->is_own(), has_failed && !_composer.is_locked(), has_failed,
        !bubble->is_own() && !message.message_id.empty());
}

void ChatScreenBase::_on_message_action(const std::string& action, const ChannelMessage& message)
{
    if (action == "copy") {
        if (auto* device = find_service<Device>())
            device->set_clipboard(message.text);
        _show_banner("Message copié", true);
    } else if (action == "retry")
        _try_again(message.reference);
    else if (action == "delete") {
        service<WritingDesk>().throw_away(message.reference);
        _thread.remove(message.reference);
        _refresh();
    } else if (action == "report")
        add<ReportModal>().open_for_message(message.sender_id,
            service<PlayerIdentity>().resolve(message.sender_id, message.username), message.channel_id,
            message.message_id, message.text);
}

std::string ChatScreenBase::map_error(const std::string&) const
{
    return "Une erreur est survenue.";
}
