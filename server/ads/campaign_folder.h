#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

/// The campaigns in a folder: a JSON file for each, beside the pictures and films that they name.
struct CampaignFolder {
    std::string manifest = R"({"campaigns":[]})"; ///< for games
    std::map<std::string, std::filesystem::path> media; ///< by the names under which games fetch them
    std::set<std::string> names; ///< of all campaigns
    std::vector<std::string> faults; ///< campaigns with a fault are usually left out

    static CampaignFolder read(const std::filesystem::path& folder);
    /// Returns a text that changes whenever something in the folder changes.
    static std::string state_of(const std::filesystem::path& folder);
};
