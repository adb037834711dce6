#pragma once
#include <filesystem>
#include <string_view>
#include <vector>

/// Deletes the files that the game has written to the player's folder.
struct LocalProfileWiper {
    static const std::vector<std::string_view> KEEP; ///< the settings and the logs
    /// Also the saved matches: they exist only on this device, whoever is signed in.
    static const std::vector<std::string_view> KEEP_AT_SIGN_OUT;

    /// Wipes the player's folder now, and once more when the game ends.
    static int wipe(const std::vector<std::string_view>& keep = KEEP);
    /// Keeps the entries of `root` that are named in `keep`, and hidden files, which belong to the device. Links are
    /// deleted, never followed. Returns the number of deleted files and folders.
    static int wipe(const std::filesystem::path& root, const std::vector<std::string_view>& keep = KEEP);
};
