#include "game/home/accounts/local_profile_wiper.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include <algorithm>

namespace fs = std::filesystem;

const std::vector<std::string_view> LocalProfileWiper::KEEP = {"settings.cfg", "logs"};
const std::vector<std::string_view> LocalProfileWiper::KEEP_AT_SIGN_OUT = {"settings.cfg", "logs", "saves"};

/// Leaves out hidden files, which belong to the device and not to the player.
static std::vector<fs::path> _entries_of(const fs::path& folder)
{
    std::vector<fs::path> entries;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (!entry->path().filename().native().starts_with('.'))
            entries.push_back(entry->path());
    return entries;
}

/// Keeps folders that could not be emptied.
static int _remove(const fs::path& place)
{
    std::error_code error;
    int count = 0;
    if (fs::is_directory(fs::symlink_status(place, error)))
        for (const fs::path& entry : _entries_of(place))
            count += _remove(entry);
    return count + (fs::remove(place, error) ? 1 : 0);
}

int LocalProfileWiper::wipe(const std::vector<std::string_view>& keep)
{
    const fs::path root = user_folder().path_of("");
    Node& game = Tree::current().root();
    game.leaving.connect(&game, [root, keep] { wipe(root, keep); }); // some services write files when they end
    return wipe(root, keep);
}

int LocalProfileWiper::wipe(const fs::path& root, const std::vector<std::string_view>& keep)
{
    int count = 0;
    for (const fs::path& entry : _entries_of(root))
        if (std::ranges::find(keep, entry.filename().string()) == keep.end())
            count += _remove(entry);
    return count;
}
