/*
 * Reads, writes, lists and renames files below a root folder. Methods first turn their relative
 * path into a full place with path_of; an empty result means that the path is refused. Reading
 * notes in `_unread` whether an existing file failed, and writing consults that note before it
 * replaces anything. The notes belong to the process and are keyed by full place, so copies of a
 * folder share them. The user folder is one replaceable global object, and a temporary folder
 * stands in until another is set.
 */
#include "engine/files/folder.h"
#include "engine/base/log.h"
#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <fcntl.h>
#include <mutex>
#include <set>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

/// A file descriptor that closes itself.
class Descriptor {
public:
    Descriptor() = default;
    Descriptor(const Descriptor&) = delete;
    ~Descriptor() { close(); }

    bool open(const fs::path& path, int flags, int mode = 0)
    {
        _number = ::open(path.c_str(), flags | O_CLOEXEC, mode);
        return is_open();
    }
    bool is_open() const { return _number >= 0; }
    int number() const { return _number; }
    // The number is reset whatever the result, so the destructor can't close a descriptor twice.
    // After writing, the result matters: some file systems report a failed write only here.
    bool close() { return _number < 0 || ::close(std::exchange(_number, -1)) == 0; }

private:
    int _number = -1;
};

/// The files that exist but couldn't be read at the last attempt.
class UnreadFiles {
public:
    void note(const fs::path& place, bool is_unread)
    {
        const std::lock_guard lock(_mutex);
        if (is_unread)
            _places.insert(place);
        else
            _places.erase(place);
    }
    bool has(const fs::path& place)
    {
        const std::lock_guard lock(_mutex);
        return _places.contains(place);
    }

private:
    std::mutex _mutex;
    std::set<fs::path> _places;
};

}

static UnreadFiles _unread;

static bool _write_all(int file, std::string_view content)
{
    // A write may accept only a part: if it takes 4 of 10 bytes, the next round offers the other
    // 6. EINTR means that a signal came first, so the same bytes are tried again.
    while (!content.empty()) {
        const ssize_t written = ::write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        content.remove_prefix(std::size_t(written));
    }
    return true;
}

static bool _warn(std::string_view action, std::string_view path, int error)
{
    log_warning("Folder: cannot {} \"{}\": {}", action, path, std::strerror(error));
    errno = error;
    return false;
}

/// A file is called "0.unfinished" while it is being written, or "1.unfinished" if another writer uses that name.
static constexpr char UNFINISHED[] = ".unfinished";

/// Deletes the unfinished files of games that ended while writing. More recent ones may still be in use by another
/// game.
static void _clear_leftovers(const fs::path& root)
{
    const auto past = fs::file_time_type::clock::now() - std::chrono::hours(1);
    std::error_code error;
    fs::recursive_directory_iterator entry(root, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != end(entry); entry.increment(error)) {
        std::error_code gone;
        // For a file that has just vanished, last_write_time returns the earliest possible time,
        // which would pass as old. So `gone` is checked after the call.
        if (entry->path().extension() == UNFINISHED && entry->last_write_time(gone) < past && !gone)
            fs::remove(entry->path(), gone);
    }
}

Folder::Folder(fs::path root, Access access) : _root(std::move(root)), _access(access) { }

fs::path Folder::path_of(std::string_view path) const
{
    // Normalizing comes first: "a/../b" becomes "b" and is allowed, while "a/../../b" becomes
    // "../b" and is refused for its first part. A null character is refused because system calls
    // would end the path there.
    const fs::path inner = fs::path(path).lexically_normal();
    if (inner.is_absolute() || (!inner.empty() && *inner.begin() == "..") || path.find('\0') != path.npos) {
        log_warning("Folder: invalid path \"{}\"; it must stay within the folder", path);
        return {};
    }
    return inner.empty() || inner == "." ? _root : _root / inner;
}

