/*
 * Checks that a server's SQLite database is copied to PostgreSQL and that another server can
 * continue from there. The first tests use PostgresCopy and Follower directly: prepare() brings
 * the file up to date before it is opened, begin() starts the copying, take() passes on changes
 * and end() sends the rest. The later tests run whole server programs that share one PostgreSQL,
 * and kill, suspend or disconnect them while players make calls. All tests use the same
 * PostgreSQL, so a test that stops or suspends it has to get it running again.
 */
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/files/folder.h"
#include "game/ludo/rules/match_op.h"
#include "server/base/call.h"
#include "server/host/folder_lock.h"
#include "server/host/host.h"
#include "server/standby/postgres_copy.h"
#include "tests/server/caller.h"
#include "tests/standby/own_postgres.h"
#include <fstream>
#include <sqlite3.h>
#include <sys/ptrace.h>
#include <sys/stat.h>
#include <thread>

namespace {

// One PostgreSQL serves the whole suite and is emptied before each test, while the files of each
// test are in a fresh user folder.
class Standby : public testing::Test {
protected:
    static void SetUpTestSuite() { postgres = std::make_unique<OwnPostgres>(); }
    static void TearDownTestSuite() { postgres.reset(); }
    void SetUp() override { postgres->clear(); }

    static std::unique_ptr<SecondPlace> second_place()
    {
        // The function passed here waits for 10 ms and returns true, unless a signal interrupts
        // the wait.
        return std::make_unique<PostgresCopy>(postgres->address(), [] { return ::usleep(10'000) == 0; });
    }
    std::filesystem::path folder(const std::string& name) const { return user_folder().path_of(name); }

    static inline std::unique_ptr<OwnPostgres> postgres;
    const FreshUserFolder _folder;
};

}

/// Returns the content of all tables, including row numbers.
static std::string _all_in(Database& database)
{
    // Each table gives its name and a line per row, such as "things\n1|1\n" for a row 1 with the
    // id 1. Tables and rows are sorted, so that equal databases give equal texts.
    std::string all;
    for (const std::string& name : database.all<std::string>(
             fmt::format("SELECT name FROM sqlite_master WHERE type = 'table' AND NOT {} ORDER BY name",
                 Database::IS_COPYING_TABLE))) {
        // quote() keeps NULL, numbers, texts and blobs apart, which would look alike as plain
        // text. The column names are in quotation marks because one of them is the keyword
        // "order".
        std::string columns = "rowid";
        for (const std::string& column : database.all<std::string>("SELECT name FROM pragma_table_info($1)", name))
            columns += fmt::format(" || '|' || quote(\"{}\")", column);
        all += name + "\n";
        for (const std::string& row :
            database.all<std::string>(fmt::format("SELECT {} FROM {} ORDER BY rowid", columns, name)))
            all += row + "\n";
    }
    return all;
}

/// Copies the database as its files would be if the server crashed now.
static void _copy_file(const std::filesystem::path& file, const std::filesystem::path& to)
{
    // In WAL mode, the latest changes may only be in the second file, so both are needed. SQLite
    // rebuilds its shared memory file itself.
    for (const char* part : {"", "-wal"})
        std::filesystem::copy_file(
            file.string() + part, to.string() + part, std::filesystem::copy_options::overwrite_existing);
}

static ino_t _number_of(const std::filesystem::path& file)
{
    // A file that is updated keeps its inode number, while a new file in its place normally gets
    // another one. If the file doesn't exist, the result is 0.
    struct stat status{};
    ::stat(file.c_str(), &status);
    return status.st_ino;
}

TEST_F(Standby, CopiesEveryKindOfValue)
{
    // The tables cover what is hard to copy: a keyword as a column name, rows that are deleted or
    // changed through references, a unique column besides the key, and a table without any key.
    constexpr char TABLES[] = R"(
        CREATE TABLE owners (id TEXT PRIMARY KEY, weight REAL, "order" BIGINT NOT NULL DEFAULT 7);
        CREATE TABLE things (
            owner_id TEXT NOT NULL REFERENCES owners (id) ON DELETE CASCADE,
            place BIGINT NOT NULL UNIQUE,
            picture BLOB,
            word TEXT,
            friend_id TEXT REFERENCES owners (id) ON DELETE SET NULL);
        CREATE INDEX things_of_owner ON things (owner_id);
        CREATE TABLE notes (word TEXT);)";
    // This second step of the layout is only added from the third life on, when there are already
    // rows that need the new column and fill the new table.
    constexpr char MORE[] = R"(
        ALTER TABLE things ADD COLUMN colour TEXT NOT NULL DEFAULT 'rouge';
        CREATE TABLE later (id BIGINT PRIMARY KEY);
        INSERT INTO later (id) SELECT place FROM things;)";
    // The length has to be given because the first byte is zero. The bytes are not valid UTF-8 and
    // are stored both as a blob and as a text.
    const std::string odd("\x00\xff\x01 d\xc3", 6);
    Random random(3);
    std::string before;
    for (int life = 0; life < 4; life++) { // two servers that take turns
        const auto file = folder(fmt::format("server {}.db", life % 2)), other_file = folder("other.db");
        std::vector<std::filesystem::path> dead;
        const auto copy = second_place();
        // prepare() may put another file in place, so it must run before the database is opened.
        ASSERT_EQ(copy->prepare(file), "");
        Database database(file);
        // From the second life on, the file must already be equal to what the other server had at
        // its end, although this server has not seen those changes itself.
        EXPECT_EQ(life == 0 ? "" : _all_in(database), before);
        database.begin_copying();
        database.lay_out("things", life < 2 ? std::vector{TABLES} : std::vector{TABLES, MORE});
        ASSERT_EQ(copy->begin(database, [] { }), "");
        Postgres connection(postgres->address(), "test");
        Follower follower(other_file);
        for (int i = 0; i < 400; i++) {
            const std::string owner = std::to_string(random.below(40));
            {
                // Unless keep() is called, the changes are rolled back at the end of this block.
                Transaction change(database);
                database.run(
                    "INSERT INTO owners (id, weight) VALUES ($1, $2) ON CONFLICT (id) DO UPDATE SET weight = $2", owner,
                    random.between(-1.0, 1.0));
                database.run(
                    "INSERT INTO things (owner_id, place, picture, word, friend_id) VALUES ($1, $2, $3, $4, $1) "
                    "ON CONFLICT (place) DO UPDATE SET picture = '', owner_id = excluded.owner_id",
                    owner, random.below(200), odd, i % 2 == 0 ? odd : "é");
                if (i % 7 == 0) // deletes the rows that depend on the owner, too
                    database.run("DELETE FROM owners WHERE id = $1", std::to_string(random.below(40)));
                // The column is unique, so the swap needs -1 as a temporary place: for i = 11, the
                // row at 1 goes to -1, the one at 2 goes to 1, and the first one to 2. In the
                // copy, too, the two new places must not collide.
                if (i % 11 == 0) { // two rows swap their places
                    database.run("UPDATE things SET place = -1 WHERE place = $1", i % 10);
                    database.run("UPDATE things SET place = $1 WHERE place = $2", i % 10, i % 10 + 1);
                    database.run("UPDATE things SET place = $1 WHERE place = -1", i % 10 + 1);
                }
                // This table has no key, so only the row number tells its rows apart.
                database.run("INSERT INTO notes (word) VALUES ($1)", i);
                if (i == 200)
                    database.run("DELETE FROM things");
                if (i == 300)
                    database.run("DELETE FROM notes WHERE word < '2'");
                // Every fifth round is rolled back, and none of its changes may appear in a copy.
                if (i % 5 != 0)
                    ASSERT_TRUE(change.keep());
            }
            if (i == 310) { // VACUUM, as an operator may run it, changes the numbers of rows without a key
                sqlite3_exec(database.connection(), "VACUUM", nullptr, nullptr, nullptr);
                // take() doesn't wait for PostgreSQL, so this repeats it until the copy has
                // reached the latest change.
                for (copy->take(database); copy->kept_up_to() < database.changes(); copy->take(database))
                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
            // This happens in the rounds 15, 45 and so on up to 375, which makes 13 files of
            // servers that have crashed with older and older data.
            if (i % 30 == 15) {
                dead.push_back(folder(fmt::format("dead {}.db", i)));
                _copy_file(file, dead.back());
            }
            copy->take(database);
            // The follower only looks at every twentieth round, so it has to catch up on many
            // changes at once.
            if (i % 20 == 0)
                EXPECT_TRUE(follower.follow(connection));
        }
        before = _all_in(database);
        copy->end(database);
        dead.push_back(other_file);
        EXPECT_TRUE(follower.follow(connection) && follower.finish());
        // Each old file has to reach the final state. Those that keep their inode number were
        // continued instead of replaced. Of the 13 crash copies, the ones from rounds 315, 345 and
        // 375 are newer than the VACUUM.
        int gone_on = 0;
        for (const auto& one : dead) {
            const ino_t number = _number_of(one);
            Follower late(one);
            EXPECT_TRUE(late.follow(connection) && late.finish());
            // _all_in needs a Database that isn't a temporary object. The pointer provides one,
            // which is closed again at the end of the statement.
            EXPECT_EQ(_all_in(*std::make_unique<Database>(one)), before) << one;
            gone_on += number == _number_of(one);
        }
        EXPECT_GE(gone_on, 3) << "all rows were copied again instead of continuing";
    }
}

TEST_F(Standby, NeverReplacesDataThatPostgreSQLLacks)
{
    constexpr char TABLE[] = "CREATE TABLE things (id BIGINT PRIMARY KEY)";
    // This makes a database as a server without PostgreSQL would: there is no copying, only a
    // table with one row.
    const auto keep_one = [&](const std::filesystem::path& file, int id) {
        Database database(file);
        database.lay_out("things", {TABLE});
        database.run("INSERT INTO things (id) VALUES ($1)", id);
    };
    keep_one(folder("old.db"), 1);
    keep_one(folder("stranger.db"), 2);
    { // an empty PostgreSQL receives the existing data
        const auto copy = second_place();
        EXPECT_EQ(copy->prepare(folder("old.db")), "");
        Database database(folder("old.db"));
        database.begin_copying();
        EXPECT_EQ(copy->begin(database, [] { }), "");
        copy->end(database);
    }
    // PostgreSQL now holds row 1, but this file has row 2, which would be lost. So prepare() must
    // refuse with a message and leave the file as it is.
    EXPECT_NE(second_place()->prepare(folder("stranger.db")), "");
    EXPECT_EQ(Database(folder("stranger.db")).first<int>("SELECT id FROM things"), 2);
    // A file that doesn't exist yet can't lose anything and simply receives the data.
    EXPECT_EQ(second_place()->prepare(folder("new.db")), "");
    EXPECT_EQ(Database(folder("new.db")).first<int>("SELECT id FROM things"), 1);
}

TEST_F(Standby, FollowsARestoredPostgreSQL)
{
    {
        const auto copy = second_place();
        EXPECT_EQ(copy->prepare(folder("one.db")), "");
        Database database(folder("one.db"));
        database.begin_copying();
        database.lay_out("things", {"CREATE TABLE things (id BIGINT PRIMARY KEY)"});
        EXPECT_EQ(copy->begin(database, [] { }), "");
        database.run("INSERT INTO things (id) VALUES (1)");
        copy->end(database);
    }
    Postgres connection(postgres->address(), "test");
    Follower follower(folder("other.db"));
    EXPECT_TRUE(follower.follow(connection));
    // The number of the last change goes back by one, so the follower is ahead of PostgreSQL. It
    // must notice this and give up the row that it already has.
    connection.execute("DELETE FROM things; UPDATE _server SET change = change - 1"); // as before the last change
    EXPECT_TRUE(follower.follow(connection) && follower.finish());
    EXPECT_EQ(Database(folder("other.db")).first<int>("SELECT COUNT(*) FROM things"), 0);
}

TEST_F(Standby, CopiesEverythingIfTheFileHasAnotherHistory)
{
    // This is the whole life of a server with the given file. It returns the ids that the database
    // has at the end.
    const auto serve = [&](const char* file, std::initializer_list<int> things) {
        const auto copy = second_place();
        EXPECT_EQ(copy->prepare(folder(file)), "");
        Database database(folder(file));
        database.begin_copying();
        database.lay_out("things", {"CREATE TABLE things (id BIGINT PRIMARY KEY)"});
        EXPECT_EQ(copy->begin(database, [] { }), "");
        for (const int id : things) {
            database.run("INSERT INTO things (id) VALUES ($1)", id);
            copy->take(database);
            std::this_thread::sleep_for(std::chrono::milliseconds(20)); // so that each is stored as a separate change
        }
        copy->end(database);
        return database.all<int>("SELECT id FROM things ORDER BY id");
    };
    serve("one.db", {1});
    // PostgreSQL only copies or drops a database that nobody is connected to. This works because
    // serve() has closed its connections when it returns.
    postgres->back_up();
    serve("one.db", {2, 3});
    postgres->restore();
    // The restored PostgreSQL only has 1, and this server adds three changes to it, more than the
    // two that were lost. So the number of changes alone no longer shows that one.db, with 1, 2
    // and 3, has another history.
    EXPECT_EQ(serve("two.db", {4, 5, 6}), (std::vector{1, 4, 5, 6}));
    // Had the old file just continued, it would still contain 2 and 3 and lack some of the new
    // rows.
    EXPECT_EQ(serve("one.db", {}), (std::vector{1, 4, 5, 6}));
}

TEST_F(Standby, CopiesTheLastChangesBeforeAFullDisk)
{
    const auto copy = second_place();
    EXPECT_EQ(copy->prepare(folder("one.db")), "");
    Database database(folder("one.db"));
    database.begin_copying();
    database.lay_out("things", {"CREATE TABLE things (id BIGINT PRIMARY KEY)"});
    EXPECT_EQ(copy->begin(database, [] { }), "");
    database.run("INSERT INTO things (id) VALUES (1)");
    // From here on, SQLite refuses to write to the file. end() must still send the row that was
    // stored before.
    sqlite3_exec(database.connection(), "PRAGMA query_only = 1", nullptr, nullptr, nullptr); // like a full disk
    copy->end(database);
    Postgres connection(postgres->address(), "test");
    EXPECT_EQ(connection.run({"SELECT count(*) FROM things"})->whole(0, 0), 1);
}

TEST_F(Standby, CopiesNothingAnewBecauseAnotherProgramLocksTheFile)
{
    const auto copy = second_place();
    EXPECT_EQ(copy->prepare(folder("one.db")), "");
    Database database(folder("one.db"));
    database.take_turns();
    database.begin_copying();
    database.lay_out("things", {"CREATE TABLE things (id BIGINT PRIMARY KEY)"});
    EXPECT_EQ(copy->begin(database, [] { }), "");
    Postgres connection(postgres->address(), "test");
    // This number must stay the same, as a change of it would show that everything was copied
    // again.
    const auto layout = [&] { return connection.run({"SELECT layout FROM _server"})->whole(0, 0); };
    const std::int64_t before = layout();
    {
        // A second connection, like that of a command, holds the write lock with an insertion that
        // is not committed yet.
        Database command(folder("one.db"));
        Transaction change(command);
        command.run("INSERT INTO things (id) VALUES (1)");
        // Without a timeout, take() is refused at once instead of waiting for the lock, which this
        // same thread only releases afterwards.
        sqlite3_busy_timeout(database.connection(), 0);
        copy->take(database);
        EXPECT_GT(database.refusals(), 0u);
        EXPECT_TRUE(change.keep());
    }
    // The row of the other connection is committed by now and has to arrive as an ordinary change.
    copy->end(database);
    EXPECT_EQ(connection.run({"SELECT count(*) FROM things"})->whole(0, 0), 1);
    EXPECT_EQ(layout(), before);
}

TEST_F(Standby, AFullCopySurvivesALostConnection)
{
    const auto copy = second_place();
    EXPECT_EQ(copy->prepare(folder("one.db")), "");
    Database database(folder("one.db"));
    database.begin_copying();
    database.lay_out("notes", {"CREATE TABLE notes (word TEXT); INSERT INTO notes (word) VALUES ('old'), ('new')"});
    EXPECT_EQ(copy->begin(database, [] { }), "");
    // The remaining row keeps its number 2 until VACUUM, which may renumber it to 1. A copy that
    // was half done before could then mix up the rows.
    database.run("DELETE FROM notes WHERE word = 'old'");
    const auto take_after = [&](int milliseconds) {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
        copy->take(database);
    };
    take_after(0);
    take_after(100);
    Postgres connection(postgres->address(), "test");
    // The copy holds an advisory lock, so this cuts its connection. The connection of the test
    // holds none and survives.
    connection.execute("SELECT pg_terminate_backend(pid) FROM pg_locks WHERE locktype = 'advisory'");
    sqlite3_exec(database.connection(), "VACUUM", nullptr, nullptr, nullptr); // this changes the row numbers
    take_after(20);
    take_after(500);
    copy->end(database);
    Follower follower(folder("other.db"));
    EXPECT_TRUE(follower.follow(connection) && follower.finish());
    Database other(folder("other.db"));
    // The texts include the row numbers, so the copy must also have adopted the new ones.
    EXPECT_EQ(_all_in(other), _all_in(database));
}

// ---------------------------------------------------------------------------------------------------------------------
// Whole servers

namespace {

/// Runs the server program. It is killed together with this object.
class Server {
public:
    Server(const std::filesystem::path& folder, int port, std::vector<std::string> more = {}) : folder(folder)
    {
        // An existing folder is kept with its data, so a server can be started again where another
        // one was killed.
        std::filesystem::create_directories(folder);
        // The limits are so high that the many calls of the tests are not refused.
        Folder(folder).write("server.cfg",
            "calls_a_second = 1e9\ncalls_at_once = 1e9\nsign_ins_a_second = 1e9\nsign_ins_at_once = 1e9\n");
        // The server program is expected one folder above that of the test program.
        const auto program =
            std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "ludo-server";
        more.insert(more.begin(), {program, "--folder", folder, "--port", std::to_string(port), "--development"});
        // execv needs pointers that end with a null pointer. They point into the strings of
        // `more`, which must not change any more. All of this is done before the fork, as other
        // threads may be running and the child must not allocate memory then.
        std::vector<char*> words;
        for (std::string& word : more)
            words.push_back(word.data());
        words.push_back(nullptr);
        // The child asks to be killed when its parent ends. Linux means the thread that called
        // fork, so that thread has to live as long as the server is needed.
        _process = ::fork();
        if (_process == 0) {
            ::prctl(PR_SET_PDEATHSIG, SIGKILL);
            ::execv(words[0], words.data());
            ::_exit(1);
        }
    }
    ~Server()
    {
        if (_process > 0)
            end(SIGKILL);
    }
    /// Waits until the server has ended, and returns its exit code, which is 0 after success.
    int end(int signal = 0)
    {
        if (signal != 0)
            ::kill(_process, signal);
        // The id is set to 0, so that the destructor doesn't signal a process that has gone. The
        // result is the raw status of waitpid: 0 after a successful exit, 256 for the exit code 1,
        // and 9 after SIGKILL.
        int status = 0;
        ::waitpid(std::exchange(_process, 0), &status, 0);
        return status;
    }
    void signal(int signal) const { ::kill(_process, signal); }
    /// Returns once all threads have stopped, which can take a while on a busy machine.
    void stop() const
    {
        // WUNTRACED lets waitpid return for a child that has only stopped. Otherwise it would wait
        // for its end.
        signal(SIGSTOP);
        ::waitpid(_process, nullptr, WUNTRACED);
    }
    /// Only suspends the thread that makes all decisions. Returns its id.
    pid_t stop_deciding() const
    {
        // A stop signal would always suspend the whole process. Tracing can interrupt a single
        // thread, which is found by its name in /proc, while the others go on.
        for (const auto& thread : std::filesystem::directory_iterator(fmt::format("/proc/{}/task", _process))) {
            std::string name;
            std::getline(std::ifstream(thread.path() / "comm"), name);
            if (name != Host::DECIDING_THREAD)
                continue;
            // SEIZE attaches to the thread without stopping it, INTERRUPT stops it, and __WALL is
            // needed to wait for a thread that isn't a child of its own. The calling thread
            // becomes the tracer, so only it can wait for this thread later.
            const pid_t found = std::atoi(thread.path().filename().c_str());
            ::ptrace(PTRACE_SEIZE, found, nullptr, nullptr);
            ::ptrace(PTRACE_INTERRUPT, found, nullptr, nullptr);
            ::waitpid(found, nullptr, __WALL);
            return found;
        }
        return 0;
    }
    // A running standby has no port in the lock of its folder yet, so this tells it apart from the
    // server that answers players.
    bool serves() const { return FolderLock::read(folder).port > 0; }
    void wait_until_it_serves() const
    {
        // It gives up after 2000 * 10 ms = 20 s without an error, so the tests check the result
        // themselves.
        for (int tries = 0; !serves() && tries < 2000; tries++)
            ::usleep(10'000);
    }
    void wait_until_it_has_a_copy() const
    {
        struct stat file{};
        const std::string path = folder / "ludo.db";
        // A standby creates its database from PostgreSQL, so a file with content shows that it is
        // ready to take over. This waits for 10 s at most.
        for (int tries = 0; (::stat(path.c_str(), &file) != 0 || file.st_size == 0) && tries < 1000; tries++)
            ::usleep(10'000);
    }

    const std::filesystem::path folder;

private:
    pid_t _process = 0;
};

/// A player who earns a gem with each call of `earn`, and counts the successful ones.
struct Earner {
    // The same number gives the same device and thus the same account, which lets a second object
    // act as the same player.
    explicit Earner(int number)
        : device(Json{{"device", fmt::format("a text that only device {} knows", number)}}.dump())
    {
    }

    // The connection is kept for the next call, and `port` only counts when there is none. After
    // any other status than 200 it is dropped, so that the next call may reach another server.
    bool ask(int port, std::string_view name, std::string_view body)
    {
        if (!caller)
            caller = std::make_unique<Caller>(port);
        const auto [status, found] = caller->call(name, body, token);
        answer = found;
        if (status != 200)
            caller.reset();
        return status == 200;
    }
    void earn(int port)
    {
        // The first successful call only signs in and earns nothing. After two calls, a player has
        // one gem.
        if (token.empty()) {
            if (ask(port, "sign_in_device", device))
                token = text_in(answer, "token");
            return;
        }
        // This is counted before the call, as a change may be stored although its reply gets lost.
        // So the gems are between `answered` and `tried`.
        tried++;
        if (ask(port, "rpc_economy_debug", R"({"currency":"gems","add":1})"))
            answered++;
    }
    int gems(int port)
    {
        ask(port, "rpc_economy_state", "{}");
        return int32_in(dictionary_in(dictionary_in(answer, "economy"), "wallet"), "gems");
    }

    const std::string device;
    std::string token;
    std::unique_ptr<Caller> caller;
    Json answer;
    int tried = 0, answered = 0;
};

}

/// Returns a port that is not in use. The system itself only assigns ports from 32768 on, so that no other program gets
/// this one before the server opens it.
static int _free_port()
{
    // Each call continues after the last port, so servers of one test don't share a port by
    // accident. The process id lets test programs that run at the same time begin at different
    // ports.
    static int port = 10'000 + ::getpid() % 10'000;
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    // Binding shows whether the port is free. The socket never listens and is closed at once, so
    // the server can open the port afterwards.
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    do
        address.sin_port = htons(std::uint16_t(++port));
    while (::bind(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 && port < 32'767);
    ::close(socket);
    return port;
}

/// LUDO_KILLS sets how many times servers are killed.
TEST_F(Standby, ConfirmedChangesSurviveKilledServers)
{
    const char* wanted = std::getenv("LUDO_KILLS");
    // All servers here get the same port, and only the one that serves opens it. The players can
    // therefore reach each successor without knowing about it.
    const int port = _free_port(), kills = wanted ? std::atoi(wanted) : 3;
    const auto start = [&](int number) { // continues with the data that it had when it was killed
        return std::make_unique<Server>(
            folder(std::to_string(number)), port, std::vector<std::string>{"--database", postgres->address()});
    };
    auto serving = start(0);
    serving->wait_until_it_serves();
    std::vector<Earner> earners;
    // All players exist before the first thread starts, because a growing vector would move those
    // that the threads refer to.
    for (int i = 0; i < 16; i++)
        earners.emplace_back(i);
    std::atomic<bool> is_over = false;
    std::vector<std::jthread> threads;
    for (Earner& earner : earners)
        threads.emplace_back([&] {
            while (!is_over)
                earner.earn(port);
        });
    double longest = 0;
    for (int i = 1; i <= kills; i++) {
        // The servers alternate between the folders 0 and 1, so from the second round on, a server
        // starts with the old file of one that was killed.
        auto other = start(i % 2);
        other->wait_until_it_has_a_copy();
        // The pause differs from round to round, such as 737 ms and then 774 ms, so that the kills
        // hit different moments of the copying.
        std::this_thread::sleep_for(std::chrono::milliseconds(700 + 37 * i % 300));
        EXPECT_FALSE(other->serves());
        serving->end(SIGKILL);
        const auto died = std::chrono::steady_clock::now();
        serving = std::move(other);
        serving->wait_until_it_serves();
        longest = std::max(longest, std::chrono::duration<double>(std::chrono::steady_clock::now() - died).count());
    }
    // The flag has to be set before clear(), which joins the threads and would otherwise wait
    // forever.
    is_over = true;
    threads.clear();
    int answered = 0;
    for (Earner& earner : earners) {
        // A confirmed gem must never be missing. One whose reply got lost may be there, but none
        // may be counted twice.
        const int gems = earner.gems(port);
        EXPECT_GE(gems, earner.answered);
        EXPECT_LE(gems, earner.tried);
        answered += earner.answered;
    }
    EXPECT_GT(answered, 100);
    EXPECT_LT(longest, 5);
    // This is an orderly end, which sends the last changes to PostgreSQL. Only then can the file
    // of the server be compared with a fresh copy.
    EXPECT_EQ(serving->end(SIGTERM), 0);
    Postgres connection(postgres->address(), "test");
    Follower follower(folder("fresh.db"));
    EXPECT_TRUE(follower.follow(connection) && follower.finish());
    Database last(serving->folder / "ludo.db"), fresh(folder("fresh.db"));
    EXPECT_TRUE(_all_in(last) == _all_in(fresh)) << "the new server has continued from older data";
    fmt::print(stderr, "{} deaths, {} answered changes, back after {:.2f} s at most\n", kills, answered, longest);
}

TEST_F(Standby, WaitsForLockedTablesAndPausesWithoutAConnection)
{
    const int port = _free_port();
    const std::vector<std::string> more{"--database", postgres->address()};
    Server server(folder("one"), port, more);
    server.wait_until_it_serves();
    Earner earner(1), other(2);
    // One player signs in and earns a gem, the other only signs in.
    earner.earn(port), earner.earn(port), other.earn(port);
    Postgres operators(postgres->address(), "test");
    // The open transaction keeps the table locked until COMMIT. The server can't store the next
    // gem in PostgreSQL, so it must not confirm it before.
    operators.execute("BEGIN; LOCK TABLE purses");
    std::jthread waiting([&] { earner.earn(port); });
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    EXPECT_EQ(earner.answered, 1);
    EXPECT_TRUE(Earner(3).ask(port, "health", "{}")) << "other players get replies meanwhile";
    operators.execute("COMMIT");
    waiting.join();
    EXPECT_EQ(earner.answered, 2);
    // If the connection to PostgreSQL is cut, the server reconnects before another one can take over. Nothing is sent
    // twice.
    const Server other_server(folder("two"), port, more);
    other_server.wait_until_it_has_a_copy();
    // Each round cuts the connection that holds the lock, and then earns a gem. With the two from
    // before, this makes 5; a change that was sent twice would give more.
    for (int cut = 0; cut < 3; cut++) {
        operators.execute("SELECT pg_terminate_backend(pid) FROM pg_locks WHERE locktype = 'advisory'");
        ::sleep(1);
        earner.earn(port);
    }
    EXPECT_EQ(earner.gems(port), 5);
    postgres->stop();
    postgres->start();
    earner.earn(port);
    EXPECT_EQ(earner.gems(port), 6);
    EXPECT_TRUE(server.serves() && !other_server.serves());
    postgres->stop();
    // No signal is sent here: the server has to end by itself and report a failure.
    EXPECT_NE(server.end(), 0) << "without PostgreSQL, the server ends after a few seconds";
    // The next tests need PostgreSQL again.
    postgres->start();
}

namespace {

/// A player in a match, connected by a WebSocket.
class LinePlayer {
public:
    LinePlayer(int port, int number) : _caller(port)
    {
        // A single call of earn() only signs in, which provides the token for the connection.
        Earner account(number);
        account.earn(port);
        _caller.send("GET /socket HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer " + account.token
            + "\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Version: 13\r\n"
              "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n");
        wait_for("\r\n\r\n");
    }
    void send(const std::string& call, const Json& with)
    {
        const std::string text = Json{{"id", 1}, {"call", call}, {"with", with}}.dump();
        // The first byte marks a complete text message. Clients must mask what they send, but a
        // mask of four zeros leaves the text as it is.
        constexpr char TEXT = char(0x81), MASKED = char(0x80);
        const std::string no_mask(4, '\0');
        // Up to 125 bytes, the size fits into the second byte. Otherwise that byte says 126 and
        // two more bytes follow: 300 bytes give FE 01 2C. This is enough for texts up to 65535
        // bytes.
        const std::string size = text.size() < 126 ? std::string{char(MASKED | char(text.size()))}
                                                   : char(MASKED | 126) + big_endian(text.size(), 2);
        _caller.send(TEXT + size + no_mask + text);
    }
    void wish(MatchOp op) { send("match_send", {{"match_id", match_id}, {"op_code", int(op)}, {"data", "{}"}}); }
    void join(const std::string& id)
    {
        match_id = id;
        send("join_match", {{"match_id", id}});
        EXPECT_TRUE(wait_for(R"("status":200)"));
    }
    std::string open_room()
    {
        send("rpc_create_private_match", {{"size", 2}});
        EXPECT_TRUE(wait_for("matchId"));
        // The id begins 10 characters further on, after the 7 of the name and the 3 of `":"`. This
        // relies on JSON without spaces. substr() copies the id, since join() clears the received
        // text.
        const auto place = _received.find("matchId") + 10;
        join(_received.substr(place, _received.find('"', place) - place));
        return match_id;
    }
    /// Waits for a message that contains this text. Returns false if the connection ends before.
    bool wait_for(std::string_view part)
    {
        // Only what arrives after this call counts, and the rest of an earlier piece is forgotten.
        // So the tests have to wait for messages in the order in which they arrive. The text is
        // searched as a whole, as a message may come in several pieces.
        for (_received.clear(); _received.find(part) == _received.npos;) {
            const std::string more = _caller.receive_some();
            if (more.empty())
                return false;
            _received += more;
        }
        return true;
    }

    std::string match_id;

private:
    Caller _caller;
    std::string _received;
};

}

TEST_F(Standby, MatchesEndBeforeAPlannedFailover)
{
    const int port = _free_port();
    const std::vector<std::string> more{"--database", postgres->address()};
    Server server(folder("one"), port, more);
    server.wait_until_it_serves();
    Server other(folder("two"), port, more);
    LinePlayer zoe(port, 1), max(port, 2), ada(port, 3), ben(port, 4);
    max.join(zoe.open_room()); // the match begins once the room is full
    EXPECT_TRUE(zoe.wait_for(R"("op_code":101)"));
    const std::string waiting = ada.open_room();
    // This signal announces the failover. The running match may be finished, while the room that
    // still waits for a player is paused, which its player is told.
    server.signal(SIGUSR1);
    EXPECT_TRUE(ada.wait_for(R"(isPaused\":true)"));
    // The paused room can still be joined, although the server is about to end.
    ben.join(waiting);
    // For 8 seconds, both players send wishes no matter whose turn it is, and each one must be
    // answered. The server may not end while they play.
    for (int second = 0; second < 8; second++) {
        zoe.wish(MatchOp::INTENT_ROLL), max.wish(MatchOp::INTENT_ROLL);
        EXPECT_TRUE(zoe.wait_for(R"("status":200)") && max.wait_for(R"("status":200)"));
        ::sleep(1);
    }
    EXPECT_TRUE(server.serves() && !other.serves());
    // This ends the last running match. The server then ends by itself and successfully, although
    // the paused room still exists.
    max.send("leave_match", {{"match_id", max.match_id}});
    EXPECT_TRUE(zoe.wait_for(R"("op_code":106)"));
    EXPECT_EQ(server.end(), 0);
    // The first server returns as a mere standby, as the other one was already waiting.
    const Server again(folder("one"), port, more);
    other.wait_until_it_serves();
    EXPECT_TRUE(other.serves() && !again.serves());
    // The player with the number 3 is the one who opened the room. It must have moved to the new
    // server together with its players.
    LinePlayer(port, 3).join(waiting);
}

TEST_F(Standby, GivesUpOnAHangingPostgreSQL)
{
    const int port = _free_port();
    Server server(folder("one"), port, {"--database", postgres->address()});
    server.wait_until_it_serves();
    Earner earner(1);
    earner.earn(port);
    // The connections stay open but nobody answers, so the server gets no error and must notice
    // the silence itself.
    postgres->hang(true);
    std::jthread waiting([&] { earner.earn(port); });
    EXPECT_NE(server.end(), 0);
    // PostgreSQL has to run again for the next tests.
    postgres->hang(false);
    waiting.join();
    // The first call only signed in, and the second one was never confirmed.
    EXPECT_EQ(earner.answered, 0);
}

TEST_F(Standby, ReplacesAHangingServer)
{
    const std::vector<std::string> more{"--database", postgres->address()};
    int port = _free_port(), gems = 0;
    auto serving = std::make_unique<Server>(folder("0"), port, more);
    serving->wait_until_it_serves();
    Earner earner(1);
    earner.earn(port);
    // First the whole process is suspended, then only the thread that decides, while the other
    // threads of the server go on.
    for (const bool is_all_still : {true, false}) {
        earner.earn(port);
        // The suspended server still holds its port, so its successor needs another one.
        const int next_port = _free_port();
        auto next = std::make_unique<Server>(folder(std::to_string(next_port)), next_port, more);
        next->wait_until_it_has_a_copy();
        const pid_t thread = is_all_still ? 0 : serving->stop_deciding();
        if (is_all_still)
            serving->stop();
        const auto stopped = std::chrono::steady_clock::now();
        // This is the same player with the same token, but with a connection of its own to the
        // suspended server. Its call must not count.
        Earner late(1);
        late.token = earner.token;
        std::jthread waiting([&] { late.earn(port); });
        next->wait_until_it_serves();
        const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - stopped).count();
        fmt::print(stderr, "replaced after {:.1f} s\n", seconds);
        // Otherwise the next call would reuse the connection to the old server, whatever port is
        // given.
        earner.caller.reset();
        // One gem is confirmed per round, so this is 1 and then 2. The call that the old server
        // still holds is not included.
        EXPECT_EQ(earner.gems(next_port), ++gems);
        // The old server wakes up, must find out that it was replaced, and ends with a failure.
        serving->signal(SIGCONT);
        // The end of a traced thread has to be collected by its tracer first. Until then, waitpid
        // doesn't report the end of the process.
        if (thread != 0)
            ::waitpid(thread, nullptr, __WALL);
        EXPECT_NE(serving->end(), 0);
        waiting.join();
        EXPECT_EQ(late.answered, 0) << "a server that was replaced can't answer or store anything";
        // This is checked again because the old server could have stored the waiting call after it
        // woke up.
        EXPECT_EQ(earner.gems(next_port), gems);
        serving = std::move(next);
        port = next_port;
    }
}

TEST_F(Standby, CopiesChangesOfModerationCommands)
{
    const int port = _free_port();
    const std::vector<std::string> more{"--database", postgres->address()};
    auto server = std::make_unique<Server>(folder("one"), port, more);
    server->wait_until_it_serves();
    const Server other(folder("two"), port, more);
    Earner earner(1);
    earner.earn(port);
    // The answer is still that of the sign-in, which contains the id of the user. Another call
    // would replace it.
    const std::vector<std::string> silence{"--silence", text_in(earner.answer, "user_id")};
    ::usleep(500'000);
    // With these arguments, the program carries out one command on the folder and ends. The change
    // has to be made where the players are served, so the folder of a standby is refused.
    EXPECT_NE(Server(folder("two"), port, silence).end(), 0) << "this server is only a standby";
    EXPECT_EQ(Server(folder("one"), port, silence).end(), 0);
    EXPECT_EQ(server->end(SIGTERM), 0);
    // The sanction was written to the file of the first server by another process. It must have
    // reached PostgreSQL and from there the second server.
    other.wait_until_it_serves();
    const auto silenced = Database(folder("two") / "ludo.db").first<int>("SELECT COUNT(*) FROM sanctions");
    EXPECT_EQ(silenced, 1);
}
