#pragma once
#include "engine/files/folder.h"
#include <set>

/// The pictures and films of campaigns that stand in the player's folder, each under a name made from its address.
/// There are never more of them than it was made for, and nothing else is touched.
class HouseAdMedia {
public:
    HouseAdMedia(std::string folder, int most_files) : _folder(std::move(folder)), _most_files(most_files) { }

    /// Where that address's file stands on this device; empty when it is not there.
    std::filesystem::path find(const std::string& address) const;
    void remove(const std::string& address) const;

    using Addresses = std::set<std::string>;
    /// Deletes whatever belongs to none of the addresses of `named`, and then the oldest while there are too many.
    /// Those of `needed` stay.
    void tidy(const Addresses& named, const Addresses& needed) const { _tidy(named, needed, 0); }

    // One file comes in at a time
    /// Makes room; gives the place where it is to be written, nothing when there can be none.
    std::filesystem::path begin(const std::string& address, const Addresses& named, const Addresses& needed);
    /// Why it is not taken; "" when it may be. On any thread.
    static std::string fault_in(const std::filesystem::path& file, const std::string& address);
    /// From now on it stands at its place, or is gone.
    bool finish(bool is_good);

private:
    static std::string _name_of(const std::string& address);
    std::string _path_of(const std::string& name) const { return _folder + "/" + name; }
    void _tidy(const Addresses& named, const Addresses& needed, int more) const;

    std::string _folder;
    int _most_files;
    std::string _incoming; ///< the name that it will have
};
