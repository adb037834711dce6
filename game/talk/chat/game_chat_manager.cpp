/*
 * Keeps the newest messages of the online match and passes chat events on as signals. GameEvents
 * delivers single messages and whole histories; both go through _add(), which drops repeats and
 * hidden senders before any listener hears of them. What the player sends goes only to
 * NetworkManager and enters the list when it comes back by the same path. The mute list and the
 * open state of the panel are kept here too, because they decide what is hidden and what counts as
 * unread.
 */
#include "game/talk/chat/game_chat_manager.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/remote_config.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

void GameChatManager::ready()
{
    auto& events = service<GameEvents>();
    events.net_game_chat_message.connect(this, &GameChatManager::_handle_message);
    events.net_game_chat_history.connect(this, &GameChatManager::_apply_history);
    events.net_game_chat_rejected.connect(
        this, [this](const std::string& reason) { send_failed.emit(map_error(reason)); });
    events.net_match_started.connect(this, [this] { _set_read_only(false); });
    // The check keeps listeners from hearing `true` again when the history has already made the
    // chat read-only.
    events.net_game_over.connect(this, [this] {
        if (!_is_read_only)
            _set_read_only(true);
    });
    _network().player_changed.connect(this, &GameChatManager::_reset);
}

bool GameChatManager::is_available() const
{
    const auto& setup = service<GameSetup>();
    return setup.mode == GameSetup::ONLINE && !setup.spectating && _network().is_connected_to_match()
        && service<RemoteConfig>().is_enabled("game_chat");
}

// ---------------------------------------------------------------------------------------------------------------------
// Messages

static GameChatMessage _message_in(const Json& content)
{
    // A missing seat becomes -1, which makes the panel look for the sender among the seated
    // players.
    return {.message_id = text_in(content, "messageId"),
        .sender_id = text_in(content, "senderId"),
        .display_name = text_in(content, "displayName"),
        .seat = int32_in(content, "seat", -1),
        .kind = text_in(content, "kind"),
        .id = text_in(content, "id"),
        .text = text_in(content, "text"),
        .created_at_ms = int_in(content, "createdAtMs")};
}

bool GameChatManager::_add(const GameChatMessage& message)
{
    // The id is recorded before the sender is checked, so a hidden message counts as seen too. Ids
    // stay in `_seen` when `_messages` drops its oldest entry, so a late repeat of that message
    // isn't added as the newest.
    if (message.message_id.empty() || !_seen.insert(message.message_id).second)
        return false;
    const std::string& sender = message.sender_id;
    const bool is_others = !sender.empty() && sender != _network().get_user_id();
    if (is_others && (is_muted(sender) || service<SocialManager>().is_blocked(sender)))
        return false;
    _messages.push_back(message);
    // One message is added per call, so removing one is enough: the 61st pushes out the first and
    // 60 remain.
    if (_messages.size() > HISTORY_MAX)
        _messages.erase(_messages.begin());
    return true;
}

void GameChatManager::_handle_message(const Json& content)
{
    const GameChatMessage message = _message_in(content);
    if (!_add(message))
        return;
    if (!_is_panel_open && message.sender_id != _network().get_user_id())
        _set_unread(_unread + 1);
    message_received.emit(message);
    if (message.kind == "emote")
        emote_received.emit(message.seat, message.id);
}

/// Received at the start of each match, and when the player returns to it. Players who were muted in that match stay
/// muted.
void GameChatManager::_apply_history(const Json& messages, bool is_read_only)
{
    const std::string former_match = std::exchange(_match_id, _network().coming_match_id());
    // Must come before the loop, because _add() leaves out muted senders.
    if (_match_id != former_match)
        _muted.clear();
    _messages.clear();
    // Without this, messages received before the player returned would be taken for repeats and
    // left out.
    _seen.clear();
    for (const Json& content : messages)
        if (content.is_object())
            _add(_message_in(content));
    mark_read();
    _is_read_only = is_read_only;
    history_reset.emit();
    read_only_changed.emit(is_read_only);
}

void GameChatManager::_set_unread(int count)
{
    _unread = count;
    unread_changed.emit(count);
}

void GameChatManager::mark_read()
{
    if (_unread != 0)
        _set_unread(0);
}

void GameChatManager::_set_read_only(bool read_only)
{
    _is_read_only = read_only;
    read_only_changed.emit(read_only);
}

void GameChatManager::_reset()
{
    // All fields are set before the first signal, so no listener sees a chat that is only partly
    // reset.
    _messages.clear();
    _seen.clear();
    _muted.clear();
    _unread = 0;
    _is_read_only = _is_panel_open = false;
    history_reset.emit();
    unread_changed.emit(0);
    read_only_changed.emit(false);
    panel_visibility_changed.emit(false);
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions of the player

void GameChatManager::send_text(const std::string& text)
{
    _network().send_game_chat_text(text);
}

void GameChatManager::send_quick(const std::string& id)
{
    _network().send_game_chat_quick(id);
}

void GameChatManager::send_emote(const std::string& id)
{
    _network().send_game_chat_emote(id);
}

std::string GameChatManager::map_error(const std::string& code)
{
    static constexpr std::pair<std::string_view, const char*> TEXTS[] = {
        {"chat_rate_limited", "Tu écris trop vite — attends un instant."},
        {"chat_muted", "Tu ne peux pas écrire : ton compte est réduit au silence."},
        {"chat_suspended", "Tu ne peux pas écrire : ton compte est suspendu."},
        {"chat_read_only", "La partie est terminée — le chat est en lecture seule."},
        {"chat_not_participant", "Tu ne fais pas partie de cette partie."},
        {"chat_invalid_text", "Message vide ou trop long."},
        {"chat_unknown_id", "Ce message rapide n'existe plus."},
    };
    // This text comes from the remote configuration. A code that is in neither place gets the
    // general text below.
    if (code == "chat_disabled")
        return service<RemoteConfig>().disabled_message("game_chat");
    const auto* found = std::ranges::find(TEXTS, code, &std::pair<std::string_view, const char*>::first);
    return tr(found == std::end(TEXTS) ? "Message non envoyé." : found->second);
}

void GameChatManager::mute_player(const std::string& user_id)
{
    if (user_id.empty())
        return;
    _muted.insert(user_id);
    // The caller must pass a string of its own, not a `sender_id` inside `_messages`, because
    // erase_if moves those elements while it compares.
    std::erase_if(_messages, [&](const GameChatMessage& message) { return message.sender_id == user_id; });
    history_reset.emit();
}

void GameChatManager::unmute_player(const std::string& user_id)
{
    // The messages that muting removed don't come back here; only messages added from now on can
    // appear.
    _muted.erase(user_id);
}

void GameChatManager::set_panel_open(bool open)
{
    // Repeated calls emit nothing, so the panel's leave() can ask for closing even if it is
    // already closed.
    if (std::exchange(_is_panel_open, open) == open)
        return;
    if (open)
        mark_read();
    panel_visibility_changed.emit(open);
}
