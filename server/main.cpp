/*
 * Starts the server or carries out a single command, depending on the options. main() reads them
 * into `ServerOptions` and then chooses: commands about players open a few modules on the data
 * folder and exit, --sign prints a token, and otherwise _serve() runs the host until a signal
 * arrives. The end is always a signal, even after a failure inside the host, which sends one to
 * its own process. SIGUSR1 differs from the others in that matches in progress may finish first.
 */
#include "engine/base/streams.h"
#include "engine/files/assets.h"
#include "engine/files/folder.h"
#include "server/accounts/identity_tokens.h"
#include "server/accounts/open.h"
#include "server/configuration/configuration.h"
#include "server/host/folder_lock.h"
#include "server/host/host.h"
#include "server/matches/matches.h"
#include "server/notifications/open.h"
#include "server/providers/providers.h"
#include "server/safety/open.h"
#include "server/safety/operator_commands.h"
#include "server/standby/postgres_copy.h"
#include "server/tournaments/operator_commands.h"
#include <charconv>
#include <csignal>
#include <sys/resource.h>
#include <unistd.h>

// The values in parentheses are the defaults. They are only text here, so they must be changed
// together with those in the code.
static constexpr char HELP[] = R"(ludo-server: the back end of the game. See docs/operating.md.

  --folder FOLDER       data folder (ludo-server)
  --host ADDRESS        address to listen on: 127.0.0.1 for this machine only, :: for everybody (127.0.0.1)
  --port PORT           port to listen on (7350)
  --certificate FILE    PEM file with the certificate and its chain; enables TLS
  --private-key FILE    PEM file with its private key
  --threads COUNT       network threads, 256 at most (2)
  --database ADDRESS    postgresql://…: keep all data there, too. While another server uses it, stand by to take over
  --development         simulate the sign-in providers, and allow the calls that are for developers
  --sign PROVIDER:NAME  print a test token for google, apple, facebook or game_center, and exit

Moderation. These commands also work while a server uses the folder; each exits when it is done:

  --reports DAYS        list what players have reported in the last DAYS days
  --silence PLAYER      stop a player from writing to others; PLAYER is a name in brackets, as --reports lists it
  --suspend PLAYER      stop a player from writing and from playing online
    --days DAYS         for how long (7)
    --reason TEXT       the reason that the player is shown
  --lift PLAYER         end both
  --plain WHO           reset the name and picture of a player, or the name of a club or group; WHO is a name in brackets,
                        a club's tag or a group's id, as --reports lists them
  --tournaments WORDS   manage players' tournaments: "list", "withdraw ABC234 REASON" and more
)";

/// The system refuses to start very many threads, which would end the server without an explanation.
static constexpr int MOST_THREADS = 256;

namespace {

// Empty texts and 0 stand for options that weren't given; main() chooses what to do by them.
struct ServerOptions {
    ServerSettings settings{.folder = "ludo-server"};
    Address address{.host = "127.0.0.1", .port = 7350};
    std::string database; ///< of PostgreSQL, for a copy of all data; "" for none
    std::string sign;
    int reports = 0; ///< lists the reports of so many days
    Ruling ruling;
    std::string tournaments; ///< a command about tournaments
    bool wants_help = false;
};

}

/// If the disk that holds the log is full, fmt::print would throw and end all matches.
template <class... Arguments>
static void _print_to_stderr(fmt::format_string<Arguments...> form, Arguments&&... arguments)
{
    // The text is formatted first, and the result of fputs is ignored, so a failed write has no
    // consequences.
    std::fputs(fmt::format(form, std::forward<Arguments>(arguments)...).c_str(), stderr);
}

