/*
 * Keeps the last usable content of `configuration.json` in memory and tells from it whether a
 * feature is off. `_read_if_changed` sets the alarm for its own next run, compares the file's time
 * and replaces the document only with a JSON object; `why_off` looks at the overrides first and
 * then at that document.
 */
#include "server/configuration/configuration.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "server/configuration/mistakes.h"
#include <fstream>

void Configuration::_read_if_changed()
{
    constexpr char FILE_NAME[] = "configuration.json";
    constexpr double SECONDS_BETWEEN = 2;
    const std::filesystem::path& folder = _back_end.settings.folder;
    if (folder.empty())
        return;
    // Set before the returns below, so that a missing or unreadable file doesn't end the checks.
    _next_check.set(SECONDS_BETWEEN);
    std::error_code error;
    const auto written_at = std::filesystem::last_write_time(folder / FILE_NAME, error);
    if (error) { // the file may be missing for a moment while it is replaced
        // Only the second check in a row without the file empties the document.
        if (std::exchange(_is_gone, true))
            _document = Json::object();
        _read_at = {};
        return;
    }
    _is_gone = false;
    if (const bool was_unreadable = std::exchange(_is_unreadable, !std::ifstream(folder / FILE_NAME)); _is_unreadable) {
        if (!was_unreadable)
            log_warning("Configuration: cannot read {}; the user that runs this server needs permission to read it.",
                FILE_NAME);
        return; // `_read_at` stays, as the file's time doesn't change when it becomes readable
    }
    // The time is stored before parsing, so a broken file is reported once per change, not every
    // two seconds.
    if (std::exchange(_read_at, written_at) == written_at)
        return;
    const std::string text = Folder(folder).read(FILE_NAME).value_or("");
    auto document = parse_json(text);
    if (document && document->is_object()) {
        _document = std::move(*document);
        for (const std::string& mistake : mistakes_in(_document))
            log_warning("Configuration: {}: {}.", FILE_NAME, mistake);
    } else
        log_warning("Configuration: {}: {}; the previous configuration stays in use.", FILE_NAME, why_no_json(text));
}

// Null means that the feature is on, as it is without an entry. The text may change with the next
// call, so copy it to keep it.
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
