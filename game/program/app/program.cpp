/*
 * Starts the game's services on one tree, opens the first scene and draws frames. The constructor
 * goes from the device and basic services through the interface to the modules; the server,
 * language and links come last, through services it fetches rather than starts.
 */
#include "game/program/app/program.h"
#include "engine/gpu/device.h"
#include "engine/platform/device.h"
#include "engine/scene/worker.h"
#include "engine/sound/mixer.h"
#include "engine/sound/sound_card.h"
#include "engine/ui/interface.h"
#include "engine/world/world_picture.h"
#include "game/community/lobby/deep_link_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings/settings_manager.h"
#include "game/program/app/options.h"

Program::Program(Device& device, const Options& options) : _device(device)
{
    _tree.provide_service<Device>(device);
    _tree.start_service<Mailbox>([&device] { device.wake(); });
    _tree.start_service<Worker>(options.wants_pictures() ? 0 : 2);
    // Runs that take pictures get no sound card.
    _tree.start_service<Mixer>(options.wants_pictures() ? nullptr : std::make_unique<SoundCard>());
    if (options.wants_pictures() || options.has_workshop) { // no real server could keep up with the clock of pictures
        _tree.provide_service<Network>(
            _tree.start_service<InsideNetwork>(ServerSettings{.is_development = options.has_workshop}));
        _tree.provide_service<HomeServer>(_tree.start_service<InsideServer>());
    }
    _interface = &_tree.start_service<Interface>();
    show_behind_all(_tree.start_service<WorldView>());
    open_modules(_tree);

    auto& settings = service<SettingsManager>();
    settings.set_server_host(options.server);
    if (!options.locale.empty())
        settings.language_code = options.locale;
    // Stops at the first link that is accepted; later ones are dropped.
    for (const std::string& link : options.links)
        if (service<DeepLinkManager>().submit_url(link))
            break;
}

Program::~Program() = default;

bool Program::open(const std::string& scene)
{
    return _tree.change_scene(scene.empty() ? NavStack::MAIN_MENU_SCENE : scene);
}

void Program::draw(RenderTarget* target)
{
    gpu::draw_to(target, _device.facts().window_size);
    // Opaque black is what remains where nothing is drawn; take_pictures warns when a whole
    // picture looks like that.
    gpu::clear({0, 0, 0, 1});
    _interface->draw(_painter);
}
