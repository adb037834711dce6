#pragma once
#include "server/base/database.h"
#include "server/standby/copied_table.h"
#include <filesystem>
#include <map>

/// Makes a file of SQLite's hold what PostgreSQL does: all of it at first, then what has changed since.
///
/// The file remembers up to which moment it does, and a later server goes on from there, also with the file of one that
/// has decided. PostgreSQL marks each change by a text that is never used again, so that no file of another past, as
/// before a restored backup, is taken for its own.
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
    const Database::Moment& moment() const { return _moment; } ///< that the file holds

private:
    bool _take_all(Postgres& source, const Database::Moment& present);
    bool _take_changes(Postgres& source, const Database::Moment& present);
    bool _note(const Database::Moment& present);
    void _open_former();
    bool _open();
    void _close();

    const std::filesystem::path _file;
    sqlite3* _database = nullptr;
    std::map<std::string, std::unique_ptr<CopiedTable>> _tables;
    Database::Moment _moment;
};
