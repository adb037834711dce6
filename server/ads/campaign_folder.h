#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

/// The campaigns that stand in a folder: a JSON file each, beside the pictures and films that they name.
struct CampaignFolder {
    std::string manifest = R"({"campaigns":[]})"; ///< as games read it
    std::map<std::string, std::filesystem::path> media; ///< by the names under which games fetch them
    std::set<std::string> names; ///< of all campaigns
    std::vector<std::string> faults; ///< what is wrong with some, most of which are left out

    static CampaignFolder read(const std::filesystem::path& folder);
    /// Another text when something in it has changed.
    static std::string state_of(const std::filesystem::path& folder);
};
