#pragma once
#include "server/standby/postgres.h"
#include <csignal>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <grp.h>
#include <gtest/gtest.h>
#include <pwd.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

/// A PostgreSQL server in a folder of its own, which runs as long as this object exists. PostgreSQL refuses to run as
/// root, so it then runs as the user that its package has created.
class OwnPostgres {
public:
    OwnPostgres()
    {
        std::filesystem::create_directories(_folder);
        if (const passwd* user = _user())
            EXPECT_EQ(::chown(_folder.c_str(), user->pw_uid, user->pw_gid), 0);
        const pid_t maker =
            _run("initdb", {"-D", _data, "-U", "ludo", "-E", "UTF8", "--locale=C", "-A", "trust", "-N"});
        int status = -1;
        ::waitpid(maker, &status, 0);
        EXPECT_EQ(status, 0) << "initdb has failed in " << _folder;
        start();
        _administer("CREATE DATABASE ludo");
    }
    ~OwnPostgres()
    {
        stop();
        std::filesystem::remove_all(_folder);
    }
    OwnPostgres(const OwnPostgres&) = delete;

    void start()
    {
        // The data needn't survive a crash of the machine, so `fsync` is off.
        _process = _run("postgres", {"-D", _data, "-k", _folder, "-c", "listen_addresses=", "-c", "fsync=off"});
        for (int tries = 0; tries < 1000 && !Postgres(_address_of("postgres"), "test").is_open(); tries++)
            ::usleep(10'000);
    }
    /// Stops the server and closes all connections.
    void stop()
    {
        ::kill(_process, SIGINT);
        ::waitpid(_process, nullptr, 0);
    }
    /// Suspends or resumes all processes of the server. Connections stay open.
    void hang(bool hangs) const
    {
        const std::string children = fmt::format("/proc/{0}/task/{0}/children", _process);
        std::ifstream file(children);
        for (pid_t process = _process; process > 0; process = file >> process ? process : 0)
            ::kill(process, hangs ? SIGSTOP : SIGCONT);
    }
    std::string address() const { return _address_of("ludo"); }
    void back_up() const { _administer("CREATE DATABASE saved TEMPLATE ludo"); }
    void restore() const
    {
        _administer("DROP DATABASE ludo");
        _administer("ALTER DATABASE saved RENAME TO ludo");
    }
    /// Deletes all data, so that the next test starts with an empty database.
    void clear() { EXPECT_TRUE(Postgres(address(), "test").execute("DROP SCHEMA IF EXISTS ludo CASCADE")); }

private:
    void _administer(const char* sql) const { EXPECT_TRUE(Postgres(_address_of("postgres"), "test").execute(sql)); }
    static const passwd* _user() { return ::getuid() == 0 ? ::getpwnam("postgres") : nullptr; }
    std::string _address_of(const char* database) const
    {
        return fmt::format("postgresql://ludo@/{}?host={}", database, _folder);
    }
    pid_t _run(const std::string& program, std::vector<std::string> words) const
    {
        std::string path = program;
        std::error_code error;
        for (const auto& version : std::filesystem::directory_iterator("/usr/lib/postgresql", error))
            path = version.path() / "bin" / program;
        words.insert(words.begin(), path);
        std::vector<char*> pointers;
        for (std::string& word : words)
            pointers.push_back(word.data());
        pointers.push_back(nullptr);
        const passwd* user = _user();
        const pid_t process = ::fork();
        if (process != 0)
            return process;
        const bool has_user =
            !user || (::setgroups(0, nullptr) == 0 && ::setgid(user->pw_gid) == 0 && ::setuid(user->pw_uid) == 0);
        ::prctl(PR_SET_PDEATHSIG, SIGINT);
        if (has_user && ::chdir("/") == 0 && std::freopen("/dev/null", "w", stdout)
            && std::freopen((_folder + "/log").c_str(), "a", stderr))
            ::execv(path.c_str(), pointers.data());
        ::_exit(1);
    }

    const std::string _folder = std::filesystem::temp_directory_path() / fmt::format("ludo-postgres-{}", ::getpid());
    const std::string _data = _folder + "/data";
    pid_t _process = 0;
};
