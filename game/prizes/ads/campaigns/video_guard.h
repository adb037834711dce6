#pragma once
#include <map>
#include <set>
#include <string>

/// Excludes videos that crash the game. The video that is playing is noted on disk. If the game ends twice in a row
/// during the same video, or if a video fails once, it isn't shown again.
class VideoGuard {
public:
    static constexpr std::string_view FILE = "house_ads_video_guard.json";
    static constexpr int QUARANTINE_STRIKES = 2;

    /// Reads the file. If the game last ended during a video that is excluded now, returns its address, otherwise "".
    std::string recover();
    void begin(const std::string& address);
    /// Returns the video's address if it has failed and is excluded now, otherwise "".
    std::string end(bool clean);
    bool is_quarantined(const std::string& address) const { return _quarantined.contains(address); }

private:
    void _save() const;
    void _quarantine(const std::string& address, const std::string& reason);

    std::string _attempt;
    std::map<std::string, int> _strikes; ///< how often in a row the game ended during the video
    std::set<std::string> _quarantined;
};
