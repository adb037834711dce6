#include "game/prizes/ads/campaigns/video_guard.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"

void VideoGuard::_save() const
{
    user_folder().write(VIDEO_GUARD_FILE,
        to_text({{"attempt", _video_attempt_url}, {"strikes", _video_strikes}, {"quarantined", _video_quarantined}}));
}

void VideoGuard::_quarantine_video(const std::string& address, const std::string& reason)
{
    _video_quarantined.insert(address);
    _video_strikes.erase(address);
    log_warning("HouseAdManager: vidéo '{}' mise en quarantaine ({}).", address, reason);
}

std::string VideoGuard::recover()
{
    const Json document = user_folder().read_json(VIDEO_GUARD_FILE).value_or(Json());
    for (const auto& [address, count] : dictionary_in(document, "strikes").items())
        _video_strikes[address] = int32_in(dictionary_in(document, "strikes"), address);
    for (const Json& address : list_in(document, "quarantined"))
        if (address.is_string())
            _video_quarantined.insert(address);
    const std::string attempt = trimmed(text_in(document, "attempt"));
    if (attempt.empty())
        return "";
    const int strikes = ++_video_strikes[attempt];
    if (strikes >= VIDEO_QUARANTINE_STRIKES)
        _quarantine_video(attempt, filled("%d lectures de suite non terminées", strikes));
    else
        log_warning("HouseAdManager: la dernière lecture de '{}' ne s'est pas terminée proprement (essai {} sur {}).",
            attempt, strikes, VIDEO_QUARANTINE_STRIKES);
    _save();
    return is_quarantined(attempt) ? attempt : "";
}

void VideoGuard::begin(const std::string& address)
{
    _video_attempt_url = trimmed(address);
    _save();
}

std::string VideoGuard::end(bool clean)
{
    if (_video_attempt_url.empty())
        return "";
    const std::string address = std::exchange(_video_attempt_url, "");
    if (clean)
        _video_strikes.erase(address);
    else
        _quarantine_video(address, "lecture impossible");
    _save();
    return clean ? "" : address;
}
