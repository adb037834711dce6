/*
 * Runs the game in a window from opening the device to closing it, and returns a message if
 * something fails. `play` owns the device and prepares the GPU and the user's folder, and `_play`
 * keeps the program alive only while the main loop runs. So the program is gone before the GPU is
 * stopped, and the device goes last.
 */
#include "game/app/window.h"
#include "engine/files/folder.h"
#include "engine/gpu/device.h"
#include "engine/platform/main_loop.h"
#include "engine/platform/sdl_device.h"
#include "game/app/options.h"
#include "game/app/program.h"
#include "game/display/notices.h"

static std::string _play(SdlDevice& device, const Options& options)
{
    Program program(device, options);
    if (!program.open(options.scene))
        return fmt::format("there is no scene {}; --help lists them.", options.scene);
    if (options.data.empty() && device.facts().data_folder.empty())
        Notices::nothing_kept(); // the player's files go to a folder that vanishes with the game
    device.quit_requested.connect(&program.tree().root(), [&] { device.quit(); });
    program.tree().drawing.connect([&] {
        if (!device.facts().is_hidden)
            program.draw();
    });
    run(program.tree(), device);
    return "";
}

std::string play(const Options& options)
{
    std::string fault;
    auto device = SdlDevice::open("Ludo", options.size, fault);
    if (!device)
        return fault + " --picture draws a scene to a file instead; --help tells more.";
    gpu::adopt_current();
    // Must come before `_play`, whose program starts the settings and other services. A folder
    // given in the options takes precedence.
    if (options.data.empty() && !device->facts().data_folder.empty())
        set_user_folder(device->facts().data_folder);
    fault = _play(*device, options);
    gpu::stop();
    // Has to be read while the device still exists. The new program starts only after the device
    // has been released.
    const auto arguments = device->restart_arguments();
    device.reset();
    if (arguments)
        start_program_anew(*arguments);
    return fault;
}