/// Returns false if there is no such option or its value is invalid.
static bool _take(std::string_view name, const std::string& value, ServerOptions& options)
{
    // Accepts a value only if all of it is a number that fits and isn't negative: "7350" passes,
    // while "73x" leaves a rest and "-1" is below 0.
    const auto number = [&](int& target) {
        const char* const end = value.data() + value.size();
        const auto [rest, error] = std::from_chars(value.data(), end, target);
        return error == std::errc() && rest == end && target >= 0;
    };
    if (name == "--folder")
        options.settings.folder = value;
    else if (name == "--host")
        options.address.host = value;
    else if (name == "--port")
        return number(options.address.port) && options.address.port < 65'536;
    else if (name == "--certificate")
        options.address.certificate = value;
    else if (name == "--private-key")
        options.address.private_key = value;
    else if (name == "--threads")
        return number(options.address.threads) && options.address.threads <= MOST_THREADS;
    else if (name == "--database") {
        // An address in another form is refused here, before anything is opened.
        options.database = value;
        return Postgres::is_address(value);
    } else if (name == "--sign")
        options.sign = value;
    else if (name == "--reports")
        return number(options.reports) && options.reports > 0;
    else if (name == "--tournaments")
        options.tournaments = value;
    else if (name == "--days")
        return number(options.ruling.days) && options.ruling.days > 0;
    else if (name == "--reason")
        options.ruling.reason = value;
    else if (name == "--silence" || name == "--suspend" || name == "--lift" || name == "--plain") {
        options.ruling.player = value;
        // These four share one `Ruling`, so if several are given, the last one counts.
        options.ruling.kind = name == "--silence" ? Ruling::SILENCE
            : name == "--suspend"                 ? Ruling::SUSPEND
            : name == "--plain"                   ? Ruling::PLAIN
                                                  : Ruling::LIFT;
    } else
        return false;
    // Reached by the options that take a text, for which an empty value is invalid.
    return !value.empty();
}

static bool _read_options(std::span<char* const> arguments, ServerOptions& options)
{
    // Options with a value take up two arguments, so the index moves on once more after them. An
    // option at the very end without its value is refused like an unknown one.
    for (std::size_t i = 0; i < arguments.size(); i++) {
        const std::string_view name = arguments[i];
        if (name == "--help" || name == "-h")
            options.wants_help = true;
        else if (name == "--development")
            options.settings.is_development = true;
        else if (i + 1 == arguments.size() || !_take(name, arguments[i + 1], options))
            return _print_to_stderr("ludo-server: unknown or invalid option {}; see --help.\n", name), false;
        else
            i++;
    }
    const Address& address = options.address;
    // Just one of the two files would leave it unclear whether TLS is wanted, so the server
    // doesn't start. The message names the one that is missing.
    if (address.certificate.empty() != address.private_key.empty())
        return _print_to_stderr("ludo-server: {} is missing; TLS needs both the certificate and its private key.\n",
                   address.certificate.empty() ? "--certificate" : "--private-key"),
               false;
    return true;
}

static int _sign(const ServerOptions& options)
{
    // Splits at the first colon: "google:anna" gives the provider "google" and the name "anna".
    // Without a colon, or with nothing after it, the name is empty.
    const auto colon = options.sign.find(':');
    const std::string name = colon == std::string::npos ? "" : options.sign.substr(colon + 1);
    if (name.empty())
        return _print_to_stderr("ludo-server: --sign needs PROVIDER:NAME.\n"), 1;
    constexpr std::int64_t DAY = 24 * 3600;
    // Works on the folder "issuers" inside the data folder, so --folder must be the one of the
    // server that is to accept the token.
    const IdentityTokens issuer(options.settings.folder / "issuers", true);
    fmt::print("{}\n",
        issuer.sign_for_tests(
            options.sign.substr(0, colon), {name, name + "@example.com"}, Clock().unix_seconds() + DAY));
    return 0;
}

