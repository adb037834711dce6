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
        std::string key; ///< that clients must send to sign in; see `ServerSettings`
        bool is_taken = false; ///< a back end uses the folder, even if its port isn't known yet
    };

    /// False if another back end uses the folder, or if it can't be written to.
    bool is_held() const { return _file >= 0; }
    void write(const Note& note) const;
    static Note read(const std::filesystem::path& folder);

private:
    int _file; ///< -1: not locked
};
