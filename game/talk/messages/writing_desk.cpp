/*
 * Carries a message from writing to arrival. write() adds a letter, send() gives it the function
 * that sends it, and _deliver() passes the letters of a channel to _send_whole() one by one.
 * Results from there and messages seen by recognize() both end in _handle_answer(), which removes
 * a letter that arrived and marks another as failed. Letters are also kept in a file, while
 * conversations stay in memory. Both belong to _owner and are cleared when the user id becomes a
 * different one.
 */
#include "game/talk/messages/writing_desk.h"
#include "engine/files/folder.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/line_watch.h"
#include "game/talk/messages/messaging_manager.h"

static constexpr char SAVE_PATH[] = "unsent_messages.json";

void WritingDesk::ready()
{
    _load();
    service<BackendTransport>().player_changed.connect(this, &WritingDesk::_forget_player);
    service<MessagingManager>().message_received.connect(this, &WritingDesk::recognize);
    // This makes every line token taken earlier outdated, by which _send_whole() notices that the
    // connection changed during its request.
    service<GameEvents>().net_line_waiting.connect(this, [this] { _lines.end_all(); });
    // Most letters arrive before this timer saves them.
    _saving.timeout.connect(this, &WritingDesk::_save);
    if (auto* device = find_service<Device>())
        device->paused.connect(this, &WritingDesk::leave);
}

void WritingDesk::leave()
{
    // A running timer means that there are changes which aren't in the file yet, so it has to be
    // checked before it is stopped. This also runs when the device pauses the game.
    if (_saving.is_running())
        _save();
    _saving.stop();
}

void WritingDesk::_changed()
{
    constexpr double SAVING_DELAY = 0.5;
    // The owner is saved with the letters, so that _forget_player() can tell after a restart
    // whether they belong to the current player.
    _owner = service<BackendTransport>().get_user_id();
    _saving.start(SAVING_DELAY, false, Pace::REAL);
}

void WritingDesk::_forget_player()
{
    // The same player coming back keeps everything. Without an owner there is nothing to clear.
    if (_owner.empty() || _owner == service<BackendTransport>().get_user_id())
        return;
    _letters.clear();
    _conversations.clear();
    _owner.clear();
    _saving.stop();
    // Saves at once, so that the former player's letters don't remain in the file.
    _save();
}

void WritingDesk::_load()
{
    const Json saved = user_folder().read_json(SAVE_PATH).value_or(Json());
    _owner = text_in(saved, "owner");
    for (const Json& entry : list_in(saved, "letters")) {
        Letter letter;
        letter.channel_id = text_in(entry, "channel_id");
        letter.sender_id = _owner;
        letter.text = text_in(entry, "text");
        letter.created_at_ms = int_in(entry, "written_at_ms");
        letter.reference = text_in(entry, "reference");
        // A loaded letter has no send function, so _next_to() skips it until send() is called for
        // it. Marking it as failed shows that it isn't on its way.
        letter.delivery = MessageBubble::FAILED;
        _letters.push_back(std::move(letter));
    }
}

void WritingDesk::_save()
{
    Json letters = Json::array();
    for (const Letter& letter : _letters)
        letters.push_back({{"reference", letter.reference}, {"channel_id", letter.channel_id}, {"text", letter.text},
            {"written_at_ms", letter.created_at_ms}});
    user_folder().write_json(SAVE_PATH, {{"version", 1}, {"owner", _owner}, {"letters", std::move(letters)}});
}

// Letters -------------------------------------------------------------------------------------------------------------

std::vector<WritingDesk::Letter>::iterator WritingDesk::_find(const std::string& reference)
{
    return std::ranges::find(_letters, reference, &Letter::reference);
}

std::vector<ThreadMessage> WritingDesk::letters_to(const std::string& channel_id) const
{
    std::vector<ThreadMessage> found;
    // Copies only the ThreadMessage part of each letter, without its send function.
    std::ranges::copy_if(
        _letters, std::back_inserter(found), [&](const Letter& letter) { return letter.channel_id == channel_id; });
    return found;
}

ThreadMessage WritingDesk::write(const std::string& channel_id, const std::string& text)
{
    Letter letter;
    letter.channel_id = channel_id;
    letter.sender_id = service<BackendTransport>().get_user_id();
    letter.text = text;
    // Unix time, because it is saved and still has to be right after a restart; put_away() can use
    // the game's own clock, as conversations aren't saved.
    letter.created_at_ms = tree().clock().unix_milliseconds();
    letter.reference = MessagingManager::new_reference();
    letter.delivery = MessageBubble::PENDING;
    _letters.push_back(letter);
    _changed();
    return letter;
}

