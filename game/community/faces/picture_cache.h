#pragma once
#include "engine/files/folder.h"
#include <functional>
#include <map>
#include <mutex>
#include <set>

/// Pictures and their references as they outlast the game, in "profile_pictures/" of the player's folder. They belong
/// to one player: the next one finds none of them.
///
/// What waits for the disk is given as work that other threads can do.
class PictureCache {
public:
    static constexpr std::size_t CACHE_MAX_FILES = 400, REFS_MAX_ENTRIES = 600;
    using Refs = std::map<std::string, std::string>; ///< user → reference

    PictureCache();
    /// Whose they are; "" while they are nobody's.
    const std::string& owner() const { return _owner; }
    /// Nothing of a former owner stays.
    void give_to(const std::string& owner);

    Refs read_refs() const;
    /// The newest of them.
    std::function<void()> save_refs(Refs refs) const;

    /// What a picture's file is called; "" when `ref` is none. `variant` is "thumb" or "full".
    static std::string name_of(std::string_view user_id, std::string_view variant, std::string_view ref);
    bool has(const std::string& name) const { return _names.contains(name); }
    /// Gives its content; "" when there is none any more.
    std::function<std::string()> read(const std::string& name) const;
    /// In the place of all others of that player and size.
    std::function<void()> write(const std::string& name, std::string content);
    std::function<void()> remove(const std::string& name);
    /// Removes the oldest when there are too many.
    std::function<void()> prune();

private:
    /// Work that comes too late finds it closed.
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
