#pragma once
#include "engine/files/folder.h"
#include <functional>
#include <map>
#include <mutex>
#include <set>

/// Keeps pictures and their references on disk, in "profile_pictures/" in the player's folder. They belong to one
/// player; everything is deleted when another one signs in.
///
/// Functions that have to wait for the disk return this work as a function, which can run on another thread.
class PictureCache {
public:
    static constexpr std::size_t CACHE_MAX_FILES = 400, REFS_MAX_ENTRIES = 600;
    using Refs = std::map<std::string, std::string>; ///< user → reference

    PictureCache();
    /// Returns the player to whom the pictures belong, or "".
    const std::string& owner() const { return _owner; }
    /// Deletes everything that belongs to a previous owner.
    void give_to(const std::string& owner);

    Refs read_refs() const;
    /// Saves the newest references, at most `REFS_MAX_ENTRIES`.
    std::function<void()> save_refs(Refs refs) const;

    /// Returns the name of a picture's file, or "" if `ref` is invalid. `variant` is "thumb" or "full".
    static std::string name_of(std::string_view user_id, std::string_view variant, std::string_view ref);
    bool has(const std::string& name) const { return _names.contains(name); }
    /// The work returns the file's content, or "" if it no longer exists.
    std::function<std::string()> read(const std::string& name) const;
    /// Replaces the cached pictures of the same player and size.
    std::function<void()> write(const std::string& name, std::string content);
    std::function<void()> remove(const std::string& name);
    /// Removes the oldest pictures if there are too many.
    std::function<void()> prune();

private:
    /// The folder of one owner. Once it is closed, work that comes too late has no effect.
    struct Place {
        const Folder folder;
        std::mutex mutex;
        bool is_closed = false;
    };
    std::function<void()> _change(std::function<void(const Folder& folder)> work) const;

    std::shared_ptr<Place> _place;
    std::string _owner;
    std::set<std::string> _names;
};
