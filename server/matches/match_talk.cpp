/*
 * Checks what a player wants to say in a match, builds the message and keeps the latest ones in
 * memory. `say` sends nothing itself but returns the message to its caller. `history` and
 * `text_of` read the same queue, so a message that has dropped out of it is gone for both.
 */
#include "server/matches/match_talk.h"
#include "engine/base/text.h"
#include "game/shared/identity/game_chat_catalog.h"
#include "server/accounts/block_list.h"
#include "server/accounts/silences.h"

/// Returns why the text is refused, as a code, or "". Adds what was said to `message`.
static std::string_view _read(const Json& wish, Json& message)
{
    const std::string kind = text_in(wish, "kind"), id = text_in(wish, "id");
    if (kind == "text") {
        Given given(wish);
        std::string text;
        given.text("text", text, 1, MatchTalk::LONGEST_TEXT);
        // A text of nothing but spaces has a valid length, so it is refused only after trimming.
        message["text"] = text = trimmed(text);
        return given.refusal().empty() && !text.empty() ? "" : "chat_invalid_text";
    }
    const auto* phrase = GameChatCatalog::find(id);
    // Kinds other than "quick" and "emote" are refused here too. Below this check, a "quick"
    // message has a phrase whose label can be read.
    if (kind == "quick" ? !phrase : kind != "emote" || !GameChatCatalog::has_emote(id))
        return "chat_unknown_id";
    message["id"] = id;
    message["text"] = kind == "quick" ? phrase->label : "";
    return "";
}

MatchTalk::Said MatchTalk::say(const KnownPlayer& player, int seat, const Json& wish)
{
    auto* switches = _back_end.find<FeatureSwitches>();
    if (switches && switches->why_off("game_chat"))
        return {"chat_disabled"};
    if (const std::string silence = Silences::why(_back_end, player.id); !silence.empty())
        return {"chat_" + silence};
    Json message{{"senderId", player.id}, {"displayName", player.display_name}, {"seat", seat},
        {"kind", text_in(wish, "kind")}, {"createdAtMs", _back_end.clock.unix_milliseconds()}};
    if (const std::string_view refusal = _read(wish, message); !refusal.empty())
        return {std::string(refusal)};
    // This comes after the other checks, so that a refused message doesn't use up the player's
    // allowance.
    if (!_allowances.take(player.id, _back_end.clock.milliseconds()))
        return {"chat_rate_limited"};
    // The count goes on when old messages are dropped, so an id is not used again in this chat.
    message["messageId"] = std::to_string(++_count);
    _messages.push_back(message);
    if (_messages.size() > MOST_MESSAGES)
        _messages.pop_front();
    return {"", std::move(message)};
}

bool MatchTalk::is_heard(const std::string& sender_id, const std::string& reader_id) const
{
    const auto* blocks = _back_end.find<BlockList>();
    return !blocks || !blocks->is_blocked(reader_id, sender_id);
}

Json MatchTalk::history(const std::string& reader_id) const
{
    Json messages = Json::array();
    for (const Json& message : _messages)
        if (is_heard(text_in(message, "senderId"), reader_id))
            messages.push_back(message);
    return {{"messages", std::move(messages)}, {"readOnly", false}};
}

std::optional<std::string> MatchTalk::text_of(const std::string& sender_id, const std::string& message_id) const
{
    // Both ids must fit, so nobody is credited with the words of another player. An emote was
    // stored with an empty text, so its id is returned instead.
    for (const Json& message : _messages)
        if (text_in(message, "messageId") == message_id && text_in(message, "senderId") == sender_id)
            return text_in(message, "text") + (text_in(message, "kind") == "emote" ? text_in(message, "id") : "");
    return {};
}