void WritingDesk::send(const std::string& reference, Send send)
{
    const auto letter = _find(reference);
    if (letter == _letters.end())
        return;
    letter->delivery = MessageBubble::PENDING;
    // If the channel is already busy, _deliver() returns at once, and the loop that is running
    // there finds this letter by its send function.
    letter->send = std::move(send);
    _deliver(letter->channel_id);
}

WritingDesk::Letter* WritingDesk::_next_to(const std::string& channel_id)
{
    const auto found = std::ranges::find_if(
        _letters, [&](const Letter& letter) { return letter.send && letter.channel_id == channel_id; });
    return found == _letters.end() ? nullptr : &*found;
}

Task<> WritingDesk::_deliver(std::string channel_id)
{
    // Only one loop runs for each channel, which keeps its letters in order. Different channels
    // don't wait for each other.
    if (!_busy.insert(channel_id).second)
        co_return;
    while (Letter* letter = _next_to(channel_id)) {
        // The pointer is only valid until the next co_await, as letters may be added or removed
        // meanwhile. Afterwards the letter is looked up by this copy.
        const std::string reference = letter->reference;
        // Taking the function out marks the letter as tried, so that a failed one isn't picked
        // again by this loop until send() is called anew.
        const Send send = std::exchange(letter->send, nullptr);
        const Task<SentMessage> sending = _send_whole(send, letter->text, reference);
        SentMessage answer;
        // This remains the answer if the task ends without a result.
        answer.error = "rpc_failed";
        if (co_await ended(sending))
            answer = sending.result();
        _handle_answer(reference, answer);
    }
    _busy.erase(channel_id);
}

/// Sends a letter, but waits while there is no connection. If the connection was lost or came back during the request,
/// the letter is sent again: by its reference, the back end knows whether it has it.
Task<SentMessage> WritingDesk::_send_whole(Send send, std::string text, std::string reference)
{
    for (;;) {
        // A loop, because the signal is emitted for changes in both directions and doesn't itself
        // mean that the line is back.
        while (LineWatch::is_waiting())
            co_await service<GameEvents>().net_line_waiting;
        SentMessage answer;
        answer.error = "rpc_failed";
        // Checked before each attempt, since the letter may have been thrown away or recognized
        // while this was waiting.
        if (_find(reference) == _letters.end())
            co_return answer; // deleted meanwhile
        // Has to be taken before the request starts, so that a change at any time during it is
        // noticed.
        const auto line = _lines.now();
        const Task<SentMessage> sending = send(text, reference);
        if (co_await ended(sending))
            answer = sending.result();
        // Only a failed call during which the connection changed is repeated. Any other error, or
        // a failure on a steady line, goes back to the caller.
        if (answer.error != "rpc_failed" || line.is_current())
            co_return answer;
    }
}

void WritingDesk::_handle_answer(const std::string& reference, const SentMessage& answer)
{
    const auto letter = _find(reference);
    // A letter can be recognized before its own request is answered. The second result finds no
    // letter and ends here, so that answered is emitted once.
    if (letter == _letters.end())
        return;
    letter->delivery = MessageBubble::FAILED;
    if (answer.ok)
        _letters.erase(letter);
    _changed();
    // The letter may be erased by now, so the reference passed in must not be the letter's own
    // string.
    answered.emit(reference, answer);
}

void WritingDesk::throw_away(const std::string& reference)
{
    std::erase_if(_letters, [&](const Letter& letter) { return letter.reference == reference; });
    _changed();
}

void WritingDesk::recognize(const ChannelMessage& message)
{
    // References are only compared for the player's own messages.
    if (message.sender_id != service<BackendTransport>().get_user_id())
        return;
    SentMessage sent;
    sent.ok = true;
    sent.message_id = message.message_id;
    sent.channel_id = message.channel_id;
    sent.created_at_ms = message.created_at_ms;
    sent.number = message.number;
    _handle_answer(message.reference, sent);
}

// Conversations -------------------------------------------------------------------------------------------------------

void WritingDesk::put_away(const std::string& name, Conversation conversation)
{
    // Conversations need an owner too, or _forget_player() would keep them for the next player if
    // no letter was written.
    _owner = service<BackendTransport>().get_user_id();
    conversation.left_at_ms = tree().clock().milliseconds();
    _conversations[name] = std::move(conversation);
}

std::optional<WritingDesk::Conversation> WritingDesk::take_out(const std::string& name)
{
    constexpr std::int64_t RESUME_TTL_MSEC = 15 * 60 * 1000;
    // Drops old conversations of all names, not just the requested one. The limit is 900000 ms:
    // one left exactly that long ago is still kept, one millisecond more and it is gone.
    std::erase_if(_conversations,
        [&](const auto& entry) { return tree().clock().milliseconds() - entry.second.left_at_ms > RESUME_TTL_MSEC; });
    const auto found = _conversations.extract(name);
    return found ? std::optional(std::move(found.mapped())) : std::nullopt;
}
