#pragma once
#include <map>
#include <set>
#include <string>

/// Remembers on disk which film plays, so that one that ends the game is not shown for ever: after two runs that ended
/// while it played, or one failure, nobody sees it again.
class VideoGuard {
public:
    static constexpr std::string_view FILE = "house_ads_video_guard.json";
    static constexpr int QUARANTINE_STRIKES = 2;

    /// Reads the file. Gives the film that played when the last run ended, if it is to be shown no more.
    std::string recover();
    void begin(const std::string& address);
    /// Gives the film when it has failed and is to be shown no more.
    std::string end(bool clean);
    bool is_quarantined(const std::string& address) const { return _quarantined.contains(address); }

private:
    void _save() const;
    void _quarantine(const std::string& address, const std::string& reason);

    std::string _attempt;
    std::map<std::string, int> _strikes; ///< in a row
    std::set<std::string> _quarantined;
};
