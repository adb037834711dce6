#include "server/host/folder_lock.h"
#include "engine/base/json.h"
#include <csignal>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

static std::string _name(const std::filesystem::path& folder)
{
    return folder / "open";
}

FolderLock::FolderLock(const std::filesystem::path& folder)
    : _file(::open(_name(folder).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600))
{
    // Programs that only read the note lock the file too, for a moment.
    for (int tries = 0; is_held() && ::flock(_file, LOCK_EX | LOCK_NB) != 0; tries++) {
        if (tries < 20)
            ::usleep(5000);
        else
            ::close(std::exchange(_file, -1));
    }
    if (is_held())
        write({});
}

FolderLock::~FolderLock()
{
    if (is_held())
        ::close(_file);
}

void FolderLock::write(const Note& note) const
{
    const std::string text = Json{{"port", note.port}, {"key", note.key}, {"process", ::getpid()}}.dump();
    if (::ftruncate(_file, 0) == 0 && ::pwrite(_file, text.data(), text.size(), 0) < 0)
        return; // other programs can't find this back end then
}

FolderLock::Note FolderLock::read(const std::filesystem::path& folder)
{
    const int file = ::open(_name(folder).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return {};
    std::string text(512, '\0');
    const bool has_owner = ::flock(file, LOCK_SH | LOCK_NB) != 0;
    const auto size = ::read(file, text.data(), text.size());
    ::close(file);
    text.resize(std::size_t(std::max<ssize_t>(0, size)));
    const Json note = parse_json(text).value_or(Json());
    // A new owner may not have replaced the note of the previous one yet.
    const bool is_current = ::kill(int32_in(note, "process"), 0) == 0;
    return has_owner && is_current ? Note{int32_in(note, "port"), text_in(note, "key"), true}
                                   : Note{.is_taken = has_owner};
}
