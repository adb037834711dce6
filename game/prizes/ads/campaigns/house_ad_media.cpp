/*
 * Keeps no index of the cache: a file's name is computed from its address, so finding, removing
 * and pruning all work from the address alone. A new file takes three steps. `begin` makes room
 * and returns a path ending in `.part`, the caller writes there and checks the result with
 * `fault_in`, and `finish` renames or deletes it. `_incoming` links the first step to the last and
 * keeps `prune` from deleting the incomplete file in between.
 */
#include "game/prizes/ads/campaigns/house_ad_media.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/shared/campaigns/house_ad_video_file.h"
#include <algorithm>

static constexpr char PART[] = ".part"; ///< for incomplete files

static std::string _extension_of(const std::string& address)
{
    // The extension is looked for anywhere in the address, as a query may follow it: "a.JPEG?v=2"
    // gives "jpg".
    const std::string lower_address = lower(address);
    for (const std::string extension : {"png", "jpg", "jpeg", "webp", "ogv"})
        if (lower_address.find("." + extension) != lower_address.npos)
            return extension == "jpeg" ? "jpg" : extension;
    return "img";
}

std::string HouseAdMedia::_name_of(const std::string& address)
{
    constexpr std::size_t LENGTH = 16;
    // Trimmed first, so that addresses that differ only in the spaces around them share one file.
    const std::string trimmed_address = trimmed(address);
    return HouseAdVideoFile::hash_of(trimmed_address).substr(0, LENGTH) + "." + _extension_of(trimmed_address);
}

std::filesystem::path HouseAdMedia::find(const std::string& address) const
{
    const std::string path = _path_of(_name_of(address));
    return user_folder().exists(path) ? user_folder().path_of(path) : std::filesystem::path();
}

void HouseAdMedia::remove(const std::string& address) const
{
    user_folder().remove(_path_of(_name_of(address)));
}

void HouseAdMedia::prune(const Addresses& named, const Addresses& needed, int more) const
{
    const auto names_of = [this](const Addresses& addresses) {
        std::set<std::string> names;
        // Added to both sets, so an incomplete file is neither deleted as unknown nor as one of
        // the oldest.
        if (!_incoming.empty())
            names.insert(_incoming + PART);
        for (const std::string& address : addresses)
            names.insert(_name_of(address));
        return names;
    };
    const auto named_files = names_of(named), needed_files = names_of(needed);
    std::vector<Folder::Entry> files;
    for (Folder::Entry& file : user_folder().list(_folder))
        if (named_files.contains(file.name))
            files.push_back(std::move(file));
        else if (!file.is_folder)
            user_folder().remove(_path_of(file.name));
    // Oldest first; the name settles ties, so that the order is the same on each run.
    std::ranges::sort(files, {}, [](const Folder::Entry& file) { return std::pair(file.modified, file.name); });
    // With a limit of 10, 10 files and one more to come, the surplus is 1. Needed files are passed
    // over without lowering it, so the next oldest goes instead.
    int surplus = int(files.size()) + more - _most_files;
    for (const Folder::Entry& file : files)
        if (surplus > 0 && !needed_files.contains(file.name)) {
            user_folder().remove(_path_of(file.name));
            surplus--;
        }
}

// ---------------------------------------------------------------------------------------------------------------------
// Adding a file

std::filesystem::path HouseAdMedia::begin(const std::string& address, const Addresses& named, const Addresses& needed)
{
    // Must come before `_incoming` is set, as the new file is already counted by the 1.
    prune(named, needed, 1);
    _incoming = _name_of(address);
    const std::filesystem::path place = user_folder().path_of(_path_of(_incoming + PART));
    std::error_code error;
    std::filesystem::create_directories(place.parent_path(), error);
    if (error) {
        log_warning("HouseAdManager: dossier de cache média '{}' impossible à créer.", _folder);
        // Otherwise later calls of `prune` would go on protecting a file that never arrives.
        _incoming.clear();
    }
    return error ? std::filesystem::path() : place;
}

static bool _looks_like_image(std::string_view head)
{
    constexpr std::size_t LEAST_BYTES = 12;
    // The length is tested first, as the WebP mark is in bytes 8 to 11, behind "RIFF" and a
    // four-byte size.
    return head.size() >= LEAST_BYTES
        && (head.starts_with("\x89PNG") || head.starts_with("\xFF\xD8\xFF")
            || (head.starts_with("RIFF") && head.substr(8, 4) == "WEBP"));
}

std::string HouseAdMedia::fault_in(const std::filesystem::path& file, const std::string& address)
{
    const std::string head = HouseAdVideoFile::read_head(file);
    if (!HouseAdVideoFile::is_video_url(address))
        return _looks_like_image(head) ? "" : "ce n'est pas une image PNG/JPEG/WebP";
    if (!HouseAdVideoFile::looks_like_ogg_theora(head))
        return "ce n'est pas un Ogg Theora";
    // Comes last because it concerns the whole file, while the tests above need only its first
    // bytes.
    const bool is_whole = HouseAdVideoFile::file_matches_hash(file, HouseAdVideoFile::pinned_hash_of_url(address));
    return is_whole ? "" : "empreinte différente : fichier tronqué ou corrompu";
}

bool HouseAdMedia::finish(bool is_good)
{
    // Cleared whatever the outcome, so that the next file can begin.
    const std::string path = _path_of(std::exchange(_incoming, ""));
    if (is_good && user_folder().rename(path + PART, path))
        return true;
    // Also reached if the renaming failed, so no incomplete file is left behind.
    user_folder().remove(path + PART);
    return false;
}
