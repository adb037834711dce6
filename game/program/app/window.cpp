#include "game/program/app/window.h"
#include "engine/files/folder.h"
#include "engine/gpu/device.h"
#include "engine/images/codec.h"
#include "engine/net/second_start.h"
#include "engine/platform/main_loop.h"
#include "engine/platform/sdl_device.h"
#include "game/community/lobby/deep_link_manager.h"
#include "game/interface/display/notices.h"
#include "game/ludo/match/match_server.h"
#include "game/program/app/options.h"
#include "game/program/app/program.h"
#include "game/table/pause/match_menu.h"

/// The path at which a game that is started by a link finds the game that is already running.
static std::filesystem::path _running_path()
{
    return user_folder().path_of("running");
}

static void _follow_links(SdlDevice& device, Tree& tree)
{
    tree.start_service<SecondStart>(_running_path()).received.connect(&tree.root(), [&device](const std::string& link) {
        device.come_forward();
        if (auto& links = service<DeepLinkManager>(); links.submit_url(link))
            links.try_open_pending();
    });
}

static void _close(SdlDevice& device, Tree& tree)
{
    const auto menus = tree.root().all<MatchMenu>();
    if (!menus.empty() && menus.front()->asks_before_closing())
        return;
    service<MatchServer>().leave_match(); // the player means it, and the others needn't wait
    device.quit();
}

static std::string _play(SdlDevice& device, const Options& options)
{
    Program program(device, options);
    if (!program.open(options.scene))
        return fmt::format("there is no scene {}; --help lists them.", options.scene);
    if (options.data.empty() && device.facts().data_folder.empty())
        Notices::saving_failed(); // the player's files are lost when the game ends
    _follow_links(device, program.tree());
    device.quit_requested.connect(&program.tree().root(), [&] { _close(device, program.tree()); });
    device.gpu_reset.connect(&program.tree().root(), [] { gpu::adopt_current(); });
    program.tree().drawing.connect([&] {
        if (!device.facts().is_hidden)
            program.draw();
    });
    run(program.tree(), device);
    return "";
}

/// Passes the links to a game that is already running, which ignores those that aren't its own. Returns false if no
/// game is running.
static bool _hand_over(const std::vector<std::string>& links)
{
    bool is_running = false;
    for (const std::string& link : links)
        is_running |= SecondStart::hand_over(_running_path(), link);
    return is_running;
}

std::string play(const Options& options)
{
    const auto folder = SdlDevice::find_data_folder();
    if (options.data.empty() && !folder.empty())
        set_user_folder(folder);
    if (_hand_over(options.links))
        return "";
    std::string fault;
    auto device = SdlDevice::open("Ludo", options.size, fault);
    if (!device)
        return fault + " --picture draws a scene to a file instead; --help tells more.";
    device->set_icon(load_image("pictures/app/ludo.png"));
    if (options.density > 0)
        device->imitate_phone(float(options.density));
    gpu::adopt_current();
    fault = _play(*device, options);
    gpu::stop();
    const auto arguments = device->restart_arguments();
    device.reset();
    if (arguments)
        start_program_anew(*arguments);
    return fault;
}
