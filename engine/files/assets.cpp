/*
 * Looks up assets in a list of folders that is built once, at the first use. The search goes
 * through them in order and the first folder with the file wins, so a nearer folder can replace
 * single files of a farther one. `list` merges the names from all of them instead.
 */
#include "engine/files/assets.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include <cstdlib>
#include <set>

namespace fs = std::filesystem;

static std::vector<Folder> _find_folders()
{
    std::error_code error;
    fs::path place = fs::read_symlink("/proc/self/exe", error).parent_path();
    if (error)
        place = fs::current_path(error);
    std::vector<Folder> found;
    if (const char* folder = std::getenv("LUDO_ASSETS")) // on phones, where the program has no folder of its own
        found.emplace_back(folder);
    // For "/usr/bin/ludo", this tries both names in "/usr/bin", then in "/usr", where it can find
    // "/usr/share/ludo/assets". It stops at "/", which has no relative path.
    for (int levels = 0; levels < 6 && place.has_relative_path(); levels++, place = place.parent_path())
        for (const char* name : {"assets", "share/ludo/assets"})
            if (fs::is_directory(place / name, error))
                found.emplace_back(place / name);
    if (found.empty())
        log_error("assets: the folder \"assets\" must be next to the program");
    return found;
}

static const std::vector<Folder>& _folders()
{
    static const std::vector<Folder> folders = _find_folders();
    return folders;
}

static fs::path _find(std::string_view path)
{
    for (const Folder& folder : _folders())
        if (folder.exists(path))
            return folder.path_of(path);
    return {};
}

bool assets::exists(std::string_view path)
{
    return !_find(path).empty();
}

fs::path assets::path_of(std::string_view path)
{
    fs::path found = _find(path);
    if (found.empty())
        log_warning("assets: \"{}\" is missing", path);
    return found;
}

std::optional<std::string> assets::read(std::string_view path)
{
    const fs::path found = path_of(path);
    return found.empty() ? std::nullopt : Folder(found.parent_path()).read(found.filename().string());
}

std::vector<std::string> assets::list(std::string_view folder, std::string_view suffix)
{
    // The set sorts the names and keeps one of each if several folders have the same file.
    std::set<std::string> names;
    for (const Folder& root : _folders())
        for (const auto& entry : root.list(folder, suffix))
            if (!entry.is_folder)
                names.insert(entry.name);
    return {names.begin(), names.end()};
}
