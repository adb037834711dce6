#include "server/voice/voice_signals.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "server/accounts/silences.h"

/// The servers that the operator has named in `voice.json`: an object whose "iceServers" has the same form as for
/// browsers.
Json VoiceSignals::_servers()
{
    const std::filesystem::path& folder = _back_end.settings.folder;
    const std::string text = folder.empty() ? "" : Folder(folder).read("voice.json").value_or("");
    const auto document = parse_json(text);
    const bool is_wrong = !text.empty() && (!document || list_in(*document, "iceServers").empty());
    if (is_wrong && std::exchange(_logged_text, text) != text)
        log_warning("VoiceSignals: voice.json is ignored, as it contains no list \"iceServers\" or is not valid JSON; "
                    "server/voice/calls.md shows an example.");
    return document ? list_in(*document, "iceServers") : Json::array();
}

/// Only the back end itself sends "cfg": otherwise a player could lead the others' devices to their own servers.
std::optional<std::string> VoiceSignals::take(
    MatchAudience& audience, const MatchFacts& match, const std::string& user_id, MatchOp op, const Json& data)
{
    if (op != MatchOp::INTENT_VOICE_SIGNAL)
        return {};
    const auto is_here = [&](const std::string& id) {
        return std::ranges::any_of(
            match.players, [&](const auto& player) { return player.user_id == id && !player.is_computer; });
    };
    // Without a connection, nobody hears a player whom the operator has silenced.
    const auto may_speak = [&](const std::string& id) { return Silences::why(_back_end, id).empty(); };
    const std::string kind = text_in(data, "k"), to = text_in(data, "to");
    if (!is_here(user_id) || !_allowances.take(user_id, _back_end.clock.milliseconds()))
        return ""; // the client tries again by itself
    if (kind == "cfg") {
        if (const Json servers = _servers(); to.empty() && !servers.empty())
            audience.tell(user_id, MatchOp::VOICE_SIGNAL, {{"k", kind}, {"d", {{"iceServers", servers}}}});
    } else if (to != user_id && is_here(to) && may_speak(user_id) && may_speak(to))
        audience.tell(to, MatchOp::VOICE_SIGNAL, {{"from", user_id}, {"k", kind}, {"d", dictionary_in(data, "d")}});
    return "";
}
