#pragma once
#include "engine/files/folder.h"
#include <csignal>
#include <sys/resource.h>

/// Imitates a full disk: files can't get longer than `room` bytes.
class FullDisk {
public:
    explicit FullDisk(rlim_t room = 0)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &_former);
        const rlimit small{room, _former.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &_former); }

private:
    rlimit _former{};
};

/// Makes one of the player's files temporarily unreadable, even for root: it is replaced by a link to itself.
class UnreadableFile {
public:
    explicit UnreadableFile(std::string_view path)
        : _place(user_folder().path_of(path)),
          _kept(_place.string() + ".kept")
    {
        std::filesystem::rename(_place, _kept);
        std::filesystem::create_symlink(_place, _place);
    }
    ~UnreadableFile() { std::filesystem::rename(_kept, _place); }
    bool is_untouched() const { return std::filesystem::is_symlink(_place); }

private:
    const std::filesystem::path _place, _kept;
};
