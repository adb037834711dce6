#pragma once
#include "server/standby/copied_table.h"
#include <filesystem>
#include <map>

/// Makes a file of SQLite's hold what PostgreSQL does: all of it at first, then what has changed since.
class Follower {
public:
    explicit Follower(std::filesystem::path file) : _file(std::move(file)) { }
    ~Follower();
    Follower(const Follower&) = delete;

    /// The file holds data that did not come from there.
    static bool is_of_its_own(const std::filesystem::path& file);

    /// False when it could not, or when there is nothing yet.
    bool follow(Postgres& source);
    /// The file is whole, on disk, and free for others.
    bool finish();

private:
    bool _take_all(Postgres& source);
    bool _take_changes(Postgres& source);
    bool _open();
    void _close();

    const std::filesystem::path _file;
    sqlite3* _database = nullptr;
    std::map<std::string, std::unique_ptr<CopiedTable>> _tables;
    std::int64_t _layout = 0, _change = 0; ///< that the file holds
};
