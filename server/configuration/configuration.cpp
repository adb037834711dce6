#include "server/configuration/configuration.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"

/// Whoever has switched something off in a hurry should hear when it is still on.
static void _tell_mistakes(const Json& document)
{
    constexpr std::string_view FEATURES[] = {"quick_match", "ranked", "private_match", "events", "clubs", "shop",
        "stakes", "fortune_wheel", "voice_chat", "game_chat", "spectate"};
    for (const auto& [name, entry] : dictionary_in(document, "features").items())
        if (std::ranges::find(FEATURES, name) == std::end(FEATURES) || !entry.is_object()
            || !entry.value("enabled", Json(true)).is_boolean())
            log_warning("Configuration: features.{} : ce nom ou cette valeur ne change rien", name);
}

void Configuration::_look()
{
    constexpr char FILE_NAME[] = "configuration.json";
    constexpr double SECONDS_BETWEEN = 2;
    const std::filesystem::path& folder = _back_end.settings.folder;
    if (folder.empty())
        return;
    _next_look.set(SECONDS_BETWEEN);
    std::error_code error;
    const auto written_at = std::filesystem::last_write_time(folder / FILE_NAME, error);
    if (error) { // whoever replaces it may have taken it away for a moment
        if (std::exchange(_is_gone, true))
            _document = Json::object();
        _read_at = {};
        return;
    }
    _is_gone = false;
    if (std::exchange(_read_at, written_at) == written_at)
        return;
    auto document = parse_json(Folder(folder).read(FILE_NAME).value_or(""));
    if (document && document->is_object()) {
        _document = std::move(*document);
        _tell_mistakes(_document);
    } else
        log_warning("Configuration: {} n'est pas du JSON ; l'ancienne version reste en vigueur", FILE_NAME);
}

const std::string* Configuration::why_off(std::string_view feature)
{
    if (const auto off = _off.find(feature); off != _off.end())
        return &off->second;
    const Json& entry = dictionary_in(dictionary_in(_document, "features"), feature);
    if (bool_in(entry, "enabled", true))
        return nullptr;
    _reason = text_in(entry, "message");
    return &_reason;
}
