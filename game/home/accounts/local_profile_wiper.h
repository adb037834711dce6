#pragma once
#include <filesystem>
#include <string_view>
#include <vector>

/// Clears the player's folder of all that the game has written for him.
struct LocalProfileWiper {
    static const std::vector<std::string_view> KEEP; ///< his settings and the logs

    /// The player's own folder, now and once more when the game has ended.
    static int wipe();
    /// Leaves what is named in `keep` directly below `root`, and hidden files: they belong to the device. Links are
    /// removed, never followed. Gives how many files and folders are gone.
    static int wipe(const std::filesystem::path& root, const std::vector<std::string_view>& keep = KEEP);
};
