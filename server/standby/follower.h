#pragma once
#include "server/base/database.h"
#include "server/standby/copied_table.h"
#include <filesystem>
#include <map>

/// Keeps an SQLite file up to date with PostgreSQL: copies everything at first, then what has changed since.
///
/// The file stores up to which change it is up to date. A later server goes on from there, even if the file was that of
/// a leader. PostgreSQL marks each change with a text that is never used again. So a file with another history, such as
/// one from before a restored backup, is not taken for an older state.
class Follower {
public:
    explicit Follower(std::filesystem::path file) : _file(std::move(file)) { }
    ~Follower();
    Follower(const Follower&) = delete;

    /// True if the file holds data that did not come from PostgreSQL.
    static bool is_of_its_own(const std::filesystem::path& file);

    /// Returns false if that has failed, or if PostgreSQL has no data yet.
    bool follow(Postgres& source);
    /// Closes the file, so that others can use it. Returns true if it is safely on disk.
    bool finish();
    const Database::Moment& moment() const { return _moment; } ///< the state that the file holds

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
