#pragma once
#include "engine/files/folder.h"
#include <set>

/// A cache for the pictures and videos of campaigns, in a folder in the player's folder. Each file is named after its
/// address. There are never more than `most_files`. Other files in the player's folder aren't touched.
class HouseAdMedia {
public:
    HouseAdMedia(std::string folder, int most_files) : _folder(std::move(folder)), _most_files(most_files) { }

    /// Returns the cached file of that address, or an empty path if there is none.
    std::filesystem::path find(const std::string& address) const;
    void remove(const std::string& address) const;

    using Addresses = std::set<std::string>;
    /// Deletes all files whose address isn't in `named`, then the oldest ones while there are too many. Files in
    /// `needed` are kept. `more` is the number of files that are about to be added.
    void prune(const Addresses& named, const Addresses& needed, int more = 0) const;

    // Adding a file; only one at a time
    /// Makes room for the file. Returns the path to which it has to be written, or an empty path on failure.
    std::filesystem::path begin(const std::string& address, const Addresses& named, const Addresses& needed);
    /// Returns why the file can't be accepted, or "". Can be called from any thread.
    static std::string fault_in(const std::filesystem::path& file, const std::string& address);
    /// Moves the file to its final place or, if it isn't good, deletes it. Returns false if there is no file now.
    bool finish(bool is_good);

private:
    static std::string _name_of(const std::string& address);
    std::string _path_of(const std::string& name) const { return _folder + "/" + name; }

    std::string _folder;
    int _most_files;
    std::string _incoming; ///< the final name of the file that is being added
};
