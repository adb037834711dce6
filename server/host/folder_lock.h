#pragma once
#include <filesystem>

/// Keeps a folder for one back end at a time, in whatever program, and tells others who may read it how to reach that
/// one.
class FolderLock {
public:
    explicit FolderLock(const std::filesystem::path& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

    struct Note {
        int port = 0; ///< 0: nobody has the folder, or he has not opened yet
        std::string key;
        bool is_taken = false;
    };

    bool is_held() const { return _file >= 0; }
    void leave(const Note& note) const;
    static Note read(const std::filesystem::path& folder);

private:
    int _file;
};
