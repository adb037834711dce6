/*
 * Runs the gallery from the command line. Words after "--" go to the errands, and the words before
 * it go to start() together with _run. _run chooses between three ways: a scene under
 * "scenes/tools/perf/" runs unseen, a run without pictures goes to play(), and any other goes to
 * take_pictures(). The last step of main() turns what the errands report into the exit code.
 */
#include "engine/base/random.h"
#include "engine/base/repeatable.h"
#include "engine/files/folder.h"
#include "engine/gpu/device.h"
#include "engine/gpu/render_target.h"
#include "engine/platform/main_loop.h"
#include "engine/platform/scripted_device.h"
#include "game/program/app/pictures.h"
#include "game/program/app/program.h"
#include "game/program/app/start.h"
#include "game/program/app/window.h"
#include "tools/gallery/workshop/errands/errand.h"
#include <sodium.h>

/// Runs a scene that measures time: in real time and without a window.
static std::string _run_unseen(const Options& options)
{
    if (!gpu::start_off_screen())
        return "nothing can be drawn here: OpenGL ES 3 is missing, even by software.";
    // The device, the program and the target are locals that the drawing handler uses by
    // reference, so they must live until run() returns.
    ScriptedDevice device;
    device.resize(options.size);
    Program program(device, options);
    if (!program.open(options.scene))
        return fmt::format("there is no scene {}; --help lists them.", options.scene);
    RenderTarget target{glm::ivec2(options.size)};
    program.tree().drawing.connect([&] {
        program.draw(&target);
        // OpenGL may still be working when draw() returns. Waiting here makes the measured frame
        // include its drawing.
        gpu::wait();
    });
    run(program.tree(), device);
    return "";
}

/// Makes all random numbers repeatable, so that two runs produce the same pictures.
static void _repeat_all_chance()
{
    static Random numbers(1);
    // Static like the generator above, because libsodium keeps the pointer and not a copy.
    static randombytes_implementation repeated{.implementation_name = [] { return "repeated"; },
        .random = [] { return numbers.next(); },
        .stir = nullptr,
        .uniform = nullptr,
        .buf =
            [](void* place, std::size_t size) {
                // Each byte uses up one number and takes its bits from the 24th upwards:
                // 0xAB123456 gives 0xAB.
                for (std::size_t i = 0; i < size; i++)
                    static_cast<std::uint8_t*>(place)[i] = std::uint8_t(numbers.next() >> 24);
            },
        .close = nullptr};
    randombytes_set_implementation(&repeated);
    repeat_chance(1);
}

static std::string _run(Options& options)
{
    if (options.data.empty())
        options.data = user_folder().path_of(""); // a temporary folder, so that no saved game is changed
    options.has_workshop = options.server.empty();
    // Checked before the pictures, so a scene in this folder runs unseen even if pictures are
    // wanted.
    if (options.scene.starts_with("scenes/tools/perf/"))
        return _run_unseen(options);
    options.ends_itself = !options.wants_pictures() && errand::ends_itself(options.scene);
    if (!options.wants_pictures())
        return play(options);
    // Runs in a window return earlier and keep their real chance.
    _repeat_all_chance();
    return take_pictures(options);
}

int main(int count, char** arguments)
{
    const std::span all(arguments + 1, arguments + count);
    const auto end = std::ranges::find(all, std::string_view("--"));
    // With "a -- b c", the errands get "b c" and own holds "a". Without "--", end is the end of
    // all words, and end + 1 would lie beyond it.
    if (end != all.end())
        errand::take({end + 1, all.end()});
    const std::span own(all.begin(), end);
    if (const int code = start(own, _run); code != 0)
        return code;
    if (std::ranges::any_of(own, [](std::string_view word) { return word == "--help" || word == "-h"; }))
        fmt::print("{}", errand::help());
    return errand::exit_code();
}
