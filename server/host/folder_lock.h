#pragma once
#include <filesystem>

/// Locks a folder for one back end at a time, in whatever program it runs. Its note tells other programs that may read
/// the folder how to reach that back end.
class FolderLock {
public:
    explicit FolderLock(const std::filesystem::path& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

    struct Note {
        int port = 0; ///< 0: no back end uses the folder, or it hasn't opened its port yet
        std::string key;
        bool is_taken = false;
    };

    bool is_held() const { return _file >= 0; }
    void write(const Note& note) const;
    static Note read(const std::filesystem::path& folder);

private:
    int _file;
};