bool Folder::exists(std::string_view path) const
{
    std::error_code error;
    const fs::path place = path_of(path);
    // Links aren't followed, so a link without a target still counts as existing. set_aside
    // therefore doesn't take its name.
    return !place.empty() && fs::exists(fs::symlink_status(place, error));
}

std::optional<std::string> Folder::read(std::string_view path) const
{
    const fs::path place = path_of(path);
    if (place.empty())
        return {};
    Descriptor file;
    const auto fail = [&] {
        // errno must be read before another call changes it. A missing file is an ordinary case:
        // it isn't logged, and it clears an earlier note.
        const bool is_missing = errno == ENOENT;
        if (!is_missing)
            _warn("read", path, errno);
        _unread.note(place, !is_missing);
        return std::nullopt;
    };
    if (!file.open(place, O_RDONLY))
        return fail();
    std::string content;
    char block[1 << 16];
    while (const ssize_t count = ::read(file.number(), block, sizeof block)) {
        if (count > 0)
            content.append(block, std::size_t(count));
        else if (errno != EINTR)
            return fail();
    }
    _unread.note(place, false);
    return content;
}

bool Folder::is_unread(std::string_view path) const
{
    std::error_code error;
    const fs::path place = path_of(path);
    // A note can outlive its file if something else deletes it. The second test lets such a path
    // be written again.
    return _unread.has(place) && fs::symlink_status(place, error).type() != fs::file_type::not_found;
}

bool Folder::write(std::string_view path, std::string_view content) const
{
    const fs::path place = path_of(path);
    if (place.empty())
        return false;
    if (is_unread(path)) {
        log_warning("Folder: \"{}\" is not overwritten, as its content could not be read", path);
        errno = EIO;
        return false;
    }
    std::error_code error;
    fs::create_directories(place.parent_path(), error);
    if (error)
        return _warn("write", path, error.value());

    // Each writer has a temporary file of its own, even if two games write the same file.
    fs::path temporary;
    Descriptor file;
    const int mode = _access == PRIVATE ? 0600 : 0666;
    // O_EXCL makes opening fail with EEXIST if the name is taken, and the next number is tried.
    // Other errors end the search. The file lies beside its target, as a rename can't cross file
    // systems.
    for (int writer = 0; !file.is_open(); writer++) {
        temporary = place.parent_path() / fmt::format("{}{}", writer, UNFINISHED);
        if (!file.open(temporary, O_WRONLY | O_CREAT | O_EXCL, mode) && errno != EEXIST)
            return _warn("write", path, errno);
    }
    // The order matters: the content must be on the disk before the rename makes it visible, or a
    // crash could leave an incomplete file under the final name. The first failing step skips the
    // rest, so the old file stays.
    const bool is_written = _write_all(file.number(), content) && ::fsync(file.number()) == 0 && file.close()
        && ::rename(temporary.c_str(), place.c_str()) == 0;
    if (!is_written) {
        const int reason = errno;
        ::unlink(temporary.c_str());
        return _warn("write", path, reason);
    }
    _unread.note(place, false);
    return true;
}

std::optional<Json> Folder::read_json(std::string_view path) const
{
    const auto text = read(path);
    auto document = text ? parse_json(*text) : std::nullopt;
    if (text && !document)
        set_aside(path);
    return document;
}

bool Folder::write_json(std::string_view path, const Json& document) const
{
    return write(path, document.dump(1, '\t', false, Json::error_handler_t::replace) + "\n");
}

bool Folder::rename(std::string_view from, std::string_view to) const
{
    const fs::path old_place = path_of(from);
    const fs::path new_place = path_of(to);
    if (old_place.empty() || new_place.empty())
        return false;
    std::error_code error;
    fs::create_directories(new_place.parent_path(), error);
    // This call overwrites `error`, so a folder that couldn't be created shows up as a failed
    // rename. An existing file with the new name is replaced.
    fs::rename(old_place, new_place, error);
    return !error || _warn("rename", from, error.value());
}

