/*
 * Detects crashes by what they leave behind. `begin` writes the video's address to disk and `end`
 * clears it, so an address still there at the next start belongs to a video that never ended. Call
 * `recover` before the first `begin`, which would otherwise overwrite the saved strikes and
 * exclusions with empty ones.
 */
#include "game/prizes/ads/campaigns/video_guard.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"

void VideoGuard::_save() const
{
    user_folder().write(FILE, to_text({{"attempt", _attempt}, {"strikes", _strikes}, {"quarantined", _quarantined}}));
}

void VideoGuard::_quarantine(const std::string& address, const std::string& reason)
{
    _quarantined.insert(address);
    _strikes.erase(address);
    log_warning("HouseAdManager: vidéo '{}' mise en quarantaine ({}).", address, reason);
}

std::string VideoGuard::recover()
{
    const Json document = user_folder().read_json(FILE).value_or(Json());
    for (const auto& [address, count] : dictionary_in(document, "strikes").items())
        _strikes[address] = int32_in(dictionary_in(document, "strikes"), address);
    for (const Json& address : list_in(document, "quarantined"))
        if (address.is_string())
            _quarantined.insert(address);
    const std::string attempt = trimmed(text_in(document, "attempt"));
    if (attempt.empty())
        return "";
    // The first unfinished run gives 1 and only a warning; a second one without a clean end in
    // between gives 2, and the video is excluded.
    const int strikes = ++_strikes[attempt];
    if (strikes >= QUARANTINE_STRIKES)
        _quarantine(attempt, filled("%d lectures de suite non terminées", strikes));
    else
        log_warning("HouseAdManager: la dernière lecture de '{}' ne s'est pas terminée proprement (essai {} sur {}).",
            attempt, strikes, QUARANTINE_STRIKES);
    // `_attempt` is still empty here, so this also clears the address on disk. Without it, the
    // same crash would be counted again at the next start.
    _save();
    return is_quarantined(attempt) ? attempt : "";
}

void VideoGuard::begin(const std::string& address)
{
    _attempt = trimmed(address);
    _save();
}

std::string VideoGuard::end(bool clean)
{
    if (_attempt.empty())
        return "";
    const std::string address = std::exchange(_attempt, "");
    // A clean end wipes the strikes, so that only crashes in a row add up. A failure excludes the
    // video at once.
    if (clean)
        _strikes.erase(address);
    else
        _quarantine(address, "lecture impossible");
    _save();
    return clean ? "" : address;
}
