#pragma once
#include "engine/files/folder.h"
#include <csignal>
#include <sys/resource.h>

/// A disk on which only this many bytes of a file fit.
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

/// A file of the player's that nobody can read for now, root included: a link to itself stands in its place.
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