/// Changes made by this command reach PostgreSQL once the server that uses the same folder has copied them.
static int _wait_for_copy(Database& database)
{
    // 100 tries with pauses of 100 ms make about 10 seconds. After that the command exits with 1,
    // although the change itself is kept. Without a copy in PostgreSQL, there is nothing to wait
    // for.
    constexpr int MOST_TRIES = 100;
    for (int tries = 0; database.is_copied() && !database.is_all_copied(); tries++) {
        if (tries == MOST_TRIES)
            return _print_to_stderr("ludo-server: the change is saved here, but not yet in PostgreSQL.\n"), 1;
        ::usleep(100'000);
    }
    return 0;
}

/// Opens only the modules that these commands need: others could take this for a restart of the back end.
static int _look_after_players(const ServerOptions& options)
{
    const std::filesystem::path& folder = options.settings.folder;
    // Checked before the back end is opened, so that a mistyped folder gets an explanation.
    if (!std::filesystem::exists(folder / "ludo.db"))
        return _print_to_stderr("ludo-server: there is no database in {}; set --folder to the server's data folder.\n",
                   folder.string()),
               1;
    const auto owner = FolderLock::read(folder);
    // If no port is noted, the folder may belong to a server that stands by, or its data may be
    // led from another machine. A change made here could then miss the leader, so it is refused
    // when the folder is taken or its database has a copy.
    if (owner.port == 0 && (owner.is_taken || Database(folder / "ludo.db").is_copied()))
        return _print_to_stderr(
                   "ludo-server: {} is not the leader's data folder; run this command on the leader's machine.\n",
                   folder.string()),
               1;
    BackEnd back_end(options.settings);
    // The order matters: the later modules build on the accounts.
    open_accounts(back_end);
    open_notifications(back_end);
    open_safety(back_end);
    // Listing only reads, so it is done before the preparations for a change.
    if (options.reports > 0)
        return fmt::print("{}", reports_as_text(back_end, options.reports)), 0;
    back_end.database.take_turns();
    std::optional<std::string> outcome;
    // The change is made as one call, as if a client had asked for it. The lambda hands its text
    // out through `outcome`, because a `Reply` is for clients.
    const Reply done = back_end.calls.together([&] {
        outcome = options.tournaments.empty() ? carry_out(back_end, options.ruling)
                                              : decide_on_tournaments(back_end, options.tournaments);
        return Reply();
    });
    // Checked before `outcome`, which may already hold a text although the change couldn't be
    // written.
    if (!done.refusal.empty())
        return _print_to_stderr("ludo-server: cannot write to the database in {}.\n", folder.string()), 1;
    if (!outcome && !options.tournaments.empty())
        return _print_to_stderr(
                   "ludo-server: \"{}\" is misspelt, or names something that doesn't exist or is already decided; "
                   "server/tournaments/calls.md lists the commands.\n",
                   options.tournaments),
               1;
    // No outcome for a ruling means that its player, club or group wasn't found.
    if (!outcome)
        return _print_to_stderr("ludo-server: cannot find {}; use a name in brackets, as --reports lists it.\n",
                   options.ruling.player),
               1;
    fmt::print("{}\n", *outcome);
    return _wait_for_copy(back_end.database);
}

/// Each client needs a file descriptor, and the system allows programs only a few unless they ask for more.
static void _raise_file_limit()
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    // Programs may raise their own limit up to the hard one without special rights. If this fails,
    // the server goes on with the limit it has.
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

static void _warn_of_open_access(const ServerOptions& options)
{
    if (options.address.certificate.empty())
        _print_to_stderr("ludo-server: without a certificate, passwords are sent unencrypted.\n");
    if (options.settings.is_development)
        _print_to_stderr("ludo-server: --development gives every player the rights of a developer.\n");
}

/// Returns the signal that ends this server, or 0 if none has come in time.
static int _signal_within(const sigset_t& ends, int milliseconds)
{
    // Splits the time into seconds and nanoseconds: 500 ms become 0 s and 500,000,000 ns.
    const timespec time{milliseconds / 1000, milliseconds % 1000 * 1'000'000};
    // When the time is up, sigtimedwait returns -1, which becomes 0 here. The signals must be
    // blocked beforehand, or they would end the process instead of being received.
    return std::max(0, ::sigtimedwait(&ends, nullptr, &time));
}

/// Another server is to take over: no more matches begin, and this waits for the end of those in progress.
static void _let_matches_end(Host& host, const sigset_t& ends)
{
    constexpr int LOOK_MS = 500, LAST_LOOKS = 10; // so that all clients hear how the last match ended
    _print_to_stderr("ludo-server: no new matches; shutting down after the last one.\n");
    // The back end is used only through post(), as this function runs on the main thread.
    host.post([](BackEnd& back_end) {
        for (const char* feature : {"quick_match", "ranked"})
            back_end.part<Configuration>().switch_off(
                feature, "Le jeu fait une petite pause. Reviens dans quelques minutes.");
        back_end.part<Matches>().pause();
    });
    // Shared with the posted functions, which may still run after this one has returned, and
    // atomic because they run on another thread.
    const auto looks_without = std::make_shared<std::atomic<int>>(0);
    // Every half second, the back end counts the matches: none raises the number by 1, any sets it
    // back to 0. So it takes ten looks in a row without a match, about 5 seconds. Another SIGUSR1
    // changes nothing, while any other of the signals stops the waiting at once.
    for (int signal = 0; *looks_without < LAST_LOOKS && (signal == 0 || signal == SIGUSR1);
        signal = _signal_within(ends, LOOK_MS))
        host.post([looks_without](BackEnd& back_end) {
            *looks_without = back_end.part<Matches>().count_under_way() > 0 ? 0 : *looks_without + 1;
        });
}

static int _serve(const ServerOptions& options)
{
    // Without the goods that can be won and bought, the season would seem to be over.
    if (!assets::exists("resources/goods/season.cfg"))
        return fmt::print(stderr, "ludo-server: the game's folder \"assets\" must be next to this program.\n"), 1;
    // Done before the host starts to accept clients.
    _raise_file_limit();
    sigset_t ends;
    sigemptyset(&ends);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGUSR1})
        sigaddset(&ends, signal);
    // Threads inherit this mask, so it has to be set before the first is started. A thread that
    // didn't block the signals could receive them, and they would end the process without an
    // orderly shutdown.
    pthread_sigmask(SIG_BLOCK, &ends, nullptr); // for all threads that are started later
    std::string fault;
    // Declared before `host`, so that it outlives the host, whose failure handler refers to it.
    std::atomic<bool> has_failed = false;
    if (options.address.host != "127.0.0.1")
        _warn_of_open_access(options);
    bool is_ended = false;
    std::unique_ptr<SecondPlace> second;
    // With a database, the server may have to stand by for long. The function given here is asked
    // meanwhile whether to go on; it waits up to 200 ms for a signal and says no once one has
    // come.
    if (!options.database.empty())
        second = std::make_unique<PostgresCopy>(options.database, [&] {
            is_ended = _signal_within(ends, 200) != 0;
            return !is_ended;
        });
    // Wakes the sigwait below by a signal to this very process. The flag is set first, so that the
    // exit code tells of the failure.
    const auto fail = [&has_failed] {
        has_failed = true;
        ::kill(::getpid(), SIGTERM);
    };
    const auto host = Host::start(options.settings, options.address, open_modules, fault, fail, std::move(second));
    // Ending a server that stands by is no fault, so this comes before the check for a missing
    // host.
    if (is_ended)
        return 0;
    if (!host)
        return _print_to_stderr("ludo-server: {}\n", fault), 1;
    // An IPv6 address contains colons itself and needs brackets to set off the port: "::" is
    // printed as "[::]:7350".
    const bool is_v6 = options.address.host.find(':') != std::string::npos;
    _print_to_stderr("ludo-server: listening on {}:{}\n",
        is_v6 ? "[" + options.address.host + "]" : options.address.host, host->port());
    // The port is taken from the running host, so this can't be written any earlier.
    if (options.settings.is_development)
        host->post([address = fmt::format("http://127.0.0.1:{}", host->port())](BackEnd& back_end) {
            Folder(back_end.settings.folder, Folder::PRIVATE)
                .write("providers.cfg", back_end.part<Providers>().settings(address));
        });
    int signal = 0;
    // The main thread sleeps here for as long as the server runs. When the function returns,
    // `host` is destroyed, before the variables declared above it.
    sigwait(&ends, &signal);
    if (signal == SIGUSR1)
        _let_matches_end(*host, ends);
    return has_failed ? 1 : 0;
}

int main(int count, char** arguments)
{
    keep_streams_open();
    ServerOptions options;
    // The first argument is the name of the program and is left out.
    if (!_read_options({arguments + 1, arguments + count}, options))
        return 1;
    if (options.wants_help)
        return fmt::print("{}", HELP), 0;
    // Commands about players take precedence: with one of them, --sign is ignored and no server is
    // started.
    if (options.reports > 0 || !options.ruling.player.empty() || !options.tournaments.empty())
        return _look_after_players(options);
    return options.sign.empty() ? _serve(options) : _sign(options);
}
