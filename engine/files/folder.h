#pragma once
#include "engine/base/json.h"
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// A folder that the game writes in. Paths are seen from it, with "/" between names, and none leads out of it.
///
/// Nothing throws: what cannot be done is logged and answers false or nothing. A file is written beside the old one and
/// then takes its place: a crash or a full disk keeps the old one, and of two threads or games that write it at a time,
/// one leaves it whole. That waits for the disk, about a millisecond: whoever saves often gathers the changes of a
/// frame.
class Folder {
public:
    enum Access { SHARED, PRIVATE }; ///< PRIVATE: only the player can read what is written

    explicit Folder(std::filesystem::path root, Access access = SHARED);

    /// Where that file stands on this device; empty when the path leads out of the folder.
    std::filesystem::path path_of(std::string_view path) const;
    bool exists(std::string_view path) const;

    // Whole files. Folders on the way are made as needed.
    std::optional<std::string> read(std::string_view path) const;
    /// When it fails, `errno` tells why; so it does for all that is written here.
    bool write(std::string_view path, std::string_view content) const;
    /// It is there, but the disk or the system did not let anyone read it when last tried. That may pass: `write` keeps
    /// it until it has been read.
    bool is_unread(std::string_view path) const;

    /// Nothing when there is none or it is unread. A damaged one is set aside, not taken for empty.
    std::optional<Json> read_json(std::string_view path) const;
    bool write_json(std::string_view path, const Json& document) const;

    // Files and folders alike
    bool rename(std::string_view from, std::string_view to) const;
    /// Deletes it with all that it holds; true when nothing is left there.
    bool remove(std::string_view path) const;
    /// Keeps a damaged file under a name of its own, "settings.cfg.damaged", so that a new one can be written.
    void set_aside(std::string_view path) const;

    struct Entry {
        std::string name;
        bool is_folder = false;
        std::int64_t size = 0;
        std::int64_t modified = 0; ///< Unix time in seconds
    };
    /// What stands directly in a folder, sorted by name; of the files only those that end in `suffix`.
    std::vector<Entry> list(std::string_view path = "", std::string_view suffix = "") const;

private:
    std::filesystem::path _root;
    Access _access;
};

/// The player's own folder: settings, saved games, tokens.
///
/// Until the game opens the real one, it is an empty one that vanishes with the program: tests and tools never touch a
/// player's files.
const Folder& user_folder();
/// Makes the folder if there is none. False, and a word in the log, when nothing can be written there.
bool set_user_folder(std::filesystem::path root);

/// An empty player's folder, as long as this lives; then the former one is back.
class FreshUserFolder {
public:
    FreshUserFolder();
    ~FreshUserFolder();
    FreshUserFolder(const FreshUserFolder&) = delete;

private:
    Folder _former;
    std::filesystem::path _root;
};
