/*
 * Measures the game from outside, as a child process: how long it takes to draw its first picture,
 * then its CPU and memory use in a window. The helpers build a command with a data folder of its
 * own, provide a display if needed and start the process, which the measurement holds until its
 * last reading. A run that gives no usable reading yields NAN.
 */
#include "engine/files/config_file.h"
#include "game/home/menus/terms/terms_acceptance.h"
#include "game/interface/settings/settings_manager.h"
#include "tools/bench/bench.h"
#include "tools/bench/process.h"
#include <chrono>
#include <cmath>
#include <thread>

/// The measured game's data folder. It is deleted when this program ends.
static const std::filesystem::path& _folder()
{
    // Created at the first call and destroyed at the program's end. The error code keeps
    // `remove_all` from throwing, which would end the program inside a destructor.
    static const struct Folder {
        std::filesystem::path path = std::filesystem::temp_directory_path() / fmt::format("ludo-bench-{}", getpid());
        ~Folder()
        {
            std::error_code error;
            std::filesystem::remove_all(path, error);
        }
    } folder;
    return folder.path;
}

/// Returns the command that starts the game, or another program beside this one, with the measured data folder.
static std::vector<std::string> _game(std::vector<std::string> arguments, const char* program = "ludo")
{
    // Found through the running program's own path, so the working directory doesn't matter.
    const auto program_folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    std::vector<std::string> command{(program_folder / program).string(), "--data", _folder().string()};
    // The caller's arguments follow the default folder. `_home` adds a second --data in this way.
    command.insert(command.end(), arguments.begin(), arguments.end());
    return command;
}

static void _sleep(double seconds)
{
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

MEASURE(start_ms, "from the program's start to the home screen with its board")
{
    const std::string picture = (_folder() / "picture.png").string();
    // The work runs several times, and a single failed run is enough to make the result NAN.
    bool has_drawn = true;
    const double nanoseconds =
        nanoseconds_of([&] { has_drawn &= Process(_game({"--picture", picture, "--at", "0.05"})).wait(); });
    return has_drawn ? nanoseconds / 1e6 : NAN;
}

/// Starts a virtual display if there is none.
static void _need_display()
{
    // Also true after the first successful call, which sets DISPLAY itself.
    if (getenv("DISPLAY"))
        return;
    int ends[2];
    if (pipe(ends) != 0)
        return;
    // Xvfb picks a free display and writes its number to the pipe. Being static, the server stays
    // for all later measurements.
    static const Process server({"Xvfb", "-screen", "0", "1280x800x24", "-displayfd", std::to_string(ends[1])});
    // With this end still open here, the read below would wait forever if the server quit without
    // writing.
    close(ends[1]);
    // The last byte stays zero, so the text always ends. "12" and a line break become ":12".
    char number[16]{};
    if (read(ends[0], number, sizeof number - 1) > 0)
        setenv("DISPLAY", fmt::format(":{}", atoi(number)).c_str(), true);
    close(ends[0]);
}

static Process _in_window(const std::vector<std::string>& command)
{
    _need_display();
    // SDL would otherwise take its video driver from this variable, perhaps one without windows.
    unsetenv("SDL_VIDEODRIVER");
    return Process(command);
}

/// Returns the CPU use over `length` seconds, in percent of one core, once the screen's entrance is over.
static double _processor_percent(const Process& game, double length)
{
    _sleep(3);
    // Only the difference counts, which leaves out the start: 0.6 seconds used in 3 are 20
    // percent. The memory is read last to see whether the game was still there.
    const double before = game.processor_seconds();
    _sleep(length);
    const double used = game.processor_seconds() - before;
    return game.megabytes() > 0 ? used / length * 100 : NAN;
}

static Process _resting_game()
{
    return _in_window(_game({"--scene", "scenes/test/setup"}, "ludo-gallery"));
}

MEASURE(window_cpu_percent, "percent of one core used by a still screen in its window")
{
    return _processor_percent(_resting_game(), 3);
}

/// Starts the game on the home screen, for a player who has accepted the terms of use.
static Process _home(const char* name, bool reduces_motion)
{
    // Each name has its own folder, so the two home measurements don't share settings. Both files
    // have to be saved before the game starts.
    const Folder folder(_folder() / name);
    ConfigFile terms(std::string(TermsAcceptance::PATH), folder);
    terms.set(TermsAcceptance::SECTION, "accepted_version", TermsAcceptance::CURRENT_VERSION);
    terms.save();
    ConfigFile settings("settings.cfg", folder);
    settings.set(SettingsManager::SECTION, "reduce_motion", reduces_motion);
    settings.save();
    return _in_window(_game({"--data", folder.path_of("").string()}));
}

MEASURE(home_cpu_percent, "percent of one core used by the home screen with its turning board, drawn by software")
{
    return _processor_percent(_home("home", false), 12);
}
MEASURE(home_calm_cpu_percent, "percent of one core used by the home screen with reduced motion, drawn by software")
{
    return _processor_percent(_home("calm home", true), 4);
}

MEASURE(window_mb, "memory used by a still screen in its window, drawn by software")
{
    // Kept in a variable, so that the process lives through the wait and the reading.
    const Process game = _resting_game();
    _sleep(3);
    const double megabytes = game.megabytes();
    return megabytes > 0 ? megabytes : NAN;
}
