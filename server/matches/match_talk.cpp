#include "server/matches/match_talk.h"
#include "engine/base/text.h"
#include "game/rules/game_chat_catalog.h"

/// The reason why not, in one word; the message gets what was said.
static std::string_view _read(const Json& wish, Json& message)
{
    const std::string kind = text_in(wish, "kind"), id = text_in(wish, "id");
    if (kind == "text") {
        Given given(wish);
        std::string text;
        given.text("text", text, 1, MatchTalk::LONGEST_TEXT);
        message["text"] = text = trimmed(text);
        return given.refusal().empty() && !text.empty() ? "" : "chat_invalid_text";
    }
    const auto* phrase = GameChatCatalog::find(id);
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
    Json message{{"senderId", player.id}, {"displayName", player.display_name}, {"seat", seat},
        {"kind", text_in(wish, "kind")}, {"createdAtMs", _back_end.clock.unix_milliseconds()}};
    if (const std::string_view refusal = _read(wish, message); !refusal.empty())
        return {refusal};
    if (!_allowances.take(player.id, _back_end.clock.milliseconds()))
        return {"chat_rate_limited"};
    message["messageId"] = std::to_string(++_count);
    _messages.push_back(message);
    if (_messages.size() > MOST_MESSAGES)
        _messages.pop_front();
    return {"", std::move(message)};
}

Json MatchTalk::history() const
{
    return {{"messages", Json(_messages)}, {"readOnly", false}};
}
