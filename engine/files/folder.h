#pragma once
#include "engine/base/json.h"
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A folder in which the game writes. Paths are relative to it, with "/" between names, and can't lead out of it.
///
/// Nothing throws: a failure is logged and returns false or nullopt. A new file is written next to the old one and then
/// replaces it. So a crash or a full disk leaves the old file intact, and if two threads or games write the same file,
/// it ends up as one of their versions. Writing waits for the disk, about a millisecond: code that saves often should
/// collect the changes of a frame.
class Folder {
public:
    enum Access { SHARED, PRIVATE }; ///< PRIVATE: only the player can read the files

    explicit Folder(std::filesystem::path root, Access access = SHARED);

    /// Returns the file's path on this device, or an empty path if `path` leads out of the folder.
    std::filesystem::path path_of(std::string_view path) const;
    bool exists(std::string_view path) const;

    // Whole files. Missing folders are created.
    std::optional<std::string> read(std::string_view path) const;
    /// On failure, `errno` holds the reason. This is true for all functions here that change files.
    bool write(std::string_view path, std::string_view content) const;
    /// True if the file exists, but the disk or the system prevented the last attempt to read it. This may be
    /// temporary, so `write` doesn't replace such a file until it has been read.
    bool is_unread(std::string_view path) const;

    /// Returns nullopt if the file is missing, unread or damaged. A damaged file is set aside, not treated as empty.
    std::optional<Json> read_json(std::string_view path) const;
    bool write_json(std::string_view path, const Json& document) const;

    // Files and folders
    bool rename(std::string_view from, std::string_view to) const;
    /// Deletes a file, or a folder with all of its content. Returns true if nothing is left, even if nothing was there.
    bool remove(std::string_view path) const;
    /// Renames a damaged file to, for example, "settings.cfg.damaged", so that a new one can be written.
    void set_aside(std::string_view path) const;

    struct Entry {
        std::string name;
        bool is_folder = false;
        std::int64_t size = 0;
        std::int64_t modified = 0; ///< Unix time in seconds
    };
    /// Returns the files and folders directly in a folder, sorted by name. Files are only included if they end in
    /// `suffix`.
    std::vector<Entry> list(std::string_view path = "", std::string_view suffix = "") const;

private:
    std::filesystem::path _root;
    Access _access;
};

/// The player's folder: settings, saved games, tokens.
///
/// Until the game opens the real one, this is an empty folder that is deleted when the program ends. So tests and tools
/// never touch a player's files.
const Folder& user_folder();
/// Creates the folder if it doesn't exist. Logs an error and returns false if it isn't writable.
bool set_user_folder(std::filesystem::path root);

/// Provides an empty user folder as long as this object lives, then restores the former one.
class FreshUserFolder {
public:
    FreshUserFolder();
    ~FreshUserFolder();
    FreshUserFolder(const FreshUserFolder&) = delete;

private:
    Folder _former;
    std::filesystem::path _root;
};