bool Folder::remove(std::string_view path) const
{
    const fs::path place = path_of(path);
    if (place.empty() || place == path_of(""))
        return false;
    std::error_code error;
    fs::remove_all(place, error);
    return !error || _warn("delete", path, error.value());
}

void Folder::set_aside(std::string_view path) const
{
    // A rename would replace an earlier damaged copy, so a free name is sought: "a.cfg.damaged",
    // then "a.cfg.2.damaged", then "a.cfg.3.damaged".
    std::string name = std::string(path) + ".damaged";
    for (int copy = 2; exists(name); copy++)
        name = fmt::format("{}.{}.damaged", path, copy);
    log_warning("Folder: \"{}\" is damaged and renamed to \"{}\"", path, name);
    rename(path, name);
}

std::vector<Folder::Entry> Folder::list(std::string_view path, std::string_view suffix) const
{
    const fs::path place = path_of(path);
    std::vector<Entry> entries;
    std::error_code error;
    if (!place.empty())
        for (fs::directory_iterator entry(place, error), end; !error && entry != end; entry.increment(error)) {
            struct stat facts{};
            const std::string name = entry->path().filename().string();
            // lstat describes a link itself, so a link to a folder is listed like a file and needs
            // the suffix. Entries that vanished meanwhile are left out.
            if (::lstat(entry->path().c_str(), &facts) != 0)
                continue;
            const bool is_folder = S_ISDIR(facts.st_mode);
            if (is_folder || name.ends_with(suffix))
                entries.push_back({name, is_folder, facts.st_size, facts.st_mtime});
        }
    std::ranges::sort(entries, {}, &Entry::name);
    return entries;
}

// ---------------------------------------------------------------------------------------------------------------------

/// Creates an empty folder among the system's temporary ones.
static fs::path _make_temporary()
{
    std::error_code error;
    std::string pattern = (fs::temp_directory_path(error) / "ludo-XXXXXX").string();
    if (!::mkdtemp(pattern.data()))
        log_error("Folder: cannot create the temporary folder \"{}\": {}", pattern, std::strerror(errno));
    return pattern;
}

namespace {

/// The user folder of a program that opens no real one. It is deleted when the program ends.
struct TemporaryFolder {
    fs::path root = _make_temporary();
    ~TemporaryFolder()
    {
        std::error_code error;
        fs::remove_all(root, error);
    }
};

}

static std::optional<Folder> _user_folder;

// The reference stays valid, but shows the new folder after set_user_folder or FreshUserFolder has
// replaced it. A copy, such as the one in ConfigFile, keeps the old folder.
const Folder& user_folder()
{
    static std::optional<TemporaryFolder> temporary;
    if (!_user_folder)
        _user_folder = Folder(temporary.emplace().root, Folder::PRIVATE);
    return *_user_folder;
}

bool set_user_folder(fs::path root)
{
    std::error_code error;
    // An existing folder keeps its permissions, as others may use it, too.
    if (fs::create_directories(root, error))
        fs::permissions(root, fs::perms::owner_all, error);
    // The added slash makes the check fail if the path is a file. Creating files in a folder needs
    // the right to write and to enter it.
    if (!error && ::access((root / "").c_str(), W_OK | X_OK) != 0)
        error.assign(errno, std::generic_category());
    if (error)
        log_error("Folder: cannot use the user folder \"{}\": {}", root.string(), error.message());
    else
        _clear_leftovers(root);
    _user_folder = Folder(std::move(root), Folder::PRIVATE);
    return !error;
}

// Calling user_folder() ensures that there is a former folder to copy. Nested objects must end in
// reverse order, as each restores the folder that it found.
FreshUserFolder::FreshUserFolder() : _former(user_folder()), _root(_make_temporary())
{
    _user_folder = Folder(_root, Folder::PRIVATE);
}

FreshUserFolder::~FreshUserFolder()
{
    std::error_code error;
    fs::remove_all(_root, error);
    _user_folder = _former;
}
